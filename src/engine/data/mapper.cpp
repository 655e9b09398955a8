#include "engine/data/mapper.h"

#include <strings.h>

#include <charconv>
#include <unordered_map>

#include "engine/data/json_events.h"
#include "engine/data/text.h"

namespace engine {
namespace {

template <class T>
T& As(void* value) {
  return *static_cast<T*>(value);
}
template <class T>
const T& As(const void* value) {
  return *static_cast<const T*>(value);
}

[[noreturn]] void Refuse(const JsonScalar& value, const char* wanted) {
  throw BadValue("\"" + value.ToText() + "\" is not " + wanted);
}

template <class T>
T RequireNumber(const JsonScalar& value) {
  JsonScalar number =
      value.kind == JsonScalar::kText ? JsonScalar::ParseNumberOrNull(value.text) : value;
  if (number.kind == JsonScalar::kNull) Refuse(value, "a number");
  if constexpr (std::is_floating_point_v<T>) {
    return T(number.real);
  } else if (number.kind == JsonScalar::kDouble) {
    double whole = std::nearbyint(number.real);
    // The first value above the maximum, since the maximum itself has no exact double.
    double beyond = std::ldexp(1.0, std::numeric_limits<T>::digits);
    if (!(whole >= double(std::numeric_limits<T>::min()) && whole < beyond))
      Refuse(value, "in the field's range");
    return T(whole);
  } else {
    bool large = number.kind == JsonScalar::kULong;
    if (large ? !std::is_same_v<T, uint64_t> : !std::in_range<T>(number.whole))
      Refuse(value, "in the field's range");
    return T(number.whole);
  }
}

bool RequireBool(const JsonScalar& value) {
  if (value.kind != JsonScalar::kText) return value.whole != 0 || value.real != 0;
  std::string text(value.text);
  if (strcasecmp(text.c_str(), "true") == 0) return true;
  if (strcasecmp(text.c_str(), "false") != 0) Refuse(value, "true or false");
  return false;
}

Time RequireTime(const JsonScalar& value) {
  if (value.kind != JsonScalar::kText) Refuse(value, "a time");
  auto time = ParseTime(value.text);
  if (!time) Refuse(value, "a time");
  return *time;
}

// Finds fields by name. Objects of a class mostly have the same members in the same order, so the
// next field is tried first.
class Plan {
 public:
  static Plan& Of(const Class& type) {
    static std::unordered_map<const Class*, Plan> plans;
    auto it = plans.find(&type);
    return it != plans.end() ? it->second : plans.emplace(&type, Plan(type)).first->second;
  }
  const Field* Find(std::string_view name) {
    if (next_ < seen_.size() && seen_[next_].first == name) return seen_[next_++].second;
    auto it = places_.find(std::string(name));
    if (it != places_.end()) {
      next_ = it->second + 1;
      return seen_[it->second].second;
    }
    const Field* field = type_->Find(name);
    constexpr size_t kMost = 500, kLongest = 64;  // limits the cache for unknown names
    if (seen_.size() > kMost || name.size() > kLongest) return field;
    places_.emplace(name, seen_.size());
    seen_.emplace_back(name, field);
    next_ = seen_.size();
    return field;
  }

 private:
  explicit Plan(const Class& type) : type_(&type) {}
  const Class* type_;
  std::vector<std::pair<std::string, const Field*>> seen_;
  std::unordered_map<std::string, size_t> places_;
  size_t next_ = 0;
};

class Reader : public JsonEvents {
 public:
  Reader(const Type& type, void* value) : root_{&type, value} {}
  Reader(const Class& type, void* object) : root_{nullptr, object}, class_(&type) {}

  void SelectMember(std::string_view name) override {
    if (capture_) return tree_.SelectMember(name);
    if (skipped_) return;
    Frame& frame = frames_.back();
    if (frame.plan)
      field_ = frame.plan->Find(name);
    else
      key_ = name;
  }

  void Scalar(const JsonScalar& value) override {
    if (capture_) return tree_.Scalar(value);
    if (skipped_) return;
    if (frames_.empty() && class_ && value.kind != JsonScalar::kNull) Refuse(value, "an object");
    bool in_list = InList();
    if (value.kind == JsonScalar::kNull && !in_list) return;
    Slot slot = Next();
    if (slot.type && value.kind != JsonScalar::kNull)
      WithFieldInError([&] { StoreScalar(slot, value, in_list); });
  }

