// The alliance's polls, and the table of rights for each rank.
#pragma once

#include "alliance/popup_alliance.h"
#include "state/expiry.h"
#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class PanelAllyPoll : public UI, public ISubPanel {
 public:
  Ptr<ListView> lstPolls, lstAuth;
  List<Ptr<Node>> panels;
  int submenuIdx = 0;
  List<Ref<AlliancePollData>> data;

  void SetSub(int index) override;
  void Vote(const std::string& poll, int option);
  void Start() override;
  void Render() override;

 private:
  void OnList(const JSONObject& json);
  void ScrollToTopAndRefetch();
  void UpdateVotedPoll(const JSONObject& json);
  void RefetchIfPollDueForRemoval();
  Expiry ending;
};

// A row for a poll, or an empty place to create one.
class NodeAllyPoll : public ItemOf<AlliancePollData> {
 public:
  Ptr<Node> goExist, goNone, btnCreate, btnViewResult, btnVote;
  Ptr<Text> txtSubject, txtTime, txtProcessPeriod, txtPostingPeriod;
  List<Ptr<Text>> txtOptions;
  List<Ptr<Node>> goOptions, goChecks, btnChecks;
  Ptr<Slider> barTime;
  int selectedOption = -1;  // the selected option

  void OnClickCheck(int option);
  void SetData(const Ref<Record>& record) override;
  void Start() override;
  void Render() override;

 private:
  bool HasVoted() const;
  bool IsOver() const;
  void Vote();
  void ShowSelectedOption();
  void RenderTime();
};

class PopupCreatePoll : public BackPopup {
 public:
  Ptr<Input> ifSubject;
  List<Ptr<Input>> ifOptions;
  List<Ptr<Node>> btnChecks, imgChecks;  // choice of the duration
  Ptr<Node> btnCreate;
  int selectedTimeIdx = 0;

  void Start() override;
  void Render() override;
  void NoAniHide() override;

 private:
  void OnClickCreate();
  void CloseIfPollListed(const JSONObject& json);
  void OnResync() override;
};

class PopupPollViewResult : public BackPopup {
 public:
  Ptr<Text> txtSubject, txtUnvote, txtUnvoteRate;
  List<Ptr<Text>> txtContents, txtVotes, txtVoteRates;
  Ptr<ListView> lstDetail;
  Ref<AlliancePollData> data;
  std::string pollId;
  int numMembers = 0;

  void SetInfo(const std::string& poll) { pollId = poll; }
  void Start() override;
  void Render() override;

 private:
  void OnResult(const JSONObject& json);
};

// The members who chose an option.
class NodePollResultDetail : public ItemOf<AlliancePollOptionData> {
 public:
  Ptr<Text> txtNum, txtContet;
  Ptr<ListView> lstMembers;
  void Render() override;
};

}  // namespace ostravel
