// The first lessons: quests and the bag go on without the server.
#include "app/ui_app.h"
#include "quest/node_main_quest.h"
#include "quest/node_quest.h"
#include "quest/panel_quest_main.h"
#include "quest/popup_quest.h"
#include "quest/quests.h"
#include "shop/popup_inventory.h"
#include "state/quest_state.h"
#include "tutorial/simulation.h"
#include "ui/tabs.h"

namespace ostravel {

struct FirstQuests : TutorialQuest {
  void QuestClaimed() override {
    OnClaimed(mainQuests[0]->code);
    mainQuests.RemoveAt(0);
    OnUpdate();
  }
};
FIELDS(FirstQuests, Root)

struct FirstBag : TutorialInventory {
  static constexpr int kThing = 10104130, kOthers = 4;
  List<Ref<ItemData>> GetItemList(int category) const override {
    auto thing = Make<ItemData>();
    thing->code = kThing;
    thing->amount = 50;
    return category == kOthers ? List<Ref<ItemData>>{thing} : List<Ref<ItemData>>();
  }
  void ClickUseItem() override {
    auto used = Make<ItemUpdate>();
    used->item = Make<ItemData>();
    used->item->code = kThing;
    used->delta = -50;
    DataManager::instance->ItemUpdate(used);
    OnItemUpdate();
  }
};
FIELDS(FirstBag, Root)

namespace {

struct Lessons : QuestStage {
  Ptr<Node> overlay = Node::Create("lessons");

  Lessons() {
    Rules(
        R"({"quest": [{"code": 1, "type": 115}, {"code": 2, "type": 115}, {"code": 3, "type": 115},
                        {"code": 9, "type": 115}],
      "item": [{"code": 10104130, "category": 4, "canuse": 1, "asset": "icon_10104024"}]})");
    DataManager::instance->kingdom->tutorials = {"first"};
    Node::Create("UIApp")->Add<UIApp>()->tutorial = overlay;
    Frames(2);
    overlay->SetActive(true);
  }
};

}  // namespace

TEST_F(Lessons, TellTheStoryInTheBannerAndInItsWindow) {
  auto* story = overlay->Add<FirstQuests>();
  for (int code : {1, 2, 3})
    story->mainQuests.Add(
        A<QuestData>(R"({"group": 1, "status": 2, "code": )" + std::to_string(code) + "}"));
  story->sideQuests = {A<QuestData>(R"({"group": 2, "status": 1, "code": 9})")};
  auto banner = Core::res()->Instant<NodeMainQuest>(FindNode("View"));
  Frames(2);
  server->Asked();
  for (int next : {2, 3}) {
    Tap(banner->btnGo);
    ASSERT_TRUE(banner->data);
    EXPECT_EQ(banner->data->code, next);
  }
  Core::ui()->Popup<PopupQuest>();
  Pass(0.5);
  auto page = Core::ui()->Get<PanelQuestMain>();
  EXPECT_EQ(page->nodeMainQuest->data->code, 3);
  EXPECT_EQ(page->lstSideQuests->GetData<QuestData>(0)->code, 9);
  Tap(page->nodeMainQuest->btnClaim);
  EXPECT_FALSE(page->boxMainQuest->active());
  EXPECT_FALSE(banner->data);
  EXPECT_FALSE(Asked("quest"));

  Mine<QuestState>()->mainQuest = A<QuestData>(R"({"group": 1, "status": 1, "code": 9})");
  DataManager::instance->kingdom->tutorials.clear();
  Pass(0.3);
  ASSERT_TRUE(banner->data) << "the lessons are over";
  EXPECT_EQ(banner->data->code, 9);
}

TEST_F(Lessons, FillTheBagAndUseIt) {
  overlay->Add<FirstBag>();
  auto bag = Core::ui()->Popup<PopupInventory>();
  Pass(0.5);
  EXPECT_TRUE(bag->lstItem->datas.empty());
  bag->tab->lstTab->Select(FirstBag::kOthers - 1);
  ASSERT_EQ(bag->lstItem->datas.Count(), 1);
  Tap(bag->btnUse);
  EXPECT_TRUE(bag->lstItem->datas.empty()) << "what the player owns himself";
  EXPECT_FALSE(Asked("item"));
}

}  // namespace ostravel
