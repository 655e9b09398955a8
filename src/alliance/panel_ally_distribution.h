// The leader distributes the alliance's medals: first as a plan on this page, then all at once.
#pragma once

#include "alliance/panel_ally_member.h"

namespace ostravel {

class NodeAllyDistributionMemberInfo : public ItemOf<AllianceMembersData> {
 public:
  Ptr<NodeProfileImg> nodeProfileImg;
  Ptr<Text> txtName, txtMedal, txtKingdomPower;
  Ptr<Image> imgBG;
  Ptr<Node> btnDistribution;
  void Start() override;
  void Render() override;
};

class NodeAllyDistributionMemberRank : public NodeAllyMemberRank {
 public:
  Ptr<Node> btnDistribution;
  void Start() override;
  void Render() override;
};

class PanelAllyDistribution : public UI {
 public:
  Ptr<Node> traTop, traList, objLeader, btnDistribute, btnReset, btnHistory;
  Ptr<ListView> lstRank;
  Ptr<NodeAllyDistributionMemberInfo> nodeLeader;
  Ptr<Text> txtMedal;
  Ref<AllianceMembersData> rankLeader;
  List<Ref<AllianceRankMembersData>> rankList;  // from rank 4 down to 1
  bool master = false;                          // the player is the leader
  int totalMedal = 0;                           // medals that aren't planned yet

  int GetTotalMedal() const { return totalMedal; }
  int MaxMedalsPerMember(int rankIndex) const;
  void SetDistribution(const Ref<AllianceMembersData>& member, int value);
  void SetRankDistribution(int index, int value);  // for each member of that rank
  void Start() override;
  void Render() override;

 private:
  void Reset();
  void OnList(const JSONObject& json);
  void ClearPlanAndRefetch();
  void KeepPlanAndRefetch();
  void OnResync() override;
  bool sent = false;  // the plan was sent, and has no reply yet
  List<Ref<AllianceMembersData>> AllMembers() const;
  void AddPlannedMedals(const Ref<AllianceMembersData>& member, int count);
  void ConfirmDistribution();
  void Send();
};

// A dialog for the number of medals, for one member or for each of a rank.
class PopupDistribution : public BackPopup {
 public:
  using DistributionCallback = Callback<int>;
  Ptr<Text> txtTotalMedal, txtName, txtGive;
  Ptr<NodeProfileImg> profile;
  Ptr<Image> imgRank;
  Ptr<Input> inputField;
  Ptr<Node> btnDitribution;
  int totalMedal = 0, mDistributionValue = 0;

  void SetInfo(DistributionCallback callback, int index);
  void SetInfo(DistributionCallback callback, const Ref<AllianceMembersData>& member);
  void OnClickDistribution();
  void UpdateLimit();
  void Start() override;
  void Render() override;

 private:
  // `wholeRank`: its index in the list, or -1 for a single member.
  void SetRecipients(DistributionCallback callback, const std::string& name, int wholeRank);
  void SetAmount(int64_t value);
  int group = -1;  // index of a whole rank in the list
  int most = 0;    // largest number for each
  DistributionCallback mDistributionCB;
};

// The list of past distributions.
class PopupMedalHistory : public BackPopup {
 public:
  Ptr<ListView> lstView;
  void Start() override;

 private:
  void OnHistory(const JSONObject& json);
};

class NodeMedalHistory : public ItemOf<MedalHistoryData> {
 public:
  Ptr<Text> txtTime, txtName, txtMedal, txtMedalAfter;
  void Start() override;
  void Render() override;
};

}  // namespace ostravel
