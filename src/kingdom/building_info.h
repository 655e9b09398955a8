// Facts about a building: the panel beside its windows, and the list of all its levels.
#pragma once

#include "kingdom/focus_popup.h"
#include "ui/list_view.h"

namespace ostravel {

class PanelBuildingInfo : public UI {
 public:
  Ptr<Text> txtName, txtLv, txtDesc;
  Ptr<Scroll> scrollRect;
  Ptr<ListView> lstItem;
  Ptr<Node> btnDemolish;
  Ref<Buildings> mBuilding;
  Ref<JDBuilding> jdBuilding;
  List<Ref<Abilities>> abilities;

  // The bonuses of a building at a level; the last entry is its power.
  static List<Ref<Abilities>> AbilitiesOf(int buildingCode, int level);

  void SetInfo(int position, bool info);  // info: with the button to destroy the building
  void SetData(int buildingCode, int buildingLevel);
  void Start() override;
  void Render() override;

 private:
  void SetBuildingInfo();
  void OnClickDemolish();
};

class NodeBuildingAbilityParts : public ItemOf<Abilities> {
 public:
  Ptr<Text> txtName, txtValue;
  void Render() override;
};

class PopupBuildingInfo : public KingdomFocusPopup {
 public:
  static constexpr int kLevels = 35;
  Ptr<Node> goHeadList, traContent;
  Ptr<ListView> lstItem;

  void SetInfo(int position) override;
  void Start() override;
  void Render() override;
  // Closes if the building is gone.
  void OnResync() override { GetBuilding() ? SetInfo(position) : Close(); }

 private:
  void UpdateBuildingInfo() override { SetInfo(position); }
  void CloseIfDemolished(const JSONObject& json);
};

struct BuildingLevelInfo : Record {
  int code = 0, level = 0;
  bool current = false;
};

class NodeBuildingLevelInfo : public Item {
 public:
  Ref<BuildingLevelInfo> buildingLevelInfo;
  Ptr<Node> goLevelInfos;
  Ptr<Text> txtLevel;
  Ptr<Image> imgLevelBG, imgBG;
  void SetData(const Ref<Record>& record) override;
  void Render() override;
};

class NodeBuildingLevelInfoItem : public Item {
 public:
  Ref<Abilities> ability;
  bool current = false;
  Ptr<Text> txtTitle, txtTitleSelect;
  Ptr<Node> objSelect;
  void SetData(const Ref<Abilities>& value, bool isCurrent);
  using Item::SetData;
  using Item::SetSelect;
  void SetSelect();
  void Render() override;
};

// A building as a small picture with its name.
class NodeBuild : public UI {
 public:
  Ptr<Node> imgSelectBg;
  Ptr<Image> imgBuilding;
  Ptr<Text> txtName;
  int mBuildingCode = 0;
  void SetInfo(int buildingCode);
  void SetSelect(bool bSelect);
};

}  // namespace ostravel
