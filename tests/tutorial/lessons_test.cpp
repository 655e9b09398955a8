// The tutorial's simulation of the server: building, research, claiming and items.
#include "engine/core/scenes.h"
#include "kingdom/kingdom_control.h"
#include "kingdom/simulation.h"
#include "quest/node_main_quest.h"
#include "quest/node_quest.h"
#include "quest/panel_quest_main.h"
#include "quest/popup_quest.h"
#include "quest/quests.h"
#include "services/input_manager.h"
#include "shop/popup_inventory.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/quest_codes.h"
#include "state/quest_state.h"
#include "tutorial/tutorial_control.h"
#include "ui/tabs.h"
#include "ui/ui_app.h"

namespace ostravel {
namespace {

constexpr int kFarm = 40100202, kBarracks = 40100201, kFarming = 30102001, kOath = 10104130;

struct Lessons : QuestStage {
  Ptr<UIApp> app;
  Ptr<TutorialControl> lesson;

  Lessons() {
    Rules(R"({
      "quest": [
        {"code": 70100001, "type": 101, "reward_code_1": 10100001, "reward_value_1": 1000,
         "reward_code_2": 10103001, "reward_value_2": 1},
        {"code": 70100002, "type": 101}, {"code": 70100003, "type": 102},
        {"code": 70201001, "type": 101}, {"code": 70222001, "type": 119},
        {"code": 70220101, "type": 108}, {"code": 70220201, "type": 113},
        {"code": 70220801, "type": 135}, {"code": 9, "type": 115}],
      "building": [
        {"code": 40100202, "level": 1, "time": 2, "power": 30, "need_code_1": 10100002,
         "need_value_1": 500},
        {"code": 40100201, "level": 1, "time": 4, "need_code_1": 10100001, "need_value_1": 20}],
      "research": [{"code": 30102001, "level": 1, "power": 40}],
      "item": [{"code": 10104130, "category": 4, "canuse": 1, "asset": "icon_10104024"},
               {"code": 10104030, "category": 4, "asset": "icon_10104024"}],
      "tutorial_v3": [{"code": 1, "view": "first", "type": 2, "param_1": "farm"},
                      {"code": 2, "view": "second", "type": 2, "param_1": "banner"}]})");
    auto& kingdom = *Data()->kingdom;
    kingdom.tutorialType = 2;
    kingdom.tutorials = {"first", "second"};
    kingdom.resources = {1000, 300, 1000, 1000};
    app = Core::res()->Instant<UIApp>(nullptr);
    Frames(2);
    app->StartTutorial("first");
    lesson = app->tutorial->Get<TutorialControl>();
    Frames(2);
    server->Asked();
  }
  template <class T>
  Ptr<T> The() {
    return lesson->node()->Get<T>();
  }
  static Ref<Buildings> At(int position) { return Data()->GetBuildingInfo(position); }
};

}  // namespace

TEST_F(Lessons, BuildResearchAndPay) {
  auto build = The<TutorialBuild>();
  auto quests = The<TutorialQuest>();
  const auto& owned = Data()->kingdom->resources;
  build->RunProcess(102, kBarracks);
  build->RunProcess(101, kFarm);
  EXPECT_EQ(At(101)->state, Consts::BuildingState::in_construct);
  EXPECT_EQ(owned[1], 0) << "nobody owes anything";
  EXPECT_EQ(Data()->kingdomTasks.Count(), 2);
  quests->QuestClaimed();
  EXPECT_EQ(owned[0], 980) << "a quest that still runs pays nothing";

  const auto power = Data()->kingdom->power;
  Pass(2.5);
  EXPECT_EQ(At(101)->level, 1);
  EXPECT_EQ(Data()->kingdom->power, power + 30) << "a lord sees at once what he has won";
  EXPECT_EQ(At(102)->level, 0) << "each building ends with its own task";
  ASSERT_EQ(quests->mainQuests[0]->status, Consts::QuestStatus::complete);
  quests->QuestClaimed();
  EXPECT_EQ(owned[0], 1980);
  EXPECT_EQ(quests->mainQuests[0]->targetCode, kBarracks);
  Pass(2);
  EXPECT_EQ(quests->mainQuests[0]->status, Consts::QuestStatus::complete);

  The<TutorialResearch>()->RunProcess(1);  // not part of this lesson
  The<TutorialResearch>()->RunProcess(kFarming);
  The<TutorialTask>()->TaskClaimedResearch();
  EXPECT_TRUE(The<TutorialResearch>()->researches.empty()) << "not before it is done";
  Pass(3.2);
  The<TutorialTask>()->TaskClaimedResearch();
  EXPECT_EQ(The<TutorialResearch>()->researches[0]->code, kFarming);
  EXPECT_EQ(Data()->kingdom->power, power + 70)
      << "as the academy promised, and as the kingdom keeps it";
  EXPECT_EQ(quests->mainQuests[1]->status, Consts::QuestStatus::complete);
  EXPECT_EQ(server->Asked(), "");
}

