// Shakes the screen or single objects, and destroys objects after a while.
#pragma once

#include "state/forward.h"

namespace ostravel {

// Shakes the camera that it is on. Times are counted in frames.
class ShakeCamera : public Component {
 public:
  static Ptr<ShakeCamera> instance;  // the latest
  static constexpr float SHAKE_L = 12, SHAKE_S = 6;
  static constexpr int SHAKE_FRAME_L = 16, SHAKE_FRAME_S = 8;

  void ShakeS();
  void ShakeL();
  void Start() override;
  void Frame() override;

 private:
  Vec3 origin;
  int frameS = -1, frameL = -1;
};

// Lets its object tremble for a time. With `hide`, the object disappears afterwards.
class Shaker : public Component {
 public:
  void Shake(float size, float time, bool hide);
  void Frame() override;

 private:
  Vec3 origin;
  float size = 0, time = 0;
  bool hide = false, shaking = false;
  double started = 0;
};

// Destroys its object after a second.
class DelayDestroy : public Component {
 public:
  void Start() override;
};

}  // namespace ostravel