  void BeginObject() override {
    if (capture_) return Capture();
    if (skipped_) return SkipToEnd();
    if (frames_.empty() && class_) {
      frames_.push_back({{nullptr, root_.value}, &Plan::Of(*class_), {}});
      return;
    }
    Slot slot = Next();
    if (!slot.type) return SkipToEnd();
    switch (slot.type->kind) {
      case Kind::kRecord: {
        const Class& type = slot.type->record();
        if (!type.make_record) throw BadValue(std::string(type.name) + " can't be made");
        AnyRef made(type.make_record());
        frames_.push_back({slot, &Plan::Of(type), made});
        return;
      }
      case Kind::kMap:
        slot.type->resize(slot.value, 0);
        break;
      case Kind::kList:  // an empty list; nested lists aren't supported here
        slot.type->resize(slot.value, 0);
        return SkipToEnd();
      case Kind::kText:
      case Kind::kJson:
      case Kind::kVec2:
      case Kind::kVec3:
      case Kind::kColor:
        captured_ = slot;
        return Capture();
      case Kind::kShared:
      case Kind::kLink:
      case Kind::kOther:
        return SkipToEnd();
      default:
        WithFieldInError([] { throw BadValue("an object is not a plain value"); });
    }
    frames_.push_back({slot, nullptr, {}});
  }

  void BeginArray() override {
    if (capture_) return Capture(true);
    if (skipped_) return SkipToEnd();
    if (frames_.empty() && class_) throw BadValue("a list is not an object");
    bool in_list = InList();
    Slot slot = Next();
    if (!slot.type) return SkipToEnd();
    switch (slot.type->kind) {
      case Kind::kList:
        slot.type->resize(slot.value, 0);
        frames_.push_back({slot, nullptr, {}});
        return;
      case Kind::kJson:
        if (!in_list) return SkipToEnd();
        captured_ = slot;
        return Capture(true);
      case Kind::kShared:
      case Kind::kLink:
      case Kind::kOther:
        return SkipToEnd();
      default:
        WithFieldInError([] { throw BadValue("a list does not fit"); });
    }
  }

  void End() override {
    if (capture_) {
      tree_.End();
      if (--capture_ == 0) WithFieldInError([&] { ConvertAndStoreCaptured(tree_.Take()); });
      return;
    }
    if (skipped_) {
      skipped_--;
      return;
    }
    Frame& frame = frames_.back();
    if (frame.made) As<AnyRef>(frame.slot.value) = frame.made;
    frames_.pop_back();
  }

 private:
  struct Slot {
    const Type* type = nullptr;  // null: the value is skipped
    void* value = nullptr;
  };
  struct Frame {
    Slot slot;
    Plan* plan;   // of a record
    AnyRef made;  // assigned once it is complete
  };

  bool InList() const { return !frames_.empty() && !frames_.back().plan && IsList(frames_.back()); }
  static bool IsList(const Frame& frame) { return frame.slot.type->kind == Kind::kList; }

  // The target for the next value.
  Slot Next() {
    if (frames_.empty()) return root_;
    const Frame& frame = frames_.back();
    if (frame.plan) {
      void* object = frame.made ? static_cast<void*>(frame.made.record()) : frame.slot.value;
      return field_ ? Slot{field_->type, field_->In(object)} : Slot{};
    }
    const Type& type = *frame.slot.type;
    if (type.kind == Kind::kMap) return {type.item, type.entry(frame.slot.value, key_)};
    size_t count = type.count(frame.slot.value);
    type.resize(frame.slot.value, count + 1);
    return {type.item, type.at(frame.slot.value, count)};
  }

