// The windows to upgrade a building and to build on a free place.
#pragma once

#include "kingdom/focus_popup.h"
#include "kingdom/needs.h"

namespace ostravel {

class NodeBuild;
class objSpineAni;

// Base of both windows: gains, requirements, price and time.
class BuildPopup : public KingdomFocusPopup {
 public:
  Ptr<PanelAbilityInfo> mAbilityInfo;
  Ptr<PanelNeedResource> mNeedResource;
  Ptr<PanelNeedBuilding> mNeedBuilding;
  Ptr<Text> txtInstantCost, txtBuildTime;
  Ptr<Node> btnInstantBuild, btnBuild;
  Ref<BuildingUpgradeInfo> mData;

 protected:
  void ShowNeeds();
  void OnBuilt();
  void MarkMissingBuildings(const JSONObject& json);
};

class PopupBuildingLevelUp : public BuildPopup {
 public:
  Ptr<NodeBuild> mBuildParts;
  Ptr<Text> txtBeforeLv, txtAfterLv, txtTaskTime;
  Ptr<Node> panelAction, panelTask, btnBoost;
  Ptr<Image> imgTaskBuilding;
  Ptr<Slider> barTaskTime;
  Ref<TaskData> task;

  void Start() override;
  void Render() override;

 private:
  void Compute();
  void RenderTime();
  void OnClickUpgrade();
  void UpgradeAtOnceOrConfirmPrice(int agreedPrice);  // spends at most `agreedPrice` crystals
  void UpgradeAndClose(bool instant);
  bool LacksNestItems() const;
  void OnNews(const std::string&, const JSONObject&);
  void OnBuildingUpdate(const std::string& cmd, const JSONObject& json);
};

class PopupGround : public BuildPopup {
 public:
  static const List<int> buildings;
  Ptr<objSpineAni> buildingAni;
  Ptr<Image> imgBuilding;  // for buildings without an animation
  List<Ptr<NodeBuild>> btnBuilding;
  int mSelectIdx = -1;

  void OnClickBuild();
  void Start() override;
  void Render() override;

 private:
  void CloseIfBuilt();
  void UpdateNeedsAndPrice();
  void OnBonusesChanged();
  void SelectBuilding(int index);
  void ShowPreview();
  void StartConstructionAndClose(bool instant);
};

}  // namespace ostravel
