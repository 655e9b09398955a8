// A JSON parser with events, for readers that need no tree.
#pragma once

#include <vector>

#include "engine/data/json.h"

namespace engine {

struct JsonScalar {
  enum Kind : uint8_t { kNull, kBool, kInt, kULong, kDouble, kText } kind = kNull;
  int64_t whole = 0;  // also a boolean, and the bits of a kULong
  double real = 0;
  std::string_view text;

  // The number in a text, or kNull.
  static JsonScalar ParseNumberOrNull(std::string_view text);
  // The value as text: 12, 1.5, True.
  std::string ToText() const;
};

class JsonEvents {
 public:
  virtual ~JsonEvents() = default;
  virtual void Scalar(const JsonScalar& value) = 0;
  virtual void SelectMember(std::string_view name) = 0;
  virtual void BeginObject() = 0;
  virtual void BeginArray() = 0;
  virtual void End() = 0;
};

// Parses a text. Returns an error message or "". Exceptions of the events are passed on.
std::string ParseJson(std::string_view text, JsonEvents& events);
void Replay(const Json& tree, JsonEvents& events);

// Builds a tree from events.
class JsonBuilder : public JsonEvents {
 public:
  void Scalar(const JsonScalar& value) override;
  void SelectMember(std::string_view name) override { member_ = name; }
  void BeginObject() override { AddAndEnter(Json::Object()); }
  void BeginArray() override { AddAndEnter(Json::Array()); }
  void End() override { open_.pop_back(); }
  Json Take() { return std::move(root_); }

 private:
  void Put(const Json& value);
  void AddAndEnter(const Json& container);
  Json root_;
  std::vector<Json> open_;
  std::string member_;
};

// The shortest text that is parsed to the same number.
std::string NumberText(double value);
std::string NumberText(float value);
// Rounds to a whole number, halves to even. Values outside the type's range give its limit.
int64_t ToLong(double value);
uint64_t ToULong(double value);

}  // namespace engine
