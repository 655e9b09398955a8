// Fills records from JSON by the names of their fields, which FIELDS describes, and writes records
// as JSON.
#pragma once

#include "engine/core/fields.h"
#include "engine/data/json.h"

namespace engine {

// Thrown when a value doesn't fit the type of its field.
struct BadValue : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// A member that is missing or null leaves its field as it was.
void ReadInto(const Json& from, const Class& type, void* object);
void ReadValue(const Json& from, const Type& type, void* value);
// Straight from text, without a tree in between: for the table file.
void ReadInto(std::string_view text, const Class& type, void* object);
inline void ReadInto(const std::string& text, const Class& type, void* object) {
  ReadInto(std::string_view(text), type, object);
}
inline void ReadInto(const char* text, const Class& type, void* object) {
  ReadInto(std::string_view(text), type, object);
}

// A value in the form of a field's type, as in a template's attribute.
void ReadText(std::string_view text, const Type& type, void* value);

// None when there is no object to read.
template <class T>
Ref<T> Read(const Json& from) {
  if (!from.IsObject()) return nullptr;
  Ref<T> record = Make<T>();
  ReadInto(from, ClassOf<T>(), record.get());
  return record;
}
template <class T>
List<T> ReadList(const Json& from) {
  List<T> list;
  if (from.IsArray()) ReadValue(from, detail::TypeOf<List<T>>::type, &list);
  return list;
}

// Numbers are always written, 0 included; empty texts, empty lists and missing records are left
// out.
Json Write(const Class& type, const void* object);
Json WriteValue(const Type& type, const void* value);
template <class T>
Json Write(const Ref<T>& record) {
  return record ? Write(*Class::Of(typeid(*record)), record.get()) : Json();
}
template <class T>
Json Write(const List<T>& list) {
  return WriteValue(detail::TypeOf<List<T>>::type, &list);
}

}  // namespace engine
