// The upper edge of the main screen: the lord, his resources and buffs.
#pragma once

#include "hud/panel_resource.h"

namespace ostravel {

class ListView;
class NodeProfileImg;
class objSpineAni;

class PanelTop : public UI {
 public:
  static Ptr<PanelTop> instance;

  Ptr<PanelResource> panelResource;
  // The bar to which gained goods fly: that of an open window, or else panelResource.
  Ptr<PanelResource> effectResource;
  Ptr<objSpineAni> profileBackSpineAni;  // animated while the power grows
  Ptr<NodeProfileImg> nodeProfileImg;
  Ptr<Node> panelProfile, panelVIP, panelBuffDebuffbtn, btnBuff, btnDebuff, goBuff, goDebuff, goUtc,
      goLordReddot;
  Ptr<ListView> lstBuffs, lstDebuffs;
  Ptr<Text> txtPower, txtKingdomName, txtVIPLevel, txtLevel, txtActionPoint, txtUtcTime;
  Ptr<Image> imgActionPoint, imgUtcIcon;

  void Restore();
  Vec3 ResourceImgPosition(int resourceIdx) const;
  void AddMovingResource(Vec3 startPos, int resourceCode, int count);
  void AddMovingLightEffect(Vec3 startPos);

  void Start() override;
  void Render() override;
  void OnDestroy() override;

 private:
  void OnPowerUpdate(const std::string&, const JSONObject&);
  void OnVIPUpdate(const std::string&, const JSONObject&) { Render(); }
  void OnBuffList(const std::string&, const JSONObject&) { RenderBuffList(); }
  void UpdateLordDot();  // a red dot while there are points to spend
  void RenderBuffList();
  void FitBoxToRowsOrClose(const Ptr<Node>& box, const Ptr<ListView>& list);
  void Toggle(const Ptr<Node>& box, const Ptr<ListView>& list);
  void CloseBuffLists();
  void CloseOnTapOutside();
  void Refresh();
  void UpdateActionPoint();
  void UpdateUtcTime();
  Sequence PulsePowerAfterDelay();
  int pulse = 0;
};

}  // namespace ostravel
