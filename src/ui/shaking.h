// Shakes the screen or an object, and destroys objects after a while.
#pragma once

#include "state/forward.h"

namespace ostravel {

// Shakes its camera. Times are in frames.
class ShakeCamera : public Component {
 public:
  static Ptr<ShakeCamera> instance;  // the one created last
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

// Shakes its object for a while. With `hide`, hides it afterwards.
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
