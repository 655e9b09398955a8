// JSON as a stream of events, for readers that need no tree.
#pragma once

#include <vector>

#include "engine/data/json.h"

namespace engine {

struct JsonScalar {
  enum Kind : uint8_t { kNull, kBool, kInt, kULong, kDouble, kText } kind = kNull;
  int64_t whole = 0;  // also a boolean, and the bits of a kULong
  double real = 0;
  std::string_view text;

  // The number that a text spells; kNull when it spells none.
  static JsonScalar Spelled(std::string_view text);
  // The value as players read it: 12, 1.5, True.
  std::string Ordinary() const;
};

class JsonEvents {
 public:
  virtual ~JsonEvents() = default;
  virtual void Scalar(const JsonScalar& value) = 0;
  virtual void Member(std::string_view name) = 0;
  virtual void BeginObject() = 0;
  virtual void BeginArray() = 0;
  virtual void End() = 0;
};

// What is wrong with the text, or nothing. What an event throws goes on to the caller.
std::string ParseJson(std::string_view text, JsonEvents& events);
void Replay(const Json& tree, JsonEvents& events);

// Makes a tree of events.
class JsonBuilder : public JsonEvents {
 public:
  void Scalar(const JsonScalar& value) override;
  void Member(std::string_view name) override { member_ = name; }
  void BeginObject() override { Open(Json::Object()); }
  void BeginArray() override { Open(Json::Array()); }
  void End() override { open_.pop_back(); }
  Json Take() { return std::move(root_); }

 private:
  void Put(const Json& value);
  void Open(const Json& value);
  Json root_;
  std::vector<Json> open_;
  std::string member_;
};

// The shortest text that reads back as the same number.
std::string NumberText(double value);
std::string NumberText(float value);
// The nearest whole number, from a half to the even neighbour. A value too large or too small for
// the type gives the type's largest or smallest number.
int64_t ToLong(double value);
uint64_t ToULong(double value);

}  // namespace engine
