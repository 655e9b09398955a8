// A shrine or building of a battlefield: which continent holds it, with which troops, and what that
// brings.
#pragma once

#include "field/site_on_map.h"
#include "ui/popup.h"

namespace ostravel {

class ListView;
class PanelGarrison;
class PopupBase;

class PopupBFAllianceBuildingInfo : public BackPopup {
 public:
  Ptr<PopupBase> popupBase;  // tabs: the building, its garrison
  Ptr<Node> objTapLine, btnTip;
  List<Ptr<Node>> panels;
  Ptr<Text> txtTitle, txtSiegeServer, txtStatus, txtLocation, txtTroopsLimit, txtCurrentPoint;
  Ptr<Image> imgBuilding;
  Ptr<ListView> lstTerritoryBonus, lstSiegeBonus;
  Ptr<PanelGarrison> garrison;
  Ref<FieldObject> fo;
  Ref<AllianceBuildingData> data;

  void SetInfo(const Ref<FieldObject>& building) { fo = building; }
  void Start() override;
  void Render() override;

 private:
  void OnTab(int tab);
  void Fetch(const Ptr<Node>& area);
  void Follow();
  void OnInfo(const JSONObject& json);
  void RenderBonuses();
  void RenderHolder();
  void RenderPoints();
  void RenderStatus();
  Ref<BFSiegeData> Siege() const;  // none while nobody holds the site
  SiteOnMap onMap;
  Ref<ShrineData> site;  // when it can be attacked
  Time countsUntil;      // the end of the battle
};

}  // namespace ostravel
