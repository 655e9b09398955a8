// A piece of a resource, or a light: it bursts out of where it was won and flies to its counter.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class objSpineAni;

class objMovingResource : public UI {
 public:
  Ptr<objSpineAni> spineAni;
  int mResourceCode = 0;
  void SetInfo(Vec3 startPos, int code);

 private:
  Sequence Fly();
};

}  // namespace ostravel
