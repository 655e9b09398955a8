// A gate, fortress or temple in the war of continents: its holder, its garrison and its points.
#pragma once

#include "field/site_on_map.h"
#include "ui/popup.h"

namespace ostravel {

class ListView;
class PanelGarrison;
class PopupBase;

class PopupCVCShrineInfo : public BackPopup {
 public:
  Ptr<PopupBase> popupBase;  // building and garrison
  Ptr<Node> objTapLine, imgGet;
  List<Ptr<Node>> panels;
  Ptr<Image> imgShrine;
  Ptr<Text> txtTitle, txtSiegeAlliance, txtStatus, txtLocation, txtTroopsLimit, txtWorld,
      txtFirstReward;
  Ptr<ListView> lstFirstReward, lstSiegeBonus;
  // Points for each minute, and for the conquest.
  List<Ptr<Text>> lstTxtSiegePoint;
  Ptr<PanelGarrison> garrison;
  Ref<FieldObject> fo;
  Ref<ShrineData> data;

  void SetInfo(const Ref<FieldObject>& site) { fo = site; }
  void Start() override;
  void Render() override;

 private:
  void OnTab(int tab);
  void RefetchIfChangedOnMap();
  void OnInfo(const JSONObject& json);
  void CloseIfNeverLoaded();
  void RenderHoldingContinent();
  void ShowGarrisonTabIfOurs();
  bool IsOurs() const;  // held by the player's continent
  void RenderStatus();
  SiteOnMap onMap;
  Color others;  // colour for the names of other holders
};

}  // namespace ostravel
