// Quests for points until the end of the day or week, and the chests for these points.
#pragma once

#include "state/expiry.h"
#include "ui/list_view.h"

namespace ostravel {

class objSpineAni;

// Base of the pages for the day and the week.
class PanelPointQuests : public UI {
 public:
  Ptr<Node> goMain, goNoItems;
  Ptr<Slider> barRewards;
  Ptr<Text> txtExpiredDate;

  void Wake() override;
  void Enabled() override;
  void Render() override;
  void OnResync() override { Load(); }

 protected:
  struct Look {
    Ptr<ListView> quests;
    Ptr<Text> points;
    Ptr<Node> chests;
    const char *chest, *none;  // template of a chest, and the text for an empty list
    int group;
  };
  virtual Look PageConfig() const = 0;
  virtual Ref<DailyQuestData> Board() const = 0;
  virtual void Load() {}

 private:
  void OnQuestUpdate();
  void RenderOrLoad();
  void RenderTime();
  Ref<DailyQuestData> shown;
  Expiry ending;
};

class PanelQuestDaily : public PanelPointQuests {
 public:
  Ptr<ListView> lstDailyQuests;
  Ptr<Node> boxDailyQuestList, boxDailyLevelRewards;
  Ptr<Text> txtDailyQuestPoint;

  void Wake() override;

 protected:
  Look PageConfig() const override;
  Ref<DailyQuestData> Board() const override;
  void Load() override;
};

// Loads the week's quests when the page is opened first.
class PanelQuestWeekly : public PanelPointQuests {
 public:
  Ptr<ListView> lstWeeklyQuests;
  Ptr<Node> boxWeeklyQuestList, boxWeeklyLevelRewards;
  Ptr<Text> txtWeeklyQuestPoint;

  void Wake() override;

 protected:
  Look PageConfig() const override;
  Ref<DailyQuestData> Board() const override;
};

// A chest on the bar of points.
class NodeDailyQuestPointReward : public ItemOf<DailyQuestRewardData> {
 public:
  Ptr<Image> imgIcon;
  Ptr<Text> txtPoint;
  Ptr<Node> imgCheck;
  Ptr<objSpineAni> spineShining;
  int group = 0;

  void SetGroup(int value) { group = value; }
  void OnClickBox();
  void Start() override;
  void Render() override;

 private:
  void OnClaimDailyLevel(const JSONObject& json);
  List<Ref<ItemData>> ChestItems() const;
};

}  // namespace ostravel