  static void StoreScalar(Slot slot, const JsonScalar& value, bool in_list) {
    void* to = slot.value;
    switch (slot.type->kind) {
      case Kind::kBool:
        As<bool>(to) = RequireBool(value);
        break;
      case Kind::kInt:
        As<int32_t>(to) = RequireNumber<int32_t>(value);
        break;
      case Kind::kUInt:
        As<uint32_t>(to) = RequireNumber<uint32_t>(value);
        break;
      case Kind::kLong:
        As<int64_t>(to) = RequireNumber<int64_t>(value);
        break;
      case Kind::kULong:
        As<uint64_t>(to) = RequireNumber<uint64_t>(value);
        break;
      case Kind::kFloat:
        As<float>(to) = RequireNumber<float>(value);
        break;
      case Kind::kDouble:
        As<double>(to) = RequireNumber<double>(value);
        break;
      case Kind::kText:
        if (value.kind == JsonScalar::kText)
          As<std::string>(to) = value.text;
        else
          As<std::string>(to) = value.ToText();
        break;
      case Kind::kTime:
        As<Time>(to) = RequireTime(value);
        break;
      case Kind::kJson:
        if (in_list || value.kind == JsonScalar::kText) {
          JsonBuilder tree;
          tree.Scalar(value);
          As<Json>(to) = tree.Take();
        }
        break;
      case Kind::kVec2:
      case Kind::kVec3:
      case Kind::kColor:
        Refuse(value, "an object");
      case Kind::kRecord:
      case Kind::kList:
        if (in_list) Refuse(value, "an object or list");
        break;
      default:
        break;
    }
  }

  void ConvertAndStoreCaptured(const Json& tree) {
    void* to = captured_.value;
    auto part = [&](const char* name) {
      Json value = tree[name];
      if (!value) throw BadValue(std::string("no ") + name);
      return value.Float();
    };
    switch (captured_.type->kind) {
      case Kind::kText:
        As<std::string>(to) = tree.Serialize();
        break;
      case Kind::kVec2:
        As<Vec2>(to) = {part("x"), part("y")};
        break;
      case Kind::kVec3:
        As<Vec3>(to) = {part("x"), part("y"), part("z")};
        break;
      case Kind::kColor:
        As<Color>(to) = {part("r"), part("g"), part("b"), part("a")};
        break;
      default:
        As<Json>(to) = tree;
        break;
    }
  }

  void SkipToEnd() { skipped_++; }
  void Capture(bool array = false) {
    capture_++;
    if (array)
      tree_.BeginArray();
    else
      tree_.BeginObject();
  }

  // Adds the field's name to an error.
  template <class F>
  void WithFieldInError(F&& f) {
    try {
      f();
    } catch (const BadValue& e) {
      if (!field_) throw;
      throw BadValue(std::string(field_->name) + ": " + e.what());
    }
  }

