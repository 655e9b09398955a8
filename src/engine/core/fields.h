// Describes the public fields of a class in one line, for the record mapper, the tables, the
// template loader and the writer:
//
//   FIELDS(PopupTerms, BackPopup, btnCheck, btnDetail, btnGameStart)   // in popup_terms.cpp
//
// If a field is named like a C++ keyword, it has a trailing underscore, which templates and JSON
// leave out.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "engine/core/geometry.h"
#include "engine/core/object.h"

namespace engine {

class Json;
class Node;
class Component;
struct Class;

// An instant in UTC, in milliseconds since 1970. 0 is "not set".
struct Time {
  int64_t ms = 0;
  explicit operator bool() const { return ms != 0; }
  double operator-(Time o) const { return double(ms - o.ms) / 1000; }  // seconds
  Time operator+(double seconds) const { return {ms + int64_t(seconds * 1000)}; }
  auto operator<=>(const Time&) const = default;
};

enum class Kind : uint8_t {
  kBool,    // bool
  kInt,     // int32_t
  kUInt,    // uint32_t
  kLong,    // int64_t
  kULong,   // uint64_t
  kFloat,   // float
  kDouble,  // double
  kText,    // std::string
  kTime,    // Time
  kVec2,    // Vec2
  kVec3,    // Vec3
  kColor,   // Color
  kJson,    // Json
  kRecord,  // Ref<T> of a described class
  kShared,  // Ref<T> that the mapper ignores: a sprite, a sound
  kLink,    // Ptr<T>: a node or component that the template binds
  kList,    // List<T>
  kMap,     // Map<T>
  kOther,   // callbacks and others that are named, but neither read nor written
};

// The type of a field.
struct Type {
  Kind kind = Kind::kOther;
  const Type* item = nullptr;                         // of a list or map
  const Class& (*record)() = nullptr;                 // kRecord: the class to create
  size_t (*count)(const void*) = nullptr;             // kList
  void* (*at)(void*, size_t) = nullptr;               // kList
  void (*resize)(void*, size_t) = nullptr;            // kList, kMap (only to 0)
  void* (*entry)(void*, std::string_view) = nullptr;  // kMap: finds or creates an entry
  // kMap: walks the entries in their order
  void (*each)(const void*, const std::function<void(const std::string&, const void*)>&) = nullptr;
  bool (*bind)(void*, Node*) = nullptr;      // kLink: false if the node has no such component
  bool (*bound)(const void*) = nullptr;      // kLink
  Object* (*target)(const void*) = nullptr;  // kLink
  void (*point)(void*, Object*) = nullptr;   // kLink: sets it to an object of the right type
};

struct Field {
  std::string_view name;  // the name in templates and JSON
  size_t offset;          // from the start of the object
  const Type* type;
  void (*copy)(void* to, const void* from) = nullptr;  // null for callbacks
  void* In(void* object) const { return static_cast<char*>(object) + offset; }
  const void* In(const void* object) const { return static_cast<const char*>(object) + offset; }
};

struct Class {
  const char* name;        // without namespaces
  std::string_view full;   // with namespaces
  const Class* (*base)();  // returns null for a root
  const Field* fields;
  size_t count;
  const std::type_info* type;
  Record* (*make_record)();        // null for components and abstract classes
  Component* (*make_component)();  // null for records and abstract classes
  unsigned steps;                  // which of Frame, FixedFrame, LateFrame are overridden

  bool Is(const Class& other) const;
  // Find and AllFields include the base classes' fields; in AllFields they come first.
  const Field* Find(std::string_view field) const;
  const std::vector<const Field*>& AllFields() const;

