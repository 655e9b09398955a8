// Visits to other worlds, and the castle's world before and during a war.
#include "alliance/popup_alliance.h"
#include "alliance/popup_build_alliance_building.h"
#include "contest/popup_cvc_world_map.h"
#include "end_to_end/on_map.h"
#include "field/field_control.h"
#include "field/grid.h"
#include "field/panel_find.h"
#include "field/popup_move_kingdom.h"
#include "field/ui_field.h"
#include "field/world_change.h"
#include "march/popup_ally_battle_info.h"
#include "march/popup_field_march.h"
#include "net/api_alliance_work.h"
#include "net/api_items.h"
#include "net/api_war.h"
#include "profile/popup_skill_info.h"
#include "quest/quest_jump.h"
#include "services/common.h"
#include "services/core.h"
#include "shop/popup_inventory.h"
#include "state/ability_codes.h"
#include "state/alliance_records.h"
#include "state/alliance_state.h"
#include "state/contest_records.h"
#include "state/contest_state.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/march_codes.h"
#include "state/profile_records.h"
#include "state/quest_codes.h"
#include "state/shop_records.h"
#include "state/worlds.h"
#include "ui/tabs.h"
#include "ui/ui_app.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

using Item = Consts::ItemCode;

struct Elsewhere : OnMap {
  bool Arrives(int world) {
    const bool there = play.Until([&] {
      return Worlds::IdInView() == world && !UIApp::instance->clouding && Grid::foIdMap.size() > 10;
    });
    play.For(3);  // the clouds open
    return there;
  }
  bool Visit(int world) {
    WorldChange::VisitWorld(world, Handler::Detached([] {}));
    return Arrives(world);
  }
  int StartWar() {
    play.Tell("war", Json::Parse(R"({"phase": "begun", "fast": 1})"));
    SessionState<ContestState>()->cvcDashboard = nullptr;
    APIService::CVCDashboard();
    play.Until([] { return bool(SessionState<ContestState>()->cvcDashboard); });
    return SessionState<ContestState>()->cvcDashboard->cvc->cvcWorldId;
  }
  int GoToWar() {
    const int war = StartWar();
    APIService::EnterCvC();
    EXPECT_TRUE(Arrives(war));
    return war;
  }
  void UseFromBag(int code) {
    auto bag = Core::ui()->Open<PopupInventory>();
    play.For(1);
    bag->tab->lstTab->Select(3);
    play.For(0.4);
    for (int i = 0; i < bag->lstItem->datas.Count(); i++)
      if (bag->lstItem->GetData<ItemData>(i)->code == code) bag->lstItem->Select(i);
    EXPECT_TRUE(play.Tap("PopupInventory/btnUse"));
  }
  void BuildForTheAlliance() {
    auto window = Core::ui()->Open<PopupAlliance>();
    ASSERT_TRUE(play.Until([&] { return !window->MENU_LIST.empty(); }));
    play.For(0.5);
    window->lstSide->Select(window->MENU_LIST[0].IndexOf("ALLIANCE_BUILDING"));
    ASSERT_TRUE(play.Tap("NodeAllianceBuilding/btnBuild"));
  }
  static void HuntForAQuest() {
    auto quest = Make<QuestData>();
    quest->questType = Consts::QuestType::monster;
    QuestJump::To(quest);
  }
  void TeleportBySkill() {
    auto skill = Make<SkillData>();
    skill->code = Consts::A_SkillCode::teleport;
    skill->level = 2;
    Core::ui()->Popup<PopupSkillInfo>()->SetInfo(skill, nullptr);
    EXPECT_TRUE(play.Tap("PopupSkillInfo/btnUse"));
  }
  // Whether the castle may move. Level 0 means by an item, others by the level of the skill.
  static bool MayMove(int level) {
    auto move = Core::ui()->Get<PopupMoveKingdom>();
    return move && move->teleportLevel == level;
  }
  static bool SeesMonster() {
    return Grid::GetMap(int(Grid::center.x), int(Grid::center.y))->IsMonster();
  }
};

// Requests about the player's own castle or lands open his own world first.
TEST_F(Elsewhere, ReturnsHomeForRequestsAboutTheOwnCastle) {
  play.Tell("quiet");  // others would hunt the monster first
  State(R"({"items": {"10104002": 1, "10104091": 1}})");
  play.Tell("alliance", Json::Parse(R"({"rank": 99, "full": false})"));
  ASSERT_TRUE(play.Until([] { return bool(Data()->kingdom->alliance); }));
  const int home = Data()->kingdom->worldId, other = home == 2 ? 3 : 2;
  const struct {
    const char* name;
    std::function<void()> act;
    std::function<bool()> begins;
  } deeds[] = {
      {"hunt", HuntForAQuest, SeesMonster},
      {"build", [&] { BuildForTheAlliance(); },
       [] { return bool(Core::ui()->Get<PopupBuildAllianceBuilding>()); }},
      {"stone", [&] { UseFromBag(Item::target_teleport); }, [] { return MayMove(0); }},
      {"skill", [&] { TeleportBySkill(); }, [] { return MayMove(2); }},
  };
  for (const auto& deed : deeds) {
    SCOPED_TRACE(deed.name);
    ASSERT_TRUE(Visit(other));
    deed.act();
    ASSERT_TRUE(Arrives(home));
    EXPECT_TRUE(play.Until(deed.begins));
    const Vec2 way = Grid::center - Data()->kingdom->GetLoc();
    EXPECT_LT(way.Length(), 30);
    play.For(1);
    play.Picture(std::string("Tour_") + deed.name);
    for (auto& over : FindAllActive<Over>()) over->Hide();
    play.For(0.5);
  }
}

