// The ranking of the war, for each week and the whole season, with the prizes.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class EventWeek;
class ListView;
class NodeEventPersonalRanking;

class PopupCVCRanking : public BackPopup {
 public:
  List<Ptr<EventWeek>> eventWeeks;  // the last element is the whole season
  Ptr<NodeEventPersonalRanking> myRank;
  Ptr<ListView> lstRanking;
  Ptr<Node> panels, traLst;
  std::string eventId;
  int selectedWeek = 0, eventType = 0, mastCode = 0;
  List<Ref<EventRankingItem>> ranking;
  Ref<EventRankingItem> myRanking;

  void SetInfo(const std::string& event, int week, int type, int code);
  void OnClickWeek(int week);
  void ShowWeeks();
  void Start() override;
  void Render() override;

 private:
  void RefetchUnlessOver();
  void OnRanking(const JSONObject& json);
  void StopRefetchingAfterRefusalIfLoaded();
  const List<Ref<JDCvCRanking>>& PrizeRows() const;
  int shownWeek = -1;
  bool isOver = false;
};

}  // namespace ostravel
