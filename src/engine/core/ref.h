// Shared records, and lists and maps whose look-ups are checked.
#pragma once

#include <cstdint>
#include <map>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

namespace engine {

// Thrown by -> on a null reference. The engine catches it around every callback, so that a missing
// object ends only that callback.
struct Missing : std::runtime_error {
  using std::runtime_error::runtime_error;
};

[[noreturn]] void ThrowMissing(const char* what);
[[noreturn]] void ThrowRange(int64_t index, size_t size);

// Base of all shared, reference-counted data: records, table rows, sprites, sounds.
struct Record {
  mutable int refs = 0;
  Record() = default;
  Record(const Record&) {}
  Record& operator=(const Record&) { return *this; }
  virtual ~Record() = default;
};

// The part of Ref without a type, for the record mapper.
class AnyRef {
 public:
  AnyRef() = default;
  explicit AnyRef(Record* record) : record_(record) {
    if (record_) record_->refs++;
  }
  AnyRef(const AnyRef& other) : AnyRef(other.record_) {}
  AnyRef(AnyRef&& other) noexcept : record_(std::exchange(other.record_, nullptr)) {}
  AnyRef& operator=(AnyRef other) noexcept {
    std::swap(record_, other.record_);
    return *this;
  }
  ~AnyRef() {
    if (record_ && --record_->refs == 0) delete record_;
  }
  explicit operator bool() const { return record_ != nullptr; }
  Record* record() const { return record_; }
  bool operator==(const AnyRef& other) const { return record_ == other.record_; }

 protected:
  Record* record_ = nullptr;
};

// A shared reference to a record: all holders see the same values. T may be only declared.
template <class T>
class Ref : public AnyRef {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* record) : AnyRef(record) {}
  template <class S>
  requires std::is_base_of_v<T, S> Ref(const Ref<S>& other) : AnyRef(other) {}

  T* get() const { return static_cast<T*>(record_); }
  T* operator->() const {
    if (!record_) ThrowMissing("record");
    return get();
  }
  T& operator*() const { return *operator->(); }

  template <class S>
  Ref<S> As() const {
    return Ref<S>(dynamic_cast<S*>(record_));
  }
};

template <class T, class... A>
Ref<T> Make(A&&... args) {
  return Ref<T>(new T{std::forward<A>(args)...});
}

// A vector with a checked [].
template <class T>
struct List : std::vector<T> {
  using Base = std::vector<T>;
  using Base::Base;
  static_assert(!std::is_same_v<T, bool>, "use List<uint8_t>");

  T& operator[](int64_t i) { return const_cast<T&>(std::as_const(*this)[i]); }
  const T& operator[](int64_t i) const {
    if (i < 0 || size_t(i) >= this->size()) ThrowRange(i, this->size());
    return Base::operator[](size_t(i));
  }
  // The element, or an empty value beyond the end, for lists from outside that may be too short.
  T Get(int64_t i) const { return i < 0 || size_t(i) >= this->size() ? T() : (*this)[i]; }
  int Count() const { return int(this->size()); }
  int IndexOf(const T& value) const {
    for (size_t i = 0; i < this->size(); i++)
      if (Base::operator[](i) == value) return int(i);
    return -1;
  }
  bool Contains(const T& value) const { return IndexOf(value) >= 0; }
  void Add(T value) { this->push_back(std::move(value)); }
  void Insert(int64_t i, T value) {
    if (i < 0 || size_t(i) > this->size()) ThrowRange(i, this->size());
    this->insert(this->begin() + i, std::move(value));
  }
  void RemoveAt(int64_t i) {
    (*this)[i];
    this->erase(this->begin() + i);
  }
  bool Remove(const T& value) {
    int i = IndexOf(value);
    if (i >= 0) this->erase(this->begin() + i);
    return i >= 0;
  }
};

// A map with text keys. Get returns an empty value for a missing key.
template <class T>
struct Map : std::map<std::string, T, std::less<>> {
  using Base = std::map<std::string, T, std::less<>>;
  using Base::Base;
  T Get(std::string_view key) const {
    auto it = this->find(key);
    return it == this->end() ? T() : it->second;
  }
  bool Has(std::string_view key) const { return this->find(key) != this->end(); }
};

}  // namespace engine
