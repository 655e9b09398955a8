// The kingdoms of a continent by their points in the war, with their shares of the prizes.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class ListView;
class NodeEventPersonalRanking;

class PopupCVCRankingDetail : public BackPopup {
 public:
  Ptr<NodeEventPersonalRanking> myRank;
  Ptr<ListView> lstRanking;
  Ptr<Node> panels, traLst;
  std::string eventId;
  int worldId = 0, rank = 0;  // the continent and its rank
  List<Ref<EventRankingItem>> ranking;
  Ref<EventRankingItem> myRanking;

  void SetInfo(const std::string& event, int world, int place) {
    eventId = event;
    worldId = world;
    rank = place;
  }
  void Start() override;
  void Render() override;

 private:
  void RefetchUnlessOver();
  void OnRanking(const JSONObject& json);
  void StopRefetchingAfterRefusal() { isOver = true; }
  bool isOver = false;
  Ref<ItemData> PrizeShareAt(int rankingIndex) const;  // null for places without a prize
};

}  // namespace ostravel
