// The window to send a march, start a rally or join one: the target on the left, the troops on the
// right.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class BtnAmount;
class ListView;
class NodeDrago;
class PanelCharmInfo;
class PanelLocationInfo;
class PanelMonsterInfo;
class PanelResourceInfo;
class PopupMessage;

// Event: troops were sent to the first lesson's monster, which the server doesn't know.
struct SentInLesson {
  Ref<FieldObject> target;
};

class PopupFieldMarch : public MainPopup, public FocusPopup {
 public:
  List<Ptr<Node>> objTopTab, objSelectTab;  // for troops and dragons
  Ptr<PanelResourceInfo> panelResource;
  Ptr<PanelLocationInfo> panelLocation;
  Ptr<PanelMonsterInfo> panelMonster;
  Ptr<PanelCharmInfo> panelCharm;
  Ptr<Node> panelRally, panelSupport, panelTroop, panelDrago;
  Ptr<ListView> lstDrago;
  Ptr<Node> traContent;  // the chosen dragon stands before the troops
  Ptr<Text> txtRallyTroops, txtRallyLeaves, txtSupportTroops, txtTitle;
  Ptr<Image> barRallyTroops, barSupportTroops;
  Ptr<Node> btnSave;
  List<Ptr<Node>> objTabText, objTab;  // saved selections of troops
  Ptr<ListView> lstTroops, lstTroopsAmount;
  Ptr<BtnAmount> btnAmount;
  Ptr<Text> txtTime, txtRallyTime, txtMinMax, txtBtnMarch, txtAP;
  Ptr<Node> btnMinMax, btnMarch, btnRally, btnRallyTime;
  Ptr<Node> panelCarry, panelAP, panelDragoAP, panelInput;
  Ptr<Input> txtMessage;
  Ptr<Text> txtMarch, txtCarry, txtTroops, txtDragoAp;

  Ref<FieldObject> obj;  // the target
  List<List<Ref<TroopsData>>> saveTroops;
  int mSelectTabPreIdx = 0, mSelectTabIdx = 0;
  Ptr<NodeDrago> selectDrago;
  JSONObject march;             // the server's reply about this march
  List<Ref<TroopsData>> datas;  // the troops at home, with the selected numbers
  bool isRally = false, isHelp = false;
  int rallyTime = 5;  // minutes
  List<Ref<DragoData>> dragos;
  int preTabIdx = -1, tabIdx = -1;  // index of the saved selection
  int distance = 0, marchType = -1;
  int numMarch = 0, numMarchLimit = 0, maxMarchSize = 0;
  int roomThere = -1;                 // free places for troops at the target; -1 for any number
  Ref<AllianceBattleData> rallyData;  // the rally to join
  bool isInitFill = false;

  void Set(const Ref<FieldObject>& object, bool rally);
  void SetHelp(const Ref<FieldObject>& object);  // reinforces a friend, and never attacks him
  void SetRallyJoin(const Ref<FieldObject>& object, const Ref<AllianceBattleData>& rally);

  int ComputeTime() const;  // seconds
  int ComputeCarry() const;
  int CalcMaxMarchSize();
  int GetTroopsSelect() const;
  int GetTroopsTotal() const;
  bool IsFull() const;
  void Fill(bool forceMax);
  void Empty();
  void ToggleMinMax();
  void AddDrago(const Ref<DragoData>& drago);
  void RemoveDrago(const Ref<DragoData>& drago);
  void MarchStart();
  void OnClickRally();
  void OnClickRallyTime();

  void Start() override;
  void Render() override;
  void RenderTitle();
  void RenderMonster(const JSONObject& json);
  void Hide() override;
  void NoAniHide() override;

 private:
  void SetTargetAndFocusMap(const Ref<FieldObject>& target);
  void FetchMarchInfo();
  void OnAllianceChange();
  // Whether the reply says that this march isn't possible any more.
  static bool IsImpossibleMarchError(const JSONObject& json);
  void OnMarchInfo(const JSONObject& json);
  void CloseIfMarchImpossibleOrNotLoaded(const JSONObject& json);
  void Send(const std::function<APIService::Mutation()>& order);
  void OnSendRefused(const JSONObject& json);
  void CloseIfSent();
  Sequence PollRally();
  void RenderRallyOrClose(const JSONObject& json);
  void CloseIfMarchImpossible(const JSONObject& json);
  Sequence PollFreePlaces();
  void SavePreset();
  void ReadPresets(const JSONObject& json);
  void OnDragoList(const JSONObject& json);
  void OnTaskUpdate(const std::string&, const JSONObject& json);
  void CheckTarget();
  void PlaySound() const;
  void ShowTroopsOrDragosTab(int index);
  void TogglePreset(int index);
  void ToggleDrago();
  void RemoveDragoCard();
  void SortTroopsForMarchType();
  void ShowTroops();
  void LimitTroops();
  void ShowTroopCountAtTarget(const JSONObject& json);
  void RenderTime();
  void RenderTimeEverySecond();
  // Whether the rally would start before these troops arrive.
  bool ArrivesTooLate() const;
  void RenderTarget();
  void ShowRallyOrMarchControls(bool startingRally);
  void ShowPanel(const Ptr<Node>& panel);
  void ShowActionPoints(int code, int level);
  void AskAndSend(int kind, Handler send);
  void Confirm(const std::string& text, Handler yes);

  bool IsJoiningHunt() const;  // a rally against a monster
  bool IsTargetFriendly() const;
  bool IsStartingRally() const;
  Ref<DragoData> Drago() const;
  std::string DragoId() const;
  float Boosted(const List<int>& abilities, float base, bool withDrago = true) const;
  Ptr<PopupMessage> question;
  List<std::string> marchesBefore;  // to recognize the new march if its reply is lost
  bool isSent = false;              // the troops were sent, and not refused
  bool wasOnMap = false;            // the map knew the target; it doesn't know distant ones
  bool wasFriendly = false;         // of the target, in the last reply
  int64_t secondsLeft = 0;          // until the rally starts, as shown
  // The frame of the main screen, hidden to make room for the target.
  Ptr<UIPage> frame;
};

}  // namespace ostravel
