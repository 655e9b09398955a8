// Reads records from JSON and writes them, with the field names from FIELDS.
#pragma once

#include "engine/core/fields.h"
#include "engine/data/json.h"

namespace engine {

// Thrown when a value doesn't fit the type of its field.
struct BadValue : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// A member that is missing or null doesn't change its field.
void ReadInto(const Json& from, const Class& type, void* object);
void ReadValue(const Json& from, const Type& type, void* value);
// Reads from text without building a tree, for the large table file.
void ReadInto(std::string_view text, const Class& type, void* object);
inline void ReadInto(const std::string& text, const Class& type, void* object) {
  ReadInto(std::string_view(text), type, object);
}
inline void ReadInto(const char* text, const Class& type, void* object) {
  ReadInto(std::string_view(text), type, object);
}

// Parses a value for a field's type, as in the attribute of a template.
void ReadText(std::string_view text, const Type& type, void* value);

// Null if `json` isn't an object.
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

// Numbers are always written, even 0. Empty texts, empty lists and null records are left out.
Json WriteNonEmptyFields(const Class& type, const void* object);
Json WriteValue(const Type& type, const void* value);
template <class T>
Json WriteNonEmptyFields(const Ref<T>& record) {
  return record ? WriteNonEmptyFields(*Class::FindByType(typeid(*record)), record.get()) : Json();
}
template <class T>
Json Write(const List<T>& list) {
  return WriteValue(detail::TypeOf<List<T>>::type, &list);
}

}  // namespace engine