TEST_F(Lessons, ShowTheQuestInBannerAndWindow) {
  auto quests = The<TutorialQuest>();
  auto banner = Core::res()->Instant<NodeMainQuest>(FindNode("View"));
  Frames(2);
  quests->OnBuildUpdate(kBarracks);
  EXPECT_EQ(banner->data->code, 70100001) << "what was done too early waits for its turn";
  quests->OnBuildUpdate(kFarm);
  banner->OnGo();
  ASSERT_TRUE(banner->data);
  EXPECT_EQ(banner->data->code, 70100002);

  Core::ui()->Popup<PopupQuest>();
  Pass(0.5);
  auto page = Core::ui()->Get<PanelQuestMain>();
  EXPECT_EQ(page->lstSideQuests->GetData<QuestData>(0)->code, 70201001);
  page->nodeMainQuest->OnClickClaim();
  EXPECT_EQ(banner->data->code, 70100003);
  EXPECT_FALSE(Asked("quest"));

  SessionState<QuestState>()->mainQuest = A<QuestData>(R"({"group": 1, "status": 1, "code": 9})");
  Data()->kingdom->tutorials.clear();
  Pass(0.3);
  ASSERT_TRUE(banner->data) << "the lessons are over";
  EXPECT_EQ(banner->data->code, 9);
}

TEST_F(Lessons, AddAndUseItems) {
  auto bag = Core::ui()->Popup<PopupInventory>();
  Pass(0.5);
  EXPECT_TRUE(bag->lstItem->datas.empty());
  constexpr int kOthers = 4;
  bag->tab->lstTab->Select(kOthers - 1);
  ASSERT_EQ(bag->lstItem->datas.Count(), 2);
  The<TutorialInventory>()->ClickUseItem(10104030);
  EXPECT_EQ(bag->lstItem->datas.Count(), 2) << "only the oath can be used here";
  The<TutorialInventory>()->ClickUseItem(kOath);
  EXPECT_TRUE(bag->lstItem->datas.empty()) << "what the player owns himself";
  EXPECT_FALSE(Asked("item"));
}

TEST_F(Lessons, ShowNoButtonOnTheTitle) {
  Pass(1);
  EXPECT_TRUE(lesson->btnSkip->active());
  Scenes::Load("Title");
  app = Core::res()->Instant<UIApp>(nullptr);
  Frames(2);
  app->StartTutorial("first");
  EXPECT_FALSE(app->tutorial->Get<TutorialControl>()->btnSkip->active());
}

TEST_F(Lessons, SkipStepsByQuickTaps) {
  for (const char* next : {"second", ""}) {
    Pass(1);
    for (int i = 0; i < 2; i++) harness::Tap(*lesson->btnSkip);
    EXPECT_TRUE(app->IsTutorial()) << "the second tap would reach what lies below";
    Pass(1);
    EXPECT_EQ(app->IsTutorial() ? lesson->code : "", next);
  }
}

TEST_F(Lessons, ContinueAndReportOnce) {
  Pass(1);
  UIApp::Show("Title");
  EXPECT_FALSE(app->IsTutorial());
  EXPECT_FALSE(Asked("tutorial")) << "who leaves in the middle begins there again";
  app->StartTutorial("first");
  lesson->Finish();
  EXPECT_TRUE(Asked("/kingdom/tutorial/finish"));
  EXPECT_EQ(lesson->code, "second");
  EXPECT_TRUE(app->IsTutorial());
  // The first report was lost, so the server names the lesson again.
  Data()->kingdom->tutorials = {"first", "second"};
  app->StartTutorial("first");
  EXPECT_TRUE(Asked("/kingdom/tutorial/finish"));
  EXPECT_EQ(lesson->code, "second") << "and nobody plays it again";
  lesson->Finish();
  EXPECT_FALSE(app->IsTutorial());
  EXPECT_FALSE(Core::input()->blocked);
}

}  // namespace ostravel
