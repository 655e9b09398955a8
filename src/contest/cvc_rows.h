// Rows of the war between continents: emblems, chests for points, and rankings.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class objSpineAni;

// Whose points open a chest, and at how many.
struct CvCPoints {
  static constexpr int kPersonal = 0, kAlliance = 1, kContinent = 2;
  static Ref<JDCvCPointReward> Row(int type, int level);
  // What the player must have earned himself to win along with his alliance and continent
  static int OwnShare(int level = 1);
};

// The greater leagues play for tokens.
bool IsMajorLeague();
// A text that says when the next war begins; "" during a war, or when nobody knows.
std::string TellNextWar();
// Keeps what the reply of a ranking says: which continents fight, and the player's league.
void TakeSeason(const Json& reply);

class NodeContinent : public UI {
 public:
  Ptr<Image> imgContinent;
  Ptr<Text> txtContinent;
  Ptr<Node> goWin;
  int slot = 0, worldId = -1, winner = -1;

  void SetData(int place, int world, int won);
  void Render() override;
};

class NodeCvCPointRewardBox : public ItemOf<CvCPointRewardData> {
 public:
  Ptr<Image> imgIcon;
  Ptr<Text> txtPoint;
  Ptr<Node> imgCheck;
  Ptr<objSpineAni> spineShining;

  void OnClickBox();
  void Start() override;
  void Render() override;
};

class NodeCVCQuestPersonalRanking : public ItemOf<JDCvCRanking> {
 public:
  Ptr<Image> imgBG, imgRank;
  Ptr<Text> txtRank;
  Ptr<ListView> lstRewards;
  void Render() override;
};

class NodeCVCQuestContinentRanking : public ItemOf<EventRankingItem> {
 public:
  Ptr<Image> imgBG, imgRank;
  Ptr<Text> txtRank, txtPoint, txtValue;
  Ptr<NodeContinent> continent;
  Ptr<ListView> lstRewards;
  Ptr<Node> panelToken, imgToken, imgCrystal, btnDetail;

  void SetData(const Ref<Record>& record) override;  // none: the player's own continent
  void Start() override;
  void Render() override;

 private:
  int64_t Total() const;  // that the continent's kingdoms share
};

}  // namespace ostravel
