// The members of an alliance by rank, and the menu for a member.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class BtnNormal;
class NodeProfileImg;

class NodeAllyMemberInfo : public ItemOf<AllianceMembersData> {
 public:
  Ptr<NodeProfileImg> nodeProfileImg;
  Ptr<Text> txtName, txtPower, txtLastLogin;
  Ptr<Image> imgBG, imgLogin;
  void Start() override;
  void Render() override;
};

// A row for a rank; a tap expands its members.
class NodeAllyMemberRank : public ItemOf<AllianceRankMembersData> {
 public:
  bool extended = false;
  Ptr<ListView> lstMember;
  Ptr<Image> imgToggle, imgRank, imgBg;
  Ptr<Text> txtRank, txtNumMembers;
  Ptr<Node> btnToggle;
  void SetData(const Ref<Record>& record) override;
  virtual void UpdateExtends();
  void Start() override;
  void Render() override;

 private:
  void Toggle();
};

class PanelAllyMemberMenu : public UI {
 public:
  float size = 0;
  Ptr<Image> imgDirect, imgBox;
  List<Ptr<BtnNormal>> buttons;
  Ref<AllianceMembersData> data;
  int myRank = 0;  // the player's rank; 0 in other alliances
  std::string channelName;

  void Set(const Ptr<NodeAllyMemberInfo>& item);
  void UpdateMemberOrHide(
      const Ref<AllianceMembersList>& list);  // for a new rank, or a member who has left
  void SetRank(int rank) { myRank = rank; }
  void Hide() override { SetActive(false); }
  void Start() override;

 private:
  void PlaceBeside(const Ptr<NodeAllyMemberInfo>& item);
  void CloseOnTapOutside();
  void RunAction(int action);
  void ShowAllowedButtons();
  void CloseWindowAndOpenChat();
  void GoToMapAndOpenSupport(const JSONObject& json);
};

class PanelAllyMember : public UI {
 public:
  Ptr<ListView> lstRank;
  Ptr<Node> btnInfo, goAction, btnAction;
  Ptr<NodeAllyMemberInfo> nodeLeader;
  Ptr<PanelAllyMemberMenu> menuMember;
  Ref<AllianceMembersList> list;

  void ShowMenu(const Ptr<NodeAllyMemberInfo>& item) { menuMember->Set(item); }
  void Start() override;

 private:
  void OnList(const JSONObject& json);
  void SetOwnRank(int rank);
  std::string allianceId;  // "" for the player's own
};

class PopupAllyMemberAppoint : public BackPopup {
 public:
  Ref<AllianceMembersData> data;
  List<Ptr<Node>> buttons, checks;  // for the leader, then for the ranks from 4 down
  Ptr<Node> btnOK;
  int selectedRank = 0;

  void Set(const Ref<AllianceMembersData>& member);
  void UpdateMemberOrHide(const Ref<AllianceMembersList>& list);
  void Start() override;
  void Render() override;

 private:
  void OnConfirm();
};

// The table of rights for each rank.
class PopupAllyMemberAuth : public BackPopup {
 public:
  Ptr<ListView> lstAuth;
  void Start() override;
};

class NodeAllyMemberAuth : public ItemOf<JDAllianceAuth> {
 public:
  Ptr<Text> txtName;
  List<Ptr<Node>> goAuths;
  void Render() override;
};

}  // namespace ostravel
