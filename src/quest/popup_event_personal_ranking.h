// The ranking of kingdoms or alliances in an event, with the prizes.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class EventStage;
class NodeAllianceFlag;
class NodeProfileImg;
class PopupBase;

// A line of a ranking, used for events and wars.
class NodeEventPersonalRanking : public ItemOf<EventRankingItem> {
 public:
  Ptr<Node> panelName, panelContinent;
  Ptr<NodeProfileImg> nodeProfileImg;
  Ptr<NodeAllianceFlag> nodeFlag;
  Ptr<Image> imgBG, imgRank, imgContinent;
  Ptr<Text> txtName, txtName2, txtContinent, txtRank, txtPoint;
  Ptr<ListView> lstRewards;
  bool viewContinent = false;

  void ViewContinent(bool view);  // shows the world's emblem in place of the portrait
  void RewardCenterAlignment();
  void SetData(const Ref<Record>& record) override;  // null for the player without a rank
  void Select() override;
  void Start() override;
  void Render() override;

 private:
  bool IsPlayerOrHisAlliance() const;
  void RenderNameAndPicture();
  void RenderContinent();
  void RenderRewards();
};

class PopupEventPersonalRanking : public BackPopup {
 public:
  Ptr<PopupBase> popupBase;
  Ptr<Node> goAllianceRanking, panelStage, rtHeader, rtRanking, traLst;
  List<Ptr<EventStage>> eventStages;
  List<Ptr<Node>> panels;
  Ptr<Text> txtRewards;  // empty without a prize
  Ptr<ListView> lstRanking;
  Ptr<NodeEventPersonalRanking> myRank;
  std::string rootEventId;
  int selectedStage = 0, eventType = 0;
  List<Ref<EventRankingItem>> ranking;
  Ref<EventRankingItem> myRanking;

  void SetInfo(const std::string& rootEvent, int stage, int type);
  void OnTab(int index);
  void OnClickStage(int stage);
  void ChangeTab();
  void Start() override;
  void Render() override;

 private:
  void OnRanking(const JSONObject& json);
  void ClearOrStopPollingAfterRefusal();
  void RefetchUnlessOver();
  void Show(const JSONObject& json);
  bool RowsShowContinent() const;
  int tab = 0;
  bool isOther = true;  // the chosen ranking isn't shown yet
  bool isOver = false;
};

// Only the amount of tokens depends on the player's league.
int64_t PrizeAmountInLeague(int itemCode, int64_t amount);

}  // namespace ostravel
