// A shrine or building on a battlefield: its holder, its garrison and its points.
#pragma once

#include "field/site_on_map.h"
#include "ui/popup.h"

namespace ostravel {

class ListView;
class PanelGarrison;
class PopupBase;

class PopupBFAllianceBuildingInfo : public BackPopup {
 public:
  Ptr<PopupBase> popupBase;  // building and garrison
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
  void RefetchIfChangedOnMap();
  void OnInfo(const JSONObject& json);
  void CloseIfNeverLoaded();
  void RenderBonuses();
  void RenderHoldingContinent();
  void ShowGarrisonTabIfOurs();
  void RenderPointsSinceTaken();
  void RenderStatus();
  bool IsOurs() const;                    // held by the player's continent
  Ref<BFSiegeData> HolderRecord() const;  // null while nobody holds the site
  SiteOnMap onMap;
  Ref<ShrineData> site;  // with its times of protection
  Time countsUntil;      // end of the battle
};

}  // namespace ostravel
