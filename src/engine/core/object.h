// Base class of nodes, components and services, and the checked reference to them.
#pragma once

#include <functional>

#include "engine/core/ref.h"

namespace engine {

struct Class;

class Object {
 public:
  Object() : life_(new Life) {}
  Object(const Object&) = delete;
  Object& operator=(const Object&) = delete;
  virtual ~Object() {
    life_->alive = false;
    if (--life_->refs == 0) delete life_;
  }

 protected:
  // Sets all references to null. The memory is freed later, so that a running method can return.
  void InvalidateRefs() { life_->alive = false; }

 private:
  friend class AnyPtr;
  struct Life {
    int refs = 1;
    bool alive = true;
  };
  Life* life_;
};

class AnyPtr {
 public:
  AnyPtr() = default;
  explicit AnyPtr(const Object* target) : life_(target ? target->life_ : nullptr) {
    KeepLifeFlag();
  }
  AnyPtr(const AnyPtr& other) : life_(other.life_) { KeepLifeFlag(); }
  AnyPtr(AnyPtr&& other) noexcept : life_(std::exchange(other.life_, nullptr)) {}
  AnyPtr& operator=(AnyPtr other) noexcept {
    std::swap(life_, other.life_);
    return *this;
  }
  ~AnyPtr() {
    if (life_ && --life_->refs == 0) delete life_;
  }
  bool alive() const { return life_ && life_->alive; }

 private:
  void KeepLifeFlag() {
    if (life_) life_->refs++;
  }
  Object::Life* life_ = nullptr;
};

// A reference to an engine object, which becomes null when the object is destroyed. T may be only
// declared.
template <class T>
class Ptr {
 public:
  Ptr(std::nullptr_t = nullptr) {}
  Ptr(T* target) : target_(target), life_(target) {}
  template <class S>
  requires(!std::is_same_v<S, T> && std::is_convertible_v<S*, T*>) Ptr(const Ptr<S>& other)
      : Ptr(static_cast<T*>(other.get())) {}

  explicit operator bool() const { return life_.alive(); }
  T* get() const { return life_.alive() ? target_ : nullptr; }
  T* operator->() const {
    if (!life_.alive()) ThrowMissing("object");
    return target_;
  }
  T& operator*() const { return *operator->(); }
  bool operator==(const Ptr& other) const { return get() == other.get(); }

 private:
  T* target_ = nullptr;
  AnyPtr life_;
};

}  // namespace engine
