// The schedule of the battlefields, with buttons to enter them.
#pragma once

#include "field/world_change.h"
#include "state/expiry.h"
#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class NodeContinent;

class PopupBattleFieldDashboard : public BackPopup {
 public:
  Ptr<ListView> lstTab, lstDashboard;  // days, and the battles of the selected day
  Ptr<Node> btnDesc;
  Ptr<Text> txtTimeStatus, txtTime;
  Ptr<Slider> slTime;
  Ref<BFDashboard> data;
  Ref<BFEventOpenData> bfEventOpenData;

  void EnterBF(int worldId);
  void VisitBattlefieldAndClose(int worldId);
  void Start() override;
  void Render() override;

 private:
  void Load();
  void OnBFDashboard(const JSONObject& json);
  void OnResync() override { WorldChange::OpenMapIfMoved(home); }
  int home = 0;
  void RenderTime();
  Expiry ending;
};

class PanelBattleFieldDashboard : public ItemOf<BFDashboardFixtureData> {
 public:
  Ptr<Image> imgBg, imgTitleBg;
  Ptr<Text> txtTitle, txtTime, txtRemainTime;
  List<Ptr<NodeContinent>> nodeContinent;
  Ptr<Node> btnDashboard, btnVisit, btnEnter;

  void Start() override;
  void Render() override;

 private:
  void RenderTime();
  void SwitchToBattleWindow();
};

}  // namespace ostravel
