// A row for a battle: the sides, the progress, and the leader's message. Used for the alliance's
// battles, the details of a rally, and alarms.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeAllianceFlag;
class NodeProfileImg;

class NodeAllyBattle : public ItemOf<AllianceBattleData> {
 public:
  static Event<> OnOver;  // the time of a battle has run out: lists refetch

  // Left and right.
  List<Ptr<Text>> txtName, txtPower, txtLoc;
  List<Ptr<NodeProfileImg>> nodeProfileImg;
  List<Ptr<Image>> imgShrine, imgBG;
  List<Ptr<NodeAllianceFlag>> nodeFlag;

  Ptr<Image> imgEnemyMonster, imgArrow1, imgArrow2, imgSpyL, imgSpyR, imgMarchL, imgMarchR;
  Ptr<Text> txtNumTroops, txtMaxTroops, txtTime, txtDistance, txtScouting, txtMessage;
  Ptr<Slider> barTime;
  Ptr<Node> objJoin, goChat, btnTranslate, objIgnoreOnOff, objIgnoreOn, objIgnoreOff;
  bool isInPopup = false;  // above the details of a rally
  int idx = 1;             // the leader's side
  bool isTranslated = false;
  std::string originalText, translatedText;
  bool isIgnore = false;  // as an alarm

  void SetIsInPopup() { isInPopup = true; }
  void SetIgnore();
  void ShowBattleInfo();
  void OnClickLocFrom() { CloseWindowsAndShowOnMap(0); }
  void OnClickLocTo() { CloseWindowsAndShowOnMap(1); }
  void OnClickTranslate();
  void ToggleIgnore();
  void SetData(const Ref<Record>& record) override;
  void Start() override;
  void Render() override;
  void RenderTime();
  void RenderIgnore();

 private:
  bool IsOurs() const;
  void ShowLeaderMessage(const std::string& text);
  void RenderDirection(bool ours);
  void RenderLeader();
  void RenderTarget();
  enum class Face { kPerson, kMonster, kSite };
  void ShowPictureOfKind(int side, Face kind);
  void ShowSite(const std::string& name, const Json& power);
  void Tick();
  void UpdateWalkerPosition();
  Sequence PublishOverInOneSecond();
  void CloseWindowsAndShowOnMap(int ourOrEnemySide);
  void OnTranslated(const JSONObject& json, const Ref<cRequest>& request);
  void OnAlarmIgnore(const JSONObject& json, const Ref<cRequest>& request);
  void OnAlarmIgnoreAll();
  Ptr<Image> walker;  // the figure between the sides
  float walkFrom = 0, walkWay = 0;
  bool isSoon = false;  // the last minute, shown in red
};

}  // namespace ostravel
