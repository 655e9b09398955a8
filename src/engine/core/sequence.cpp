#include "engine/core/sequence.h"

#include "engine/core/log.h"
#include "engine/core/loop.h"

namespace engine {

bool Sequence::AdvanceAndCheckEnd() {
  auto& promise = handle_.promise();
  while (true) {
    if (promise.inner) {
      if (!promise.inner->AdvanceAndCheckEnd()) return false;
      promise.failure = promise.inner->handle_.promise().failure;
      promise.inner.reset();
    } else if (promise.wait.over && !promise.wait.over()) {
      return false;
    }
    promise.wait = {};
    handle_.resume();
    if (handle_.done()) return true;
    if (!promise.inner) return false;
  }
}

bool Sequence::StepAndCheckEnd(const char* owner) {
  try {
    if (!AdvanceAndCheckEnd()) return false;
    if (auto failure = handle_.promise().failure) std::rethrow_exception(failure);
  } catch (const std::exception& e) {
    log::Failure(std::string(owner) + " sequence", e.what());
  }
  return true;
}

bool Sequence::WaitsForEndOfFrame() const {
  auto& promise = handle_.promise();
  return promise.inner ? promise.inner->WaitsForEndOfFrame() : promise.wait.after_frame;
}

Wait Until(std::function<bool()> over) { return {std::move(over)}; }
Wait Until(const bool* flag) {
  return Until([flag] { return *flag; });
}

// With a small tolerance, so that ten steps of 0.1 s make a second.
Wait Seconds(float game_time) {
  return Until([end = clock::Now() + game_time - 1e-6] { return clock::Now() >= end; });
}

Wait RealSeconds(float time) {
  return Until([end = clock::RealNow() + time - 1e-6] { return clock::RealNow() >= end; });
}

Wait NextFrame() {
  return Until([frame = clock::FrameCount()] { return clock::FrameCount() > frame; });
}

Wait EndOfFrame() { return {nullptr, true}; }

}  // namespace engine
