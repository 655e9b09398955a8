#include "engine/data/json.h"

#include <strings.h>

#include <charconv>
#include <nlohmann/json.hpp>
#include <optional>
#include <unordered_map>

#include "engine/data/json_events.h"

namespace engine {

struct Json::Node {
  int refs = 0;
};
struct Json::TextNode : Node {
  explicit TextNode(std::string text) : text(std::move(text)) {}
  std::string text;
};
struct Json::ArrayNode : Node {
  std::vector<Json> items;
};
struct Json::ObjectNode : Node {
  std::vector<std::pair<std::string, Json>> members;
  std::unordered_map<std::string, size_t> places;  // an index, only for objects with many members

  static constexpr size_t kMany = 48;
  Json* Find(std::string_view name) {
    if (!places.empty()) {
      auto it = places.find(std::string(name));
      return it == places.end() ? nullptr : &members[it->second].second;
    }
    for (auto& [member, value] : members)
      if (member == name) return &value;
    return nullptr;
  }
  void Add(std::string_view name, Json value) {
    members.emplace_back(name, std::move(value));
    if (members.size() < kMany) return;
    if (members.size() == kMany)
      BuildIndex();
    else
      places[members.back().first] = members.size() - 1;
  }
  void BuildIndex() {
    places.clear();
    if (members.size() < kMany) return;
    for (size_t i = 0; i < members.size(); i++) places[members[i].first] = i;
  }
};

Json::Json(Tag tag, Node* node) : tag_(tag), node_(node) { node->refs++; }
Json::Json(bool value) : tag_(value ? Tag::kTrue : Tag::kFalse) {}
Json::Json(int64_t value) : tag_(Tag::kInt), int_(value) {}
Json::Json(uint64_t value)
    : tag_(value > uint64_t(INT64_MAX) ? Tag::kULong : Tag::kInt), int_(int64_t(value)) {}
Json::Json(double value) : tag_(Tag::kDouble), double_(value) {}
Json::Json(const char* value) : Json(std::string(value ? value : "")) {}
Json::Json(std::string value) : Json(Tag::kText, new TextNode(std::move(value))) {}
Json::Json(const Json& other) : tag_(other.tag_), int_(other.int_) {
  if (tag_ >= Tag::kText) node_->refs++;
}
Json::Json(Json&& other) noexcept : tag_(std::exchange(other.tag_, Tag::kNone)), int_(other.int_) {}
Json& Json::operator=(Json other) noexcept {
  std::swap(tag_, other.tag_);
  std::swap(int_, other.int_);
  return *this;
}
Json::~Json() {
  if (tag_ < Tag::kText || --node_->refs > 0) return;
  if (tag_ == Tag::kText) delete UncheckedText();
  if (tag_ == Tag::kArray) delete UncheckedArray();
  if (tag_ == Tag::kObject) delete UncheckedObject();
}
Json Json::Object() { return Json(Tag::kObject, new ObjectNode); }
Json Json::Array() { return Json(Tag::kArray, new ArrayNode); }

Json::TextNode* Json::UncheckedText() const { return static_cast<TextNode*>(node_); }
Json::ArrayNode* Json::UncheckedArray() const { return static_cast<ArrayNode*>(node_); }
Json::ObjectNode* Json::UncheckedObject() const { return static_cast<ObjectNode*>(node_); }

bool Json::IsNone() const { return tag_ == Tag::kNone; }
bool Json::IsObject() const { return tag_ == Tag::kObject; }
bool Json::IsArray() const { return tag_ == Tag::kArray; }
bool Json::IsText() const { return tag_ == Tag::kText; }
bool Json::IsNumber() const { return tag_ >= Tag::kInt && tag_ <= Tag::kDouble; }
bool Json::IsBool() const { return tag_ == Tag::kTrue || tag_ == Tag::kFalse; }

int64_t Json::Long() const {
  if (tag_ == Tag::kInt) return int_;
  if (tag_ == Tag::kULong) return INT64_MAX;
  if (tag_ == Tag::kDouble) return ToLong(double_);
  if (tag_ != Tag::kText) return 0;
  JsonScalar number = JsonScalar::ParseNumberOrNull(UncheckedText()->text);
  if (number.kind == JsonScalar::kULong) return INT64_MAX;
  return number.kind == JsonScalar::kDouble ? ToLong(number.real) : number.whole;
}
int Json::Int() const { return int(std::clamp<int64_t>(Long(), INT32_MIN, INT32_MAX)); }
uint64_t Json::ULong() const {
  if (tag_ == Tag::kULong) return uint64_t(int_);
  if (tag_ == Tag::kDouble) return ToULong(double_);
  if (tag_ != Tag::kText) return uint64_t(std::max<int64_t>(Long(), 0));
  JsonScalar number = JsonScalar::ParseNumberOrNull(UncheckedText()->text);
  if (number.kind == JsonScalar::kULong) return uint64_t(number.whole);
  return number.kind == JsonScalar::kDouble ? ToULong(number.real)
                                            : uint64_t(std::max<int64_t>(number.whole, 0));
}
double Json::Double() const {
  if (tag_ == Tag::kInt) return double(int_);
  if (tag_ == Tag::kULong) return double(uint64_t(int_));
  if (tag_ == Tag::kDouble) return double_;
  return tag_ == Tag::kText ? JsonScalar::ParseNumberOrNull(UncheckedText()->text).real : 0;
}
float Json::Float() const { return float(Double()); }
bool Json::Bool() const {
  if (tag_ != Tag::kText) return tag_ == Tag::kTrue || Double() != 0;
  const std::string& t = UncheckedText()->text;
  return t.size() == 4 && strncasecmp(t.data(), "true", 4) == 0;
}
std::string Json::Str() const {
  if (tag_ == Tag::kText) return UncheckedText()->text;
  return IsNumber() || IsBool() ? Serialize() : "";
}

int Json::Count() const {
  if (IsArray()) return int(UncheckedArray()->items.size());
  return IsObject() ? int(UncheckedObject()->members.size()) : 0;
}
Json Json::operator[](std::string_view member) const {
  const Json* found = IsObject() ? UncheckedObject()->Find(member) : nullptr;
  return found ? *found : Json();
}
Json Json::operator[](int index) const {
  return IsArray() && index >= 0 && index < Count() ? UncheckedArray()->items[size_t(index)]
                                                    : Json();
}
bool Json::Has(std::string_view member) const {
  return IsObject() && UncheckedObject()->Find(member);
}
void Json::Each(
    const std::function<void(const std::string& name_unless_array, const Json& value)>& f) const {
  const Json held = *this;
  for (size_t i = 0; i < size_t(held.Count()); i++) {
    if (IsArray())
      f("", Json(UncheckedArray()->items[i]));
    else
      f(std::string(UncheckedObject()->members[i].first),
        Json(UncheckedObject()->members[i].second));
  }
}

Json& Json::Set(std::string_view member, Json value) {
  if (!IsObject()) *this = Object();
  if (Json* found = UncheckedObject()->Find(member))
    *found = std::move(value);
  else
    UncheckedObject()->Add(member, std::move(value));
  return *this;
}
Json& Json::Add(Json value) {
  if (!IsArray()) *this = Array();
  UncheckedArray()->items.push_back(std::move(value));
  return *this;
}
void Json::Remove(std::string_view member) {
  if (!IsObject()) return;
  std::erase_if(UncheckedObject()->members, [&](const auto& m) { return m.first == member; });
  UncheckedObject()->BuildIndex();
}
Json Json::Copy() const {
  JsonBuilder copy;
  Replay(*this, copy);
  return copy.Take();
}

bool Json::operator==(const Json& other) const {
  if (IsNumber() && other.IsNumber())
    return tag_ == other.tag_ && tag_ != Tag::kDouble ? int_ == other.int_
                                                      : Double() == other.Double();
  if (tag_ != other.tag_) return false;
  if (tag_ == Tag::kText) return UncheckedText()->text == other.UncheckedText()->text;
  if (tag_ == Tag::kArray) return UncheckedArray()->items == other.UncheckedArray()->items;
  if (tag_ != Tag::kObject) return true;
  if (Count() != other.Count()) return false;
  for (const auto& [name, value] : UncheckedObject()->members) {
    const Json* same = other.UncheckedObject()->Find(name);
    if (!same || !(*same == value)) return false;
  }
  return true;
}

namespace {

void WriteQuoted(std::string& out, std::string_view text) {
  static const char* const hex = "0123456789abcdef";
  out += '"';
  for (char c : text) {
    if (c == '"' || c == '\\') {
      out += '\\';
      out += c;
    } else if (c == '\n') {
      out += "\\n";
    } else if (uint8_t(c) < 0x20) {
      out += "\\u00";
      out += hex[c >> 4];
      out += hex[c & 15];
    } else {
      out += c;
    }
  }
  out += '"';
}

}  // namespace

void Json::WriteTo(std::string& out) const {
  bool first = true;
  auto next = [&] {
    if (!std::exchange(first, false)) out += ',';
  };
  switch (tag_) {
    case Tag::kNone:
      out += "null";
      break;
    case Tag::kFalse:
      out += "false";
      break;
    case Tag::kTrue:
      out += "true";
      break;
    case Tag::kInt:
      out += std::to_string(int_);
      break;
    case Tag::kULong:
      out += std::to_string(uint64_t(int_));
      break;
    case Tag::kDouble:
      out += std::isfinite(double_) ? NumberText(double_) : "null";
      break;
    case Tag::kText:
      WriteQuoted(out, UncheckedText()->text);
      break;
    case Tag::kArray:
      out += '[';
      for (const Json& item : UncheckedArray()->items) {
        next();
        item.WriteTo(out);
      }
      out += ']';
      break;
    case Tag::kObject:
      out += '{';
      for (const auto& [name, value] : UncheckedObject()->members) {
        next();
        WriteQuoted(out, name);
        out += ':';
        value.WriteTo(out);
      }
      out += '}';
      break;
  }
}

std::string Json::Serialize() const {
  std::string out;
  if (!IsNone()) WriteTo(out);
  return out;
}

Json Json::Parse(std::string_view text, std::string* error) {
  JsonBuilder builder;
  std::string wrong = ParseJson(text, builder);
  if (error) *error = wrong;
  return wrong.empty() ? builder.Take() : Json();
}

void JsonBuilder::Put(const Json& value) {
  if (open_.empty())
    root_ = value;
  else if (open_.back().IsArray())
    open_.back().Add(value);
  else
    open_.back().Set(member_, value);
}
void JsonBuilder::AddAndEnter(const Json& container) {
  Put(container);
  open_.push_back(container);
}
void JsonBuilder::Scalar(const JsonScalar& value) {
  switch (value.kind) {
    case JsonScalar::kNull:
      return Put(Json());
    case JsonScalar::kBool:
      return Put(Json(value.whole != 0));
    case JsonScalar::kInt:
      return Put(Json(value.whole));
    case JsonScalar::kULong:
      return Put(Json(uint64_t(value.whole)));
    case JsonScalar::kDouble:
      return Put(Json(value.real));
    case JsonScalar::kText:
      return Put(Json(value.text));
  }
}

void Replay(const Json& tree, JsonEvents& events) {
  using Tag = Json::Tag;
  switch (tree.tag_) {
    case Tag::kNone:
      return events.Scalar({});
    case Tag::kFalse:
    case Tag::kTrue:
      return events.Scalar({JsonScalar::kBool, tree.tag_ == Tag::kTrue, 0, {}});
    case Tag::kInt:
      return events.Scalar({JsonScalar::kInt, tree.int_, double(tree.int_), {}});
    case Tag::kULong:
      return events.Scalar({JsonScalar::kULong, tree.int_, tree.Double(), {}});
    case Tag::kDouble:
      return events.Scalar({JsonScalar::kDouble, 0, tree.double_, {}});
    case Tag::kText:
      return events.Scalar({JsonScalar::kText, 0, 0, tree.UncheckedText()->text});
    case Tag::kArray:
      events.BeginArray();
      for (const Json& item : tree.UncheckedArray()->items) Replay(item, events);
      return events.End();
    case Tag::kObject:
      events.BeginObject();
      for (const auto& [name, value] : tree.UncheckedObject()->members) {
        events.SelectMember(name);
        Replay(value, events);
      }
      return events.End();
  }
}

namespace {

// Passes on the parser's events. Refuses very deep nesting, since trees are processed recursively.
class Steps {
 public:
  explicit Steps(JsonEvents& events) : events_(events) {}
  using Text = std::string;
  bool null() { return Scalar({}); }
  bool boolean(bool value) { return Scalar({JsonScalar::kBool, value, double(value), {}}); }
  bool number_integer(int64_t v) { return Scalar({JsonScalar::kInt, v, double(v), {}}); }
  bool number_unsigned(uint64_t v) {
    auto kind = v > uint64_t(INT64_MAX) ? JsonScalar::kULong : JsonScalar::kInt;
    return Scalar({kind, int64_t(v), double(v), {}});
  }
  bool number_float(double v, const Text&) { return Scalar({JsonScalar::kDouble, 0, v, {}}); }
  bool string(Text& text) { return Scalar({JsonScalar::kText, 0, 0, text}); }
  bool binary(std::vector<uint8_t>&) { return false; }
  bool key(Text& name) {
    events_.SelectMember(name);
    return true;
  }
  bool start_object(size_t) {
    events_.BeginObject();
    return EnterLevel();
  }
  bool start_array(size_t) {
    events_.BeginArray();
    return EnterLevel();
  }
  bool end_object() { return Close(); }
  bool end_array() { return Close(); }
  bool parse_error(size_t, const Text&, const nlohmann::json::exception& e) {
    error = e.what();
    return false;
  }
  std::string error;

