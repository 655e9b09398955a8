// Additional gifts of a season, as chests along a bar of points.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class objSpineAni;
struct BonusRewardsData;

class NodeBonusRewardItem : public ItemOf<ItemData> {
 public:
  Ptr<Text> txtName, txtAmount;
  Ptr<Image> imgItem;
  void Render() override;
};

// The content of a level's chest.
class NodeBonusItem : public ItemOf<BonusRewardsData> {
 public:
  Ptr<Image> imgBox;
  Ptr<ListView> lstBonusReward;
  void Render() override;
};

// The chest of a level on the bar.
class NodeBonusRewardBox : public ItemOf<DailyQuestRewardData> {
 public:
  Ptr<Image> imgIcon;
  Ptr<Text> txtPoint;
  Ptr<Node> imgCheck;
  Ptr<objSpineAni> spineShining;

  void OnClickBox();
  void MarkClaimed();
  void Start() override;
  void Render() override;
};

class PopupBonusReward : public BackPopup {
 public:
  Ptr<Node> boxRewards;
  Ptr<Text> txtProgress;
  Ptr<Slider> barProgress;
  Ptr<ListView> lstBonusItem;
  List<Ref<BonusRewardsData>> data;
  List<Ref<DailyQuestRewardData>> rewardPoints;
  int point = 0, maxPoint = 0;

  void Claim(int level);
  void RefreshBonusReward();
  void Start() override;
  void Render() override;

 private:
  void OnBonusRewards(const JSONObject& json);
  void OnClaimed(const JSONObject& json);
  void OnItemUpdate();
  void CloseIfNeverLoaded();
  float TotalProgress() const;
};

}  // namespace ostravel
