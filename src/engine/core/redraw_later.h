// Slow decorative animations, such as clouds, flags and people. Without a graphics card, they are
// all drawn in the same few frames, and in any frame that is drawn for another reason.
#pragma once

namespace engine {

// While an instance exists, changes can wait for the next deferred frame.
class RedrawLater {
 public:
  explicit RedrawLater(bool really = true);
  ~RedrawLater();
  RedrawLater(const RedrawLater&) = delete;
  RedrawLater& operator=(const RedrawLater&) = delete;

  // Time between deferred frames; 0 for every frame.
  static void SetDeferredInterval(double seconds);
  static double DeferredInterval();
  static bool IsDeferredFrame();  // whether the frame being drawn contains no other changes

 private:
  bool before_;
};

}  // namespace engine