 private:
  bool Scalar(const JsonScalar& value) {
    events_.Scalar(value);
    return true;
  }
  bool EnterLevel() {
    if (++depth_ <= 512) return true;
    error = "nested too deeply";
    return false;
  }
  bool Close() {
    depth_--;
    events_.End();
    return true;
  }
  JsonEvents& events_;
  int depth_ = 0;
};

// Replaces halves of surrogate pairs by U+FFFD: servers cut names by UTF-16 units, and the parser
// would refuse the whole reply. No value if there are none.
std::optional<std::string> ReplaceHalfSurrogates(std::string_view text) {
  auto unit = [&](size_t at) {
    unsigned value = 0;
    if (at + 6 > text.size() || text[at] != '\\' || text[at + 1] != 'u') return 0u;
    auto end = text.data() + at + 6;
    return std::from_chars(text.data() + at + 2, end, value, 16).ptr == end ? value : 0u;
  };
  std::optional<std::string> mended;
  for (size_t at = text.find('\\'); at < text.size(); at = text.find('\\', at)) {
    unsigned first = unit(at), second = unit(at + 6);
    if (first < 0xD800 || first > 0xDFFF) {
      at += 2;
    } else if (first < 0xDC00 && second >= 0xDC00 && second <= 0xDFFF) {
      at += 12;
    } else {
      if (!mended) mended = text;
      mended->replace(at, 6, "\\uFFFD");
      at += 6;
    }
  }
  return mended;
}

}  // namespace

std::string ParseJson(std::string_view text, JsonEvents& events) {
  const std::optional<std::string> mended = ReplaceHalfSurrogates(text);
  if (mended) text = *mended;
  Steps steps(events);
  bool good = nlohmann::json::sax_parse(text.data(), text.data() + text.size(), &steps);
  return good ? "" : steps.error.empty() ? "not JSON" : steps.error;
}

JsonScalar JsonScalar::ParseNumberOrNull(std::string_view text) {
  while (!text.empty() && text.front() == ' ') text.remove_prefix(1);
  while (!text.empty() && text.back() == ' ') text.remove_suffix(1);
  if (text.size() > 1 && text.front() == '+' && text[1] != '-') text.remove_prefix(1);
  const char *from = text.data(), *end = from + text.size();
  JsonScalar number;
  uint64_t large = 0;
  auto whole = [&](auto& value) {
    auto [stop, wrong] = std::from_chars(from, end, value);
    return stop == end && wrong == std::errc() && !text.empty();
  };
  if (whole(number.whole)) return {kInt, number.whole, double(number.whole), {}};
  if (whole(large)) return {kULong, int64_t(large), double(large), {}};
  if (whole(number.real) && std::isfinite(number.real)) return {kDouble, 0, number.real, {}};
  return {};
}

std::string JsonScalar::ToText() const {
  switch (kind) {
    case kNull:
      return "";
    case kBool:
      return whole ? "True" : "False";
    case kInt:
      return std::to_string(whole);
    case kULong:
      return std::to_string(uint64_t(whole));
    case kDouble:
      return NumberText(real);
    case kText:
      return std::string(text);
  }
  return "";
}

template <class T>
std::string ShortestText(T value) {
  if (value == 0) return "0";  // also for -0
  char text[40];
  bool plain = std::abs(value) >= T(1e-5) && std::abs(value) < T(1e15);
  auto end = plain ? std::to_chars(text, std::end(text), value, std::chars_format::fixed)
                   : std::to_chars(text, std::end(text), value);
  return {text, end.ptr};
}
std::string NumberText(double value) { return ShortestText(value); }
std::string NumberText(float value) { return ShortestText(value); }

int64_t ToLong(double value) {
  if (std::isnan(value)) return 0;
  if (value >= 0x1p63) return INT64_MAX;
  return value < -0x1p63 ? INT64_MIN : int64_t(std::nearbyint(value));
}
uint64_t ToULong(double value) {
  if (!(value > 0)) return 0;
  return value >= 0x1p64 ? UINT64_MAX : uint64_t(std::nearbyint(value));
}

}  // namespace engine
