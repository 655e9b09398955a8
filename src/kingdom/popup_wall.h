// The wall: its strength, and the fire that damages it.
#pragma once

#include "kingdom/focus_popup.h"

namespace ostravel {

namespace Consts {
struct FireType {
  static constexpr int none = 0, smoke = 1, small_fire = 2, big_fire = 3;
};
}  // namespace Consts

class PopupWall : public KingdomFocusPopup {
 public:
  Ptr<Image> imgDurability;
  Ptr<Text> txtDurability, txtState;
  Ptr<Node> btnInstantBuild;  // extinguishes the fire
  Ptr<Text> txtInstantCost;
  Ptr<Node> btnRepair;
  Ptr<Text> txtRepairTime, txtAtkBuf, txtDefBuf;
  Ptr<Node> goMain;
  Ref<WallData> wall;  // the kingdom's own

  void Start() override;
  void Render() override;

 private:
  bool IsBurning() const;
  void RenderState();
  void RenderDurability(int durability);
  void UpdateDurabilityAndRepairPause();
  void OnWallUpdate();
};

}  // namespace ostravel
