// The profile of a player with his power and links to his treasures, skins and masteries. Other
// players can be written to, invited, blocked and reported.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class NodeArrowIndicator;
class NodeCondition;
class NodeProfileImg;
struct KingdomProfileData;

class PanelProfileKingdom : public UI {
 public:
  List<Ptr<Node>> goMy, goOthers;  // only in the player's own profile, and only in others
  Ptr<NodeProfileImg> nodeProfileImg;
  Ptr<Text> txtName, txtPower, txtKill, txtWorld, txtMedal, txtAlliance, txtMyLordLevel,
      txtOtherLordLevel, txtLordExp, txtActionPoint, txtDragoActionPoint;
  Ptr<Image> imgLordExp, imgActionPoint;
  Ptr<Node> btnChangeImg, btnChangeName, btnLordExp, btnActionPoint, btnChat, btnMail, btnReport,
      btnBlock, btnUnblock, btnAlliance, btnTreasure, btnMastery, btnTroops, btnRanking, btnHistory;
  Ptr<NodeArrowIndicator> arrowImg, arrowName;
  Ptr<Node> goPoint, goUpgrade;  // red dots: there is something to learn or make
  Ptr<Text> txtPoint;
  bool isMine = true, isBlock = false;
  int arrowType = 0;
  std::string kingdomId;
  Ref<KingdomProfileData> profileData;

  void SetMyProfile(int arrow);
  void SetOtherProfile(const std::string& id);
  void Hide() override;  // closes the whole window
  void Start() override;
  void Render() override;

 private:
  void BindOwnProfile();
  void BindOtherProfile();
  void ShowCachedValues();
  void ShowHintArrow();
  void ShowPower();
  void ShowLordLevelAndRedDots();
  void ShowRedDots();
  void OnItemUpdate();
  void ShowActionPoint();
  void PromptAndPayForNewName();
  void OpenAllianceOrInvite();
  void OpenStatistics();
  void OpenMastery();
  void OpenTreasures();
  void ConfirmBlockOrUnblock(const char* question);
  void OnProfile(const JSONObject& json);
  void CloseIfKingdomGone(const JSONObject& json);
  void OnChanged(const JSONObject& json);
  void OnBlock(const JSONObject& json);
  void TellInvitationSent();
  void CloseWindowsAndOpenPrivateChat();
};

// Reports a player to the makers.
class PopupReports : public BackPopup {
 public:
  List<Ptr<NodeCondition>> conditions;
  Ptr<Node> btnReport;
  std::string targetKingdomId;

  void Start() override;
  void Render() override;

 private:
  List<int> SelectedReasons() const;
  void ReportAndClose();
};

}  // namespace ostravel
