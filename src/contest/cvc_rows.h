// Rows for the war of continents: emblems, chests for points, and rankings.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class objSpineAni;

// The kind of points that a chest needs, and how many.
struct CvCPoints {
  static constexpr int kPersonal = 0, kAlliance = 1, kContinent = 2;
  static Ref<JDCvCPointReward> ChestRow(int type, int level);
  // The points that the player must have earned himself to share the prizes of his alliance and
  // continent.
  static int OwnPointsToShareGroupChest(int level = 1);
};

// Whether the player's league has tokens as prizes.
bool IsMajorLeague();
// A text with the date of the next war, or "" during a war, or if the date isn't known.
std::string NextWarTextOrEmpty();
// Stores the continents and the player's league from the reply of a ranking.
void StoreWorldsAndLeague(const Json& reply);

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

  void SetData(const Ref<Record>& record) override;  // null for the player's own continent
  void Start() override;
  void Render() override;

 private:
  int64_t TotalPrize() const;  // the amount for all kingdoms of the continent
};

}  // namespace ostravel
