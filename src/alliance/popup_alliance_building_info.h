// A building of an alliance on the map: how it stands, what it gives, and who holds it.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class PopupBase;

class PopupAllianceBuildingInfo : public BackPopup {
 public:
  Ptr<PopupBase> popupBase;  // the building, its garrison
  Ptr<Node> objTapLine, btnTip;
  List<Ptr<Node>> panels;
  Ptr<Text> txtTitle, txtSiegeAlliance, txtStatus, txtLocation, txtTroopsLimit, txtTroops;
  Ptr<Image> imgBuilding, imgLeader;
  Ptr<ListView> lstTroops, lstTerritoryBonus;
  Ptr<Slider> barTroops;
  Ref<FieldObject> fo;
  Ref<AllianceBuildingData> data;
  List<Ref<RallyTroopsData>> troopsData;  // who leads them is the first
  int memberLevel = 0, maxTroops = 0;

  void SetInfo(const Ref<FieldObject>& building) { fo = building; }
  void OnTab(int tab);
  void ChangeTab();
  void Start() override;
  void Render() override;

 private:
  void OnInfo(const JSONObject& json);
  void AskForTroops(const Ptr<Node>& area);
  void OnTroops(const JSONObject& json);
  void OnChanged() { AskForTroops(nullptr); }
  void RenderInfo();
  void RenderTroops();
  void RenderStatus();
  bool IsOurs() const;
};

}  // namespace ostravel
