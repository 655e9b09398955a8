// Windows whose first reply is lost: they show that they are loading, and fill in the end.
#include "end_to_end/in_city.h"
#include "engine/draw/screen.h"
#include "engine/ui/pointer.h"
#include "field/popup_server_list.h"
#include "kingdom/obj_building.h"
#include "quest/popup_bonus_reward.h"
#include "quest/popup_event_personal_ranking.h"
#include "quest/popup_gathering_event.h"
#include "quest/popup_quest.h"
#include "quest/popup_treasure_hunt.h"
#include "services/core.h"
#include "shop/popup_buy_blue_crystal.h"
#include "shop/popup_package.h"
#include "shop/popup_vip.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/quest_codes.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

struct LostAnswers : InCity {
  struct Window {
    const char* path;
    std::function<void()> open;
  };
  template <class T>
  static std::function<void()> Popup() {
    return [] { Core::ui()->Popup<T>(); };
  }
  static std::function<void()> InThePost(const char* name) {
    return [name] { CityWindow::Open(name, 9); };
  }
  static std::function<void()> QuestTab(int tab) {
    return [tab] { Core::ui()->Popup<PopupQuest>()->selectedTabIndex = tab; };
  }
  // Whether the list has rows that can be tapped.
  static bool HasRows() {
    for (auto& list : FindAllActive<ListView>())
      for (auto& row : list->items) {
        float alpha = 1;
        for (Node* at = row->node(); at; at = at->parent())
          if (auto* group = at->Get<Group>()) alpha *= group->alpha();
        if (alpha > 0 && row->node()->ActiveInTree() && row->node()->HereOrAbove<ostravel::Popup>())
          return true;
      }
    return false;
  }
  bool Waits() { return play.Sees("Loading"); }
};

}  // namespace

TEST_F(LostAnswers, AreRetried) {
  State(R"({"buildings": {"1": 5}, "items": {"10104132": 9}})");
  const Window windows[] = {{"/kingdom/shop/items/list", InThePost("PopupShop")},
                            {"/kingdom/caravan/list", InThePost("PopupCaravan")},
                            {"/kingdom/vipshop/list", InThePost("PopupVIPShop")},
                            {"/kingdom/vip/info", Popup<PopupVip>()},
                            {"/pkg/type/list", Popup<PopupPackage>()},
                            {"/pkg/list", Popup<PopupBuyBlueCrystal>()},
                            {"/quest/list/daily", QuestTab(1)},
                            {"/event/list", QuestTab(2)},
                            {"/event/info", QuestTab(2)},
                            {"/event/list/closed", QuestTab(4)},
                            {"/event/gathering/dashboard",
                             [] {
                               Core::ui()->Popup<PopupGatheringEvent>()->SetGatherEventCode(
                                   Consts::EventMastCode::christmas_piece);
                             }},
                            {"/event/gathering/bonusRewards", Popup<PopupBonusReward>()},
                            {"/event/treasureHunt/dashboard", Popup<PopupTreasureHunt>()},
                            {"/kingdom/world/list", Popup<PopupServerList>()}};
  for (const Window& window : windows) {
    SCOPED_TRACE(window.path);
    play.Answer(window.path, "lost", true);
    window.open();
    play.For(1.2);
    EXPECT_TRUE(Waits()) << "nothing to see, and no sign that there will be";
    EXPECT_TRUE(play.Until([&] { return !Waits() && HasRows(); }));
    std::string picture = std::string("lost") + window.path;
    std::replace(picture.begin(), picture.end(), '/', '_');
    play.Picture(picture);
    Core::ui()->ClearPopups();
    play.For(0.7);
    // After a refusal, no window keeps waiting.
    play.Answer(window.path, "refuse", Json::Object().Set("code", "no_such_words"));
    window.open();
    play.For(1.2);
    EXPECT_FALSE(Waits());
    play.Picture(picture + "_refused");
    // A tap anywhere closes the message "Please try again". Some windows have closed.
    const Vec2 middle = Screen::Size() / 2;
    pointer::QueuePress(0, middle);
    play.For(0.1);
    pointer::QueueRelease(0, middle);
    if (Find<ostravel::Popup>()) {
      EXPECT_TRUE(play.Until([&] { return !Waits() && HasRows(); }));
    }
    Core::ui()->ClearPopups();
    play.For(0.7);
  }
}

