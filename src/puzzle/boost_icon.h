// A boost below the board: how many the player has, and whether one is armed.
#pragma once

#include "puzzle/kinds.h"
#include "ui/ui.h"

namespace ostravel {

class BoostIcon : public UI {
 public:
  BoostType type = BoostType::None;
  Ptr<Image> imgIcon;
  Ptr<Node> imgCheck, objIndicator, objPlus, objLock;
  Ptr<Text> txtCount;

  void Start() override;
  void Render() override;
  void LockBoost();
  void UnLockBoost();
  void Check(bool on);
  void ActivateBoost();  // the tap

  // What the player has is counted on the device.
  static int Count(BoostType type);
  static void Spend(BoostType type);
  static const char* NameOf(BoostType type);  // also of its picture and of its setting
};

}  // namespace ostravel
