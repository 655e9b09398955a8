// The world's rankings of kingdoms and alliances: an overview of the leaders, and whole lists.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

namespace Consts {
struct ProfileRankingType {
  static constexpr int alliance_power = 1, alliance_kill = 2, kingdom_power = 3, kingdom_kill = 4,
                       kingdom_level = 5, kingdom_gathering = 6;
};
}  // namespace Consts

class NodeAllianceFlag;
class NodeProfileImg;

struct ProfileRankingData : Record {
  std::string _id, name;
  int faceCode = 0;
  Ref<AllianceFlagData> flag;
  int64_t value = 0;
  std::string tag;
};

struct ProfileRankingDetailData : ProfileRankingData {
  int ranking = 0;
  bool isMine = false;
};

struct ProfileRankingDashboardData : Record {
  int type = 0;
  List<Ref<ProfileRankingData>> data;
};

class PopupProfileRanking : public BackPopup {
 public:
  Ptr<ListView> lstRanking;
  void Start() override;

 private:
  void OnRankings(const JSONObject& json);
};

// A ranking with its leader.
class NodeProfileRanking : public ItemOf<ProfileRankingDashboardData> {
 public:
  Ptr<Text> txtTitle, txtName, txtValue;
  Ptr<Node> goKingdom;
  Ptr<NodeProfileImg> nodeProfileImg;
  Ptr<NodeAllianceFlag> nodeFlag;
  void Select() override;
  void Start() override;
  void Render() override;
};

class NodeProfileRankingDetail;

class PopupProfileRankingDetail : public BackPopup {
 public:
  Ptr<Text> txtTitle, txtHeadName, txtHeadPoint;
  Ptr<Image> imgHead;
  Ptr<ListView> lstRanking;
  Ptr<NodeProfileRankingDetail> nodeProfileRankingDetail;  // the player's own rank
  int rankingType = Consts::ProfileRankingType::kingdom_power;
  List<Ref<ProfileRankingDetailData>> rankings;
  Ref<ProfileRankingDetailData> myRanking;

  void SetRankingType(int type) { rankingType = type; }
  void Start() override;
  void Render() override;

 private:
  void OnRanking(const JSONObject& json);
};

class NodeProfileRankingDetail : public ItemOf<ProfileRankingDetailData> {
 public:
  Ptr<Image> imgBg, imgRank;
  Ptr<Text> txtRank, txtName, txtValue;
  Ptr<NodeProfileImg> nodeProfileImg;
  Ptr<NodeAllianceFlag> nodeFlag;
  void Select() override;
  void Start() override;
  void Render() override;
};

}  // namespace ostravel
