// What flies over the screen when the player gains or spends something.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class objSpineAni;

// A piece of a resource, or a light: it bursts out of where it was won and flies to its counter.
class objMovingResource : public UI {
 public:
  Ptr<objSpineAni> spineAni;
  int mResourceCode = 0;
  void SetInfo(Vec3 startPos, int code);

 private:
  Sequence Fly();
};

// The change of an amount: it drifts off the counter and fades.
class FloatingText : public UI {
 public:
  Ptr<Text> desc;
  float targetY = 50, duration = 0.7f;

  static void Show(const Ptr<Text>& beside, int64_t diff);
  void SetText(int64_t diff);
  void SetTimeText(int64_t seconds);  // a time that was saved
  void DestroyText() { node()->Destroy(); }

 private:
  void Drift(const std::string& text, Color color, float way);
};

}  // namespace ostravel