// The mutation was carried out, but its reply was lost: the window shows the new state without
// another tap.
TEST_F(LostAnswers, ShowMutationsThatWereCarriedOut) {
  State(R"({"resources": [9000000, 9000000, 9000000, 9000000], "crystal": 9000,
            "buildings": {"1": 20, "2": 16, "5": 16, "6": 16, "8": 16, "103": [40100201, 16]},
            "researches": {"30101001": 3}, "wall": {"durability": 300},
            "wounded": [[{"code": 50100101, "amount": 12000}]]})");
  auto data = Data();
  // After construction has started on a free plot, the window closes.
  ASSERT_TRUE(play.Tap("objBuilding_104/imgBuilding"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupGround"); }));
  play.Answer("/kingdom/building/build", "unheard", true);
  const auto asked = [&] {
    return play.Tell("requests", Json::Object().Set("path", "/kingdom/enter")).Count();
  };
  const int before = asked();
  ASSERT_TRUE(play.Tap("PopupGround/btnBuild"));
  EXPECT_TRUE(play.Until([&] { return At(104) && !play.Sees("PopupGround"); }));
  play.For(1);
  // Each push that comes before the reply makes it stale, so that it is refetched. On a busy
  // machine that happens several times.
  const int times = asked() - before;
  EXPECT_GE(times, 1) << "the current state wasn't fetched";
  play.For(2);
  EXPECT_LE(asked() - before, std::max(times, 2)) << "it is fetched again and again";

  const struct {
    const char* path;
    int position;
    const char *entry, *window, *button;
    std::function<bool()> seen;
  } orders[] = {
      {"/kingdom/building/upgrade", 2, "Upgrade", "PopupBuildingLevelUp", "btnBuild",
       [&] { return At(2)->state == 2 && play.Sees("PopupBuildingLevelUp/panelTask"); }},
      {"/kingdom/barrack/train", 103, "Train", "PopupTrainTroops", "btnTrain",
       [&] { return data->GetTrainTask() && play.Sees("PopupTrainTroops/panelTaskInfo"); }},
      {"/kingdom/wall/repair", 8, "Defense", "PopupWall", "btnRepair",
       [&] { return data->wall->durability > 300 && play.Sees("PopupWall/txtRepairTime"); }},
      // This many healed troops raise the lord's level, so this case is the last one.
      {"/kingdom/heal/instant", 6, "Healing", "PopupHospital", "btnInstantHealing",
       [&] { return !play.Sees("PopupHospital/btnInstantHealing"); }}};
  for (const auto& order : orders) {
    SCOPED_TRACE(order.path);
    Open(order.position, order.entry, order.window);
    play.Answer(order.path, "unheard", true);
    ASSERT_TRUE(play.Tap(std::string(order.window) + "/" + order.button));
    EXPECT_TRUE(play.Until(order.seen));
    Core::ui()->ClearPopups();
    play.For(0.7);
  }
}

// The help wasn't carried out, so the button appears again.
TEST_F(LostAnswers, KeepShowingWhoStillNeedsHelp) {
  State(R"({"alliance": true})");
  ASSERT_TRUE(play.Until([&] { return play.Sees("btnHelp"); }));
  play.Answer("/alliance/help/all", "lost", true);
  ASSERT_TRUE(play.Tap("btnHelp"));
  const Json asked = Json::Object().Set("path", "/alliance/help/all");
  EXPECT_TRUE(play.Until([&] { return play.Tell("requests", asked).Count() == 1; }));
  EXPECT_TRUE(play.Until([&] { return play.Sees("btnHelp"); }));
}

}  // namespace ostravel
