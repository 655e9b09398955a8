// The barracks: choice of troops, amount and price, and promotion to the next tier.
#pragma once

#include "kingdom/focus_popup.h"
#include "state/troop_codes.h"
#include "ui/list_view.h"

namespace ostravel {

class NodeTroop;
class PanelNeedResource;
class PopupBase;
class objSpineAni;

// A value of the selected troops.
class NodeTroopStat : public ItemOf<StatData> {
 public:
  Ptr<Image> imgIcon;
  Ptr<Text> txtTitle, txtValue;
  void Render() override;
};

class PopupTrainTroops : public KingdomFocusPopup {
 public:
  static constexpr int troopCnt = 7;  // of each type; the last two are both of tier 6

  Ptr<PopupBase> mPopupBase;
  Ptr<Node> panelTrain, panelPromote;
  List<Ptr<NodeTroop>> btnTroops, btnPromoteTroops;
  Ptr<Node> imgWarnning, btnSwap, btnPromoteCancel;
  Ptr<Text> txtTroopName;
  Ptr<Node> btnInfo, panelStat;
  Ptr<ListView> lstTroopsStat;
  Ptr<PanelNeedResource> mNeedResource;
  Ptr<Input> inputField;
  Ptr<Slider> slider;
  Ptr<Node> btnMinus, btnPlus;
  Ptr<Text> txtInstantCost, txtTrainTime, txtInstantPromoteCost, txtPromoteTime;
  Ptr<Node> btnInstantTrain, btnTrain, btnInstantPromote, btnPromoteTrain, btnBoost;
  Ptr<Slider> barTask;
  Ptr<Text> txtTaskTitle, txtTaskDesc, txtTaskTime;
  Ptr<NodeTroop> nodeTroopInTraining;
  Ptr<Node> btnCancelTraining, panelSelectAmount, panelTaskInfo;
  Ptr<objSpineAni> spineAniTroop;
  Ptr<Node> btnPromote;

  Ref<TaskData> currentTrainingTask;
  int mSelectIdx = -1, mTroopValue = 0, promoteMax = 0;
  int room = 0;  // how many more troops the kingdom may have
  bool info = false, promoteMode = false, swap = false;
  bool isChosen = false;  // the player has chosen an amount; until then it is the largest possible
  Ref<BarrackTrainInfo> mData;
  List<Ref<TroopsData>> mTroopsDatas, mTroopsKingdomDatas;

  static constexpr int kFirstTroop = Consts::TroopCode::militia;
  int GetTroopCode() const { return CodeOf(mSelectIdx); }
  int PromotionTarget() const { return GetTroopCode() + (swap ? 2 : 1); }

  void OnClickTrain();
  void Start() override;
  void Render() override;

 private:
  int CodeOf(int slot) const;
  int MaxAmount() const;
  bool IsNextTierUnlocked(int troopCode) const;
  void RefreshInfo();
  void OnClickTroop(int index);
  void RefreshTroopInfo(int amount, bool first);
  void Set(int amount);  // the player has chosen this amount
  void ChangeTab();
  void SelectTabAndSlotOf(int troopCode);
  void RenderPromotion();
  void RenderTroopsInfo();
  void RenderButtons();
  void RenderTask();
  void CheckTask();
  void OnChangeTextValue(int64_t typed);
  void OnChangeSliderValue(float share);
  void StepAmountBy5Percent(int direction);
  void OnClickPromote();
  void LeavePromoteMode();
  void OnClickSwap();
  void TrainAtOnceOrConfirmPrice(int agreedPrice);  // spends at most `agreedPrice` crystals
  void Send(bool instant);
  void OnClickCancelTask();
  void FetchTroops();
  void OnProfileTroops(const JSONObject& json);
  void OnTaskUpdate(const std::string&, const JSONObject&);
  bool drawing = false;
  std::string shownFigure;
};

}  // namespace ostravel
