// The wall: what it withstands, and the fire that eats it.
#pragma once

#include "kingdom/focus_popup.h"

namespace ostravel {

class PopupWall : public KingdomFocusPopup {
 public:
  Ptr<Image> imgDurability;
  Ptr<Text> txtDurability, txtState;
  Ptr<Node> btnInstantBuild;  // puts the fire out
  Ptr<Text> txtInstantCost;
  Ptr<Node> btnRepair;
  Ptr<Text> txtRepairTime, txtAtkBuf, txtDefBuf;
  Ptr<Node> goMain;
  Ref<WallData> wall;  // the kingdom's own

  void Start() override;
  void Render() override;

 private:
  void AskHowItStands();
  bool IsBurning() const;
  void RenderState();
  void RenderDurability(int durability);
  void Tick();
  void OnWallInfo(const std::string&, const JSONObject& json);
  void OnWallUpdate(const std::string&, const JSONObject&);
};

}  // namespace ostravel
