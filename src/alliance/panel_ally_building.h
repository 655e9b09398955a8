// The alliance's buildings on the map, and the shared store that pays for them.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeAllianceFlag;
class objSpineAni;

// The bonuses of each kind of building for those on its land.
struct AllianceSite {
  static List<Ref<Abilities>> Bonuses(const AllianceBuildingData_Info& info);
  static void ShowBonusTooltip(const Ptr<Node>& beside, const Ref<AllianceBuildingData>& data,
                               const std::string& icon);
};

class PanelAllyBuilding : public UI {
 public:
  Ptr<Text> txtTitle;
  Ptr<NodeAllianceFlag> nodeFlag;
  Ptr<Node> btnNotice;
  Ptr<ListView> lstBuilding;
  List<Ptr<Text>> txtRes;
  List<Ref<AllianceBuildingData>> data;
  List<int> resources;

  const List<int>& AllyResources() const { return resources; }
  void Start() override;
  void Render() override;

 private:
  void OnList(const JSONObject& json);
};

class NodeAllianceBuilding : public ItemOf<AllianceBuildingData> {
 public:
  Ptr<Text> txtName, txtLocation, txtStatus, txtTime;
  Ptr<Node> btnTip, panelInfo, btnDestory, panelBuild, btnBuild;
  Ptr<Image> imgInfoBuilding, imgBuildBuilding;
  List<Ptr<Node>> panelResources;
  List<Ptr<Image>> imgResources;
  List<Ptr<Text>> txtResources;
  Ptr<objSpineAni> objSpineBuild;
  Ptr<Slider> barTime;
  float totalTime = 0;

  void SetData(const Ref<Record>& record) override;
  void Start() override;
  void Render() override;

 private:
  void ShowBuilding();
  void ShowPictureAndPrice();
  void UpdateProgress();
  void OnClickBuild();
  void OnClickDestory();
  void OnClickLocation();
  void CloseAllianceWindow();
};

}  // namespace ostravel