  Slot root_;
  const Class* class_ = nullptr;
  std::vector<Frame> frames_;
  const Field* field_ = nullptr;  // the member to read next
  std::string key_;
  int skipped_ = 0, capture_ = 0;  // depth inside a skipped value, or one that is kept as a tree
  JsonBuilder tree_;
  Slot captured_;
};

}  // namespace

void ReadInto(const Json& from, const Class& type, void* object) {
  Reader reader(type, object);
  Replay(from, reader);
}
void ReadValue(const Json& from, const Type& type, void* value) {
  Reader reader(type, value);
  Replay(from, reader);
}
void ReadInto(std::string_view text, const Class& type, void* object) {
  Reader reader(type, object);
  std::string wrong = ParseJson(text, reader);
  if (!wrong.empty()) throw BadValue(wrong);
}

namespace {

// Parses numbers such as "12, 4.5" or "12 4.5".
std::vector<float> ParseFloats(std::string_view text) {
  std::vector<float> found;
  for (size_t at = 0; (at = text.find_first_not_of(", ", at)) < text.size();) {
    size_t end = std::min(text.find_first_of(", ", at), text.size());
    found.push_back(RequireNumber<float>({JsonScalar::kText, 0, 0, text.substr(at, end - at)}));
    at = end;
  }
  return found;
}

Color ParseColor(std::string_view text) {
  uint32_t value = 0;
  if (text.starts_with('#') && (text.size() == 7 || text.size() == 9)) {
    auto end = text.data() + text.size();
    if (std::from_chars(text.data() + 1, end, value, 16).ptr == end)
      return text.size() == 7 ? Color::Rgb(value)
                              : Color::Rgb(value >> 8, float(value & 255) / 255);
  }
  throw BadValue("\"" + std::string(text) + "\" is not a colour like #rrggbb or #rrggbbaa");
}

}  // namespace

void ReadText(std::string_view text, const Type& type, void* value) {
  auto floats = [&](size_t count) {
    std::vector<float> found = ParseFloats(text);
    if (found.size() != count)
      throw BadValue("\"" + std::string(text) + "\" is not " + std::to_string(count) + " numbers");
    return found;
  };
  switch (type.kind) {
    case Kind::kVec2: {
      auto f = floats(2);
      As<Vec2>(value) = {f[0], f[1]};
      break;
    }
    case Kind::kVec3: {
      auto f = floats(3);
      As<Vec3>(value) = {f[0], f[1], f[2]};
      break;
    }
    case Kind::kColor:
      As<Color>(value) = ParseColor(text);
      break;
    case Kind::kList: {
      type.resize(value, 0);
      for (size_t at = 0; at < text.size();) {
        size_t end = std::min(text.find(',', at), text.size());
        size_t from = std::min(text.find_first_not_of(' ', at), end);
        size_t count = type.count(value);
        type.resize(value, count + 1);
        ReadText(text.substr(from, end - from), *type.item, type.at(value, count));
        at = end + 1;
      }
      break;
    }
    case Kind::kRecord:
    case Kind::kShared:
    case Kind::kLink:
    case Kind::kMap:
    case Kind::kOther:
      throw BadValue("a text can't fill this field");
    default:
      ReadValue(Json(text), type, value);
  }
}

Json WriteValue(const Type& type, const void* value) {
  switch (type.kind) {
    case Kind::kBool:
      return As<bool>(value);
    case Kind::kInt:
      return As<int32_t>(value);
    case Kind::kUInt:
      return As<uint32_t>(value);
    case Kind::kLong:
      return As<int64_t>(value);
    case Kind::kULong:
      return As<uint64_t>(value);
    // Converts through the shortest text, so that 0.1 is sent as 0.1.
    case Kind::kFloat:
      return JsonScalar::ParseNumberOrNull(NumberText(As<float>(value))).real;
    case Kind::kDouble:
      return As<double>(value);
    case Kind::kText:
      return As<std::string>(value);
    case Kind::kTime:
      return As<Time>(value) ? Json(IsoTime(As<Time>(value))) : Json();
    case Kind::kVec2: {
      Vec2 v = As<Vec2>(value);
      return Json().Set("x", double(v.x)).Set("y", double(v.y));
    }
    case Kind::kVec3: {
      Vec3 v = As<Vec3>(value);
      return Json().Set("x", double(v.x)).Set("y", double(v.y)).Set("z", double(v.z));
    }
    case Kind::kColor: {
      Color c = As<Color>(value);
      return Json().Set("r", c.r).Set("g", c.g).Set("b", c.b).Set("a", c.a);
    }
    case Kind::kJson:
      return As<Json>(value);
    case Kind::kRecord: {
      const Record* record = As<AnyRef>(value).record();
      if (!record) return {};
      const Class* own = Class::FindByType(typeid(*record));
      return WriteNonEmptyFields(own ? *own : type.record(), record);
    }
    case Kind::kList: {
      Json list = Json::Array();
      void* items = const_cast<void*>(value);
      for (size_t i = 0; i < type.count(value); i++)
        if (Json item = WriteValue(*type.item, type.at(items, i))) list.Add(item);
      return list;
    }
    case Kind::kMap: {
      Json map = Json::Object();
      type.each(value, [&](const std::string& key, const void* entry) {
        if (Json item = WriteValue(*type.item, entry)) map.Set(key, item);
      });
      return map;
    }
    default:
      return {};
  }
}

Json WriteNonEmptyFields(const Class& type, const void* object) {
  Json written = Json::Object();
  for (const Field* field : type.AllFields()) {
    Json value = WriteValue(*field->type, field->In(object));
    bool empty = !value || (value.IsText() && value.Str().empty()) ||
                 (field->type->kind == Kind::kList && value.Count() == 0) ||
                 (field->type->kind == Kind::kMap && value.Count() == 0);
    if (!empty) written.Set(field->name, value);
  }
  return written;
}

}  // namespace engine
