// The barracks: which troops, how many, at what price.
#pragma once

#include "kingdom/focus_popup.h"
#include "ui/list_view.h"

namespace ostravel {

class PopupTrainTroops : public KingdomFocusPopup {
 public:
  static constexpr int troopCnt = 7;  // of each kind

  List<Ptr<Node>> btnTab, objSelectTab, btnTroops, imgSelect, objLock;
  List<Ptr<Image>> imgTroops;
  Ptr<Image> imgTroop;
  Ptr<Text> txtTroopName, txtValue, txtInstantCost, txtTrainTime, txtTaskDesc, txtTaskTime;
  Ptr<ListView> lstTroopsStat, lstNeedResource;
  Ptr<Slider> slider, barTask;
  Ptr<Node> btnMinus, btnPlus, btnInstantTrain, btnTrain, btnBoost, btnCancelTraining,
      panelSelectAmount, panelTaskInfo;
  int tab = 0, mSelectIdx = 0, mTroopValue = 0;
  Ref<BarrackTrainInfo> mData;

  int GetTroopCode() const { return 50100101 + tab * 100 + mSelectIdx; }
  // What so many troops cost and how long they take, with all that lowers it.
  static Ref<BarrackTrainInfo> GetTrainInfo(int troopCode, int amount);

  void Start() override;
  void Render() override;

 private:
  void ChangeTab(int index);
  void OnClickTroop(int index);
  void SetAmount(int amount);
  void Step(int direction);
  void RenderStats();
  void RenderTask();
  void OnClickInstantTrain();
  void TrainNow(bool instant);
  void OnClickCancelTask();
  void OnTrainTroops(const std::string&, const JSONObject& json);
  void OnTaskUpdate(const std::string&, const JSONObject&) { Render(); }
  bool drawing = false;
};

}  // namespace ostravel
