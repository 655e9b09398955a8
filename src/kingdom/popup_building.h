// Raising a building, and building on a free place.
#pragma once

#include "kingdom/focus_popup.h"
#include "ui/list_view.h"

namespace ostravel {

// What both windows show: gains, needs, price and time.
class BuildPopup : public KingdomFocusPopup {
 public:
  Ptr<ListView> lstAbility, lstNeedResource, lstNeedBuilding;
  Ptr<Text> txtInstantCost, txtBuildTime;
  Ptr<Node> btnInstantBuild, btnBuild;
  Ref<BuildingUpgradeInfo> mData;

 protected:
  void ShowNeeds();
  void OnBuilt(const std::string&, const JSONObject& json);
  void OnGoods(const std::string&, const JSONObject&);  // some more or less of them
  bool ShowMissingBuildings();                          // points at them; false when there are none
};

class PopupBuildingLevelUp : public BuildPopup {
 public:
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
  void OnClickInstantUpgrade();
  void UpgradeAtOnce();
  bool LacksNestItems() const;
  void OnNews(const std::string&, const JSONObject&);
  void OnBuildingUpdate(const std::string& cmd, const JSONObject& json);
};

class PopupGround : public BuildPopup {
 public:
  static const List<int> buildings;
  List<Ptr<Node>> btnBuilding, imgSelect;
  int mSelectIdx = -1;

  void Start() override;
  void Render() override;

 private:
  void Choose(int index);
  void Build(bool instant);
};

}  // namespace ostravel
