// A piece that bursts out where the player gained something, and flies to the resource's counter.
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
