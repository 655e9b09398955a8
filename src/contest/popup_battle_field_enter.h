// A battlefield with the points of both sides, and buttons to enter and leave it.
#pragma once

#include "field/world_change.h"
#include "ui/popup.h"

namespace ostravel {

class NodeContinent;

class PopupBattleFieldEnter : public BackPopup {
 public:
  Ptr<Text> txtTime;
  Ptr<Slider> slTime;
  List<Ptr<Text>> txtTotal, txtKill, txtShrine, txtMonsterKill, txtGathering;
  Ptr<Node> btnDesc, btnInProtect, btnEnterBF, btnReturn, btnTour;
  List<Ptr<NodeContinent>> nodeContinents;
  int bfWorldId = 0;
  List<Ref<BFRankingData>> rankingData;
  Ref<BFEventOpenData> bfEventOpenData;
  bool returnToDashboard = false;

  void SetBFworldId(int id) { bfWorldId = id; }
  void SetReturnDashboard(bool flag) { returnToDashboard = flag; }
  void Start() override;
  void Hide() override;
  void NoAniHide() override;  // closes all other windows, too
  void Render() override;

 private:
  void FetchContinentPoints(const Ptr<Node>& area);
  void RefetchContinentPoints() { FetchContinentPoints(nullptr); }
  void OnContinentPoints(const JSONObject& json);
  void OnResync() override { WorldChange::OpenMapIfMoved(home); }
  int home = 0;
  void RenderTime();
  void ShowOnlyButton(const Ptr<Node>& shown, bool withTour);
  bool IsParticipant(int world) const;
};

class PopupBattleFieldInfo : public BackPopup {};

}  // namespace ostravel
