// The city that the player sees.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class KingdomControl : public Page {
 public:
  static Ptr<KingdomControl> instance;
  void SetBuildingInfo(int position);                // shows a slot anew
  void SetHarvestInfo(int position, int harvested);  // goods fly off it
};

}  // namespace ostravel