// An attack would end the castle's protection at home.
TEST_F(Elsewhere, ConfirmsJoiningAnAttackDuringAVisit) {
  State(R"({"troops": {"50100103": 500}, "alliance": true, "items": {"10102026": 1}})");
  APIService::ItemUse(10102026, 1);
  ASSERT_TRUE(play.Until([] { return Data()->IsShield(); }));
  ASSERT_TRUE(Visit(StartWar()));
  Ref<AllianceBattleData> rally;
  ASSERT_TRUE(play.Until([&] {
    APIService::AllianceBattleList();
    play.For(1);
    for (auto& battle : SessionState<AllianceState>()->allianceBattles)
      if (battle->isRally && battle->marchType == Consts::MarchType::battle &&
          Data()->GetRemainSec(battle->endTime) > 25)  // the rally gathers for half a minute
        rally = battle;
    return bool(rally);
  }));
  Core::ui()->Open<PopupAllyBattleInfo>()->SetInfo(rally->_id);
  ASSERT_TRUE(play.Until([] { return bool(Find<PopupAllyBattleInfo>()->data); }));
  ASSERT_TRUE(play.Tap("btnJoin"));
  ASSERT_TRUE(play.Until([] {
    auto* march = Find<PopupFieldMarch>();
    return march && !march->datas.empty();
  }));
  EXPECT_FALSE(Data()->isVisitWorld);
  play.For(1);
  ASSERT_TRUE(play.Tap("btnMarch"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMessage/btnYes"); }));
  play.For(0.5);
  play.Picture("War_rally_question");
  EXPECT_TRUE(Data()->fieldTasks.empty());
}

TEST_F(Elsewhere, ExplainsWhatIsImpossibleDuringAWar) {
  State(R"({"items": {"10104002": 1, "10104091": 1, "10104129": 1}})");
  play.Tell("alliance", Json::Parse(R"({"rank": 99, "full": false})"));
  ASSERT_TRUE(play.Until([] { return bool(Data()->kingdom->alliance); }));
  const int war = GoToWar();
  HuntForAQuest();
  EXPECT_TRUE(play.Until(SeesMonster)) << "it has monsters of its own";
  const struct {
    std::function<void()> act;
    int windows;
    // for a quest of the story
  } deeds[] = {{[] { Find<PanelFind>()->StartSearch(20200101, 1); }, 0},
               {[&] { BuildForTheAlliance(); }, 1},
               {[&] { UseFromBag(Item::alliance_teleport); }, 1},
               {[&] { UseFromBag(Item::continent_teleport); }, 1}};
  for (const auto& deed : deeds) {
    deed.act();
    EXPECT_TRUE(play.Until([&] { return play.Sees("PopupError"); }));
    EXPECT_EQ(play.TextOf("PopupError/txtMessage"), Common::GetI2Text("error_at_war"));
    play.Picture("War_waits");
    EXPECT_EQ(FindAllActive<Popup>().Count(), deed.windows)
        << "his window stays, and no other opens";
    Core::ui()->ClearPopups();
    play.For(4);
  }
  UseFromBag(Item::target_teleport);
  EXPECT_TRUE(play.Until([] { return bool(Core::ui()->Get<PopupMoveKingdom>()); }));
  EXPECT_EQ(Worlds::IdInView(), war);
}

TEST_F(Elsewhere, RemovesEverythingOfAFinishedWar) {
  const auto close = [&] { play.Tell("war", Json::Parse(R"({"phase": "closed", "fast": 1})")); };
  const int home = Data()->kingdom->worldId, war = GoToWar();
  Core::ui()->Open<PopupCVCWorldMap>();
  play.For(1);
  close();
  ASSERT_TRUE(Arrives(home));
  EXPECT_FALSE(Find<PopupCVCWorldMap>());
  // Letters and bookmarks of the closed war lead nowhere. This war was ended early, so the state
  // has to be refetched.
  APIService::CVCOpen();
  ASSERT_TRUE(play.Until([] {
    return Data()->GetRemainSec(SessionState<ContestState>()->cvcEventOpen->startDate) > 0;
  }));
  const Vec2 before = Grid::center;
  EXPECT_FALSE(WorldChange::Show({war, 1010, 1050}));
  play.For(1);
  EXPECT_EQ(Grid::center, before);

  // Ends the war while the player visits his own world.
  GoToWar();
  ASSERT_TRUE(Visit(home));
  close();
  EXPECT_TRUE(play.Until([&] { return !Data()->isVisitWorld && Castle(); }));
  EXPECT_EQ(Find<UIField>()->txtServer->text(), "");
}

}  // namespace
}  // namespace ostravel
