// Coroutines for work that waits: for a delay, a frame, a download, the end of an animation.
//
//   Sequence Splash::Show() {
//     SetVisible(goLogo, true);
//     co_await Seconds(1.5f);
//     co_await Until(&loaded_);
//   }
//   ...
//   Run(Show());
//
// A sequence belongs to the component that runs it, and is destroyed with it. Write co_await only
// as `co_await f(args);` or `auto x = co_await f(args);` with plain arguments. Across it, hold
// objects by Ptr or Ref, take parameters by value, and don't let a coroutine lambda capture
// anything: the compiler breaks other forms without a warning, so the build checks for them.
#pragma once

#include <coroutine>
#include <functional>
#include <memory>
#include <string>

#include "engine/core/ref.h"

namespace engine {

class Sequence {
 public:
  struct promise_type;
  using Handle = std::coroutine_handle<promise_type>;

  Sequence(Sequence&& other) noexcept : handle_(std::exchange(other.handle_, nullptr)) {}
  Sequence& operator=(Sequence&& other) noexcept {
    std::swap(handle_, other.handle_);
    return *this;
  }
  ~Sequence() {
    if (handle_) handle_.destroy();
  }

  // Continues until the next wait. True when the sequence has ended, also by an exception, which is
  // logged under the owner's name.
  bool StepAndCheckEnd(const char* owner = "Sequence");
  bool WaitsForEndOfFrame() const;  // waits for the frame to be drawn

  // For co_await of another sequence, which runs inside this one.
  struct Inner;
  Inner operator co_await() &&;

 private:
  explicit Sequence(Handle handle) : handle_(handle) {}
  bool AdvanceAndCheckEnd();
  Handle handle_;
};

// A condition that is checked once a frame.
struct Wait {
  std::function<bool()> over;
  bool after_frame = false;  // checked after the frame was drawn
  bool await_ready() const { return false; }
  void await_suspend(Sequence::Handle handle);
  void await_resume() const {}
};

struct Sequence::promise_type {
  Wait wait;
  std::unique_ptr<Sequence> inner;
  std::exception_ptr failure;
  Sequence get_return_object() { return Sequence(Handle::from_promise(*this)); }
  std::suspend_always initial_suspend() { return {}; }
  std::suspend_always final_suspend() noexcept { return {}; }
  void return_void() {}
  void unhandled_exception() { failure = std::current_exception(); }
};

// Exceptions of the inner sequence are rethrown at the co_await.
struct Sequence::Inner {
  std::unique_ptr<Sequence> sequence;
  Handle outer = nullptr;
  bool await_ready() const { return false; }
  void await_suspend(Handle handle) {
    outer = handle;
    handle.promise().inner = std::move(sequence);
  }
  void await_resume() const {
    if (auto failure = std::exchange(outer.promise().failure, nullptr))
      std::rethrow_exception(failure);
  }
};

inline Sequence::Inner Sequence::operator co_await() && {
  return Inner{std::make_unique<Sequence>(std::move(*this)), nullptr};
}
inline void Wait::await_suspend(Sequence::Handle handle) { handle.promise().wait = *this; }

Wait Seconds(float game_time);
Wait RealSeconds(float time);
Wait NextFrame();
Wait EndOfFrame();
Wait Until(std::function<bool()> over);
Wait Until(const bool* flag);  // a member of the object that runs the sequence

}  // namespace engine
