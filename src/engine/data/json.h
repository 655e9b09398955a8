// A JSON tree that keeps the order of its members. Copies share the tree: two handles to one object
// see the same members. Reading never throws: a missing member is none, which reads as 0, "" or
// false.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/core/fields.h"

namespace engine {

class Json {
 public:
  Json() = default;  // none
  Json(std::nullptr_t) : Json() {}
  Json(bool value);
  Json(int value) : Json(int64_t(value)) {}
  Json(uint32_t value) : Json(int64_t(value)) {}
  Json(int64_t value);
  Json(uint64_t value);
  Json(double value);
  Json(const char* value);
  Json(std::string value);
  Json(std::string_view value) : Json(std::string(value)) {}
  Json(const Json& other);
  Json(Json&& other) noexcept;
  Json& operator=(Json other) noexcept;
  ~Json();
  static Json Object();
  static Json Array();

  // None if the text isn't JSON; `error` gets the reason.
  static Json Parse(std::string_view text, std::string* error = nullptr);
  std::string Serialize() const;  // compact; "" for none

  explicit operator bool() const { return !IsNone(); }
  bool IsNone() const;  // missing or null
  bool IsObject() const;
  bool IsArray() const;
  bool IsText() const;
  bool IsNumber() const;
  bool IsBool() const;

  // The value of a number, also as text; 0 for anything else. Fractions are rounded, halves to
  // even.
  int Int() const;
  int64_t Long() const;
  uint64_t ULong() const;
  float Float() const;
  double Double() const;
  bool Bool() const;        // also true for a number other than 0, and for "true"
  std::string Str() const;  // numbers and booleans in their ordinary form

  int Count() const;  // of an array or object
  Json operator[](std::string_view member) const;
  Json operator[](const char* member) const { return (*this)[std::string_view(member)]; }
  Json operator[](int index) const;
  bool Has(std::string_view member) const;  // also when the member is null
  void Each(
      const std::function<void(const std::string& name_unless_array, const Json& value)>& f) const;

  // Set turns none into an object, Add turns it into an array.
  Json& Set(std::string_view member, Json value);
  Json& Add(Json value);
  void Remove(std::string_view member);
  Json Copy() const;  // a deep copy

  bool operator==(const Json& other) const;  // true if both trees have the same content

 private:
  friend class JsonBuilder;
  friend void Replay(const Json& tree, class JsonEvents& events);
  struct Node;
  struct TextNode;
  struct ArrayNode;
  struct ObjectNode;
  enum class Tag : uint8_t { kNone, kFalse, kTrue, kInt, kULong, kDouble, kText, kArray, kObject };
  Json(Tag tag, Node* node);
  TextNode* UncheckedText() const;
  ArrayNode* UncheckedArray() const;
  ObjectNode* UncheckedObject() const;
  void WriteTo(std::string& out) const;

  Tag tag_ = Tag::kNone;
  union {
    int64_t int_ = 0;
    double double_;
    Node* node_;  // text, array, object: counted
  };
};

}  // namespace engine
