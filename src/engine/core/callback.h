// Callbacks of windows and services, and lists of them.
#pragma once

#include <cstring>
#include <memory>

#include "engine/core/log.h"
#include "engine/core/object.h"

namespace engine {

// A callback with an owner. It is skipped once the owner is destroyed. Two callbacks are equal if
// they call the same method of the same object.
template <class... A>
class Callback {
 public:
  Callback(std::nullptr_t = nullptr) {}

  template <class S, class T>
  requires std::is_base_of_v<T, S> Callback(S* self, void (T::*method)(A...)) {
    auto body = std::make_shared<Body>();
    body->owner = AnyPtr(self);
    body->owned = true;
    body->self = static_cast<T*>(self);
    static_assert(sizeof(method) <= sizeof(body->method));
    std::memcpy(body->method, &method, sizeof(method));
    T* target = self;
    body->call = [target, method](A... args) { (target->*method)(args...); };
    body_ = std::move(body);
  }

  // For a lambda, such as a tap handler with an index.
  template <class F>
  requires std::is_invocable_v<F, A...> Callback(const Object* owner, F f) {
    body_ = std::make_shared<Body>();
    body_->owner = AnyPtr(owner);
    body_->owned = true;
    body_->call = std::move(f);
  }

  // A callback without an owner, which also runs after a scene change. `f` may only capture
  // records.
  template <class F>
  static Callback Detached(F f) {
    Callback c;
    c.body_ = std::make_shared<Body>();
    c.body_->call = std::move(f);
    return c;
  }

  explicit operator bool() const { return body_ && (!body_->owned || body_->owner.alive()); }

  void operator()(A... args) const {
    auto body = body_;  // the callback may replace the field that holds it
    if (body && (!body->owned || body->owner.alive())) body->call(args...);
  }

  bool operator==(const Callback& other) const {
    if (body_ == other.body_) return true;
    return body_ && other.body_ && body_->self && body_->self == other.body_->self &&
           std::memcmp(body_->method, other.body_->method, sizeof(body_->method)) == 0;
  }

 private:
  struct Body {
    AnyPtr owner;
    bool owned = false;
    const void* self = nullptr;
    unsigned char method[2 * sizeof(void*)] = {};
    std::function<void(A...)> call;
  };
  std::shared_ptr<Body> body_;
};

using Handler = Callback<>;

// A list of callbacks, called in the order in which they were added. Changes by a callback take
// effect with the next call.
template <class... A>
class Event {
 public:
  void Add(Callback<A...> action) { actions_.Add(std::move(action)); }
  // Removes every equal entry.
  void Remove(const Callback<A...>& action) {
    std::erase_if(actions_, [&](const auto& a) { return a == action; });
  }
  void Clear() { actions_.clear(); }
  int Count() const { return actions_.Count(); }
  void operator()(A... args) {
    std::erase_if(actions_, [](const auto& a) { return !a; });
    const List<Callback<A...>> now = actions_;
    for (const auto& action : now) Guarded("event", [&] { action(args...); });
  }

 private:
  List<Callback<A...>> actions_;
};

}  // namespace engine