  static const Class* FindByName(std::string_view name);  // by the name without namespaces
  static const Class* FindByType(const std::type_info& type);
};

namespace detail {

// The full name of a type, which may be only declared.
template <class T>
constexpr std::string_view NameOf() {
  std::string_view name = __PRETTY_FUNCTION__;
  size_t from = name.find("T = ") + 4;
  return name.substr(from, name.find_first_of(";]", from) - from);
}
const Class& RequireClass(std::string_view full);  // throws for a class without FIELDS

}  // namespace detail

// The description of a class that has a FIELDS line.
template <class T>
const Class& ClassOf() {
  static const Class& found = detail::RequireClass(detail::NameOf<T>());
  return found;
}

namespace detail {

template <class T>
struct TypeOf {
  static constexpr Type type{.kind = Kind::kOther};
};
template <Kind K>
struct Plain {
  static constexpr Type type{.kind = K};
};
template <>
struct TypeOf<bool> : Plain<Kind::kBool> {};
template <>
struct TypeOf<uint8_t> : Plain<Kind::kBool> {};  // in a List, which can't hold bool
template <>
struct TypeOf<int32_t> : Plain<Kind::kInt> {};
template <>
struct TypeOf<uint32_t> : Plain<Kind::kUInt> {};
template <>
struct TypeOf<int64_t> : Plain<Kind::kLong> {};
template <>
struct TypeOf<uint64_t> : Plain<Kind::kULong> {};
template <>
struct TypeOf<float> : Plain<Kind::kFloat> {};
template <>
struct TypeOf<double> : Plain<Kind::kDouble> {};
template <>
struct TypeOf<std::string> : Plain<Kind::kText> {};
template <>
struct TypeOf<Time> : Plain<Kind::kTime> {};
template <>
struct TypeOf<Vec2> : Plain<Kind::kVec2> {};
template <>
struct TypeOf<Vec3> : Plain<Kind::kVec3> {};
template <>
struct TypeOf<Color> : Plain<Kind::kColor> {};
template <>
struct TypeOf<Json> : Plain<Kind::kJson> {};

// Marks records of the engine without a FIELDS line, such as sprites.
template <class T>
concept Opaque = requires {
  typename T::NotMapped;
};

template <class T>
struct TypeOf<Ref<T>> {
  static constexpr Type Describe() {
    if constexpr (Opaque<T>)
      return {.kind = Kind::kShared};
    else
      return {.kind = Kind::kRecord, .record = &ClassOf<T>};
  }
  static constexpr Type type = Describe();
};

template <class T>
T* ComponentOf(Node* node);  // in node.h

template <class T>
struct TypeOf<Ptr<T>> {
  static bool Bind(void* field, Node* node) {
    T* target;
    if constexpr (std::is_same_v<T, Node>)
      target = node;
    else
      target = ComponentOf<T>(node);
    if (target) *static_cast<Ptr<T>*>(field) = target;
    return target != nullptr;
  }
  static bool Bound(const void* field) { return bool(*static_cast<const Ptr<T>*>(field)); }
  static Object* Target(const void* field) { return static_cast<const Ptr<T>*>(field)->get(); }
  static void Point(void* field, Object* target) {
    *static_cast<Ptr<T>*>(field) = dynamic_cast<T*>(target);
  }
  static constexpr Type type{
      .kind = Kind::kLink, .bind = &Bind, .bound = &Bound, .target = &Target, .point = &Point};
};

template <class T>
struct TypeOf<List<T>> {
  static size_t Count(const void* list) { return static_cast<const List<T>*>(list)->size(); }
  static void* At(void* list, size_t i) { return &(*static_cast<List<T>*>(list))[int64_t(i)]; }
  static void Resize(void* list, size_t n) { static_cast<List<T>*>(list)->resize(n); }
  static constexpr Type type{
      .kind = Kind::kList, .item = &TypeOf<T>::type, .count = &Count, .at = &At, .resize = &Resize};
};

template <class T>
struct TypeOf<Map<T>> {
  static size_t Count(const void* map) { return static_cast<const Map<T>*>(map)->size(); }
  static void Clear(void* map, size_t) { static_cast<Map<T>*>(map)->clear(); }
  static void* Entry(void* map, std::string_view key) {
    return &(*static_cast<Map<T>*>(map))[std::string(key)];
  }
  static void EachEntry(const void* map,
                        const std::function<void(const std::string& key, const void* value)>& f) {
    for (auto& [key, value] : *static_cast<const Map<T>*>(map)) f(key, &value);
  }
  static constexpr Type type{.kind = Kind::kMap,
                             .item = &TypeOf<T>::type,
                             .count = &Count,
                             .resize = &Clear,
                             .entry = &Entry,
                             .each = &EachEntry};
};

// Callbacks aren't copied.
template <class F>
constexpr auto CopierOrNull() -> void (*)(void*, const void*) {
  constexpr bool plain = std::is_trivially_copyable_v<F> && std::is_copy_assignable_v<F>;
  if constexpr (TypeOf<F>::type.kind != Kind::kOther || plain)
    return [](void* to, const void* from) { *static_cast<F*>(to) = *static_cast<const F*>(from); };
  else
    return nullptr;
}

struct Nothing {};

constexpr std::string_view WithoutUnderscore(std::string_view name) {
  if (name.ends_with('_')) name.remove_suffix(1);
  return name;
}

template <class T>
const Class* ClassOrNull() {
  if constexpr (std::is_same_v<T, Nothing>)
    return nullptr;
  else
    return &ClassOf<T>();
}

template <class T>
Record* MakeRecord() {
  return new T;
}
template <class T>
Component* MakeComponent() {
  return new T;
}

template <class T>
constexpr auto RecordMakerOrNull() -> Record* (*)() {
  if constexpr (std::is_base_of_v<Record, T> && std::is_default_constructible_v<T>)
    return &MakeRecord<T>;
  else
    return nullptr;
}
template <class T>
constexpr auto ComponentMakerOrNull() -> Component* (*)() {
  if constexpr (std::is_base_of_v<Component, T> && std::is_default_constructible_v<T>)
    return &MakeComponent<T>;
  else
    return nullptr;
}

// The steps that a component overrides, so that others cost nothing.
template <class T>
constexpr unsigned OverriddenSteps() {
  if constexpr (std::is_base_of_v<Component, T>)
    return unsigned(!std::is_same_v<decltype(&T::Frame), void (Component::*)()>) |
           unsigned(!std::is_same_v<decltype(&T::FixedFrame), void (Component::*)()>) << 1 |
           unsigned(!std::is_same_v<decltype(&T::LateFrame), void (Component::*)()>) << 2;
  else
    return 0;
}

struct Registered {
  explicit Registered(const Class& type);
};

#define ENGINE_PARENS ()
#define ENGINE_EXPAND(...) \
  ENGINE_EXPAND4(ENGINE_EXPAND4(ENGINE_EXPAND4(ENGINE_EXPAND4(__VA_ARGS__))))
#define ENGINE_EXPAND4(...) \
  ENGINE_EXPAND3(ENGINE_EXPAND3(ENGINE_EXPAND3(ENGINE_EXPAND3(__VA_ARGS__))))
#define ENGINE_EXPAND3(...) \
  ENGINE_EXPAND2(ENGINE_EXPAND2(ENGINE_EXPAND2(ENGINE_EXPAND2(__VA_ARGS__))))
#define ENGINE_EXPAND2(...) \
  ENGINE_EXPAND1(ENGINE_EXPAND1(ENGINE_EXPAND1(ENGINE_EXPAND1(__VA_ARGS__))))
#define ENGINE_EXPAND1(...) __VA_ARGS__
#define ENGINE_EACH(macro, ...) __VA_OPT__(ENGINE_EXPAND(ENGINE_EACH_ONE(macro, __VA_ARGS__)))
#define ENGINE_EACH_ONE(macro, a, ...) \
  macro(a) __VA_OPT__(ENGINE_EACH_MORE ENGINE_PARENS(macro, __VA_ARGS__))
#define ENGINE_EACH_MORE() ENGINE_EACH_ONE

#define ENGINE_FIELD(field)                                                        \
  ::engine::Field{::engine::detail::WithoutUnderscore(#field), offsetof(C, field), \
                  &::engine::detail::TypeOf<decltype(C::field)>::type,             \
                  ::engine::detail::CopierOrNull<decltype(C::field)>()},

}  // namespace detail

// For a class without a described base: FIELDS(Point, Root, x, y)
using Root = detail::Nothing;

// Write FIELDS in the class's .cpp and namespace.
#define FIELDS(T, Base, ...)                                                             \
  namespace {                                                                            \
  struct Fields##T {                                                                     \
    using C = T;                                                                         \
    static constexpr ::engine::Field fields[] = {                                        \
        ENGINE_EACH(ENGINE_FIELD, __VA_ARGS__)::engine::Field{{}, 0, nullptr, nullptr}}; \
    static const ::engine::Class type;                                                   \
  };                                                                                     \
  const ::engine::Class Fields##T::type{#T,                                              \
                                        ::engine::detail::NameOf<T>(),                   \
                                        &::engine::detail::ClassOrNull<Base>,            \
                                        Fields##T::fields,                               \
                                        std::size(Fields##T::fields) - 1,                \
                                        &typeid(T),                                      \
                                        ::engine::detail::RecordMakerOrNull<T>(),        \
                                        ::engine::detail::ComponentMakerOrNull<T>(),     \
                                        ::engine::detail::OverriddenSteps<T>()};         \
  const ::engine::detail::Registered registered##T{Fields##T::type};                     \
  }

}  // namespace engine
