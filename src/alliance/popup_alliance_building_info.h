// A building of an alliance on the map: its condition, its bonuses and its garrison.
#pragma once

#include "field/site_on_map.h"
#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class PanelGarrison;
class PopupBase;

class PopupAllianceBuildingInfo : public BackPopup {
 public:
  Ptr<PopupBase> popupBase;  // building and garrison
  Ptr<Node> objTapLine, btnTip;
  List<Ptr<Node>> panels;
  Ptr<Text> txtTitle, txtSiegeAlliance, txtStatus, txtLocation, txtTroopsLimit;
  Ptr<Image> imgBuilding;
  Ptr<ListView> lstTerritoryBonus;
  Ptr<PanelGarrison> garrison;
  Ref<FieldObject> fo;
  Ref<AllianceBuildingData> data;

  void SetInfo(const Ref<FieldObject>& building) { fo = building; }
  void OnTab(int tab);
  void ChangeTab();
  void Start() override;
  void Render() override;

 private:
  void RefetchIfChanged();
  void CloseGarrisonTabOrRender();
  void RefetchIfNotOnMap();
  void RefetchWhileBurning();
  void OnInfo(const JSONObject& json);
  void CloseIfGone(const JSONObject& json);
  void RenderStatus();
  bool IsOurs() const;
  SiteOnMap onMap;
};

}  // namespace ostravel
