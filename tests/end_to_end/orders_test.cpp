// Orders to troops whose replies are late, invalid or lost: they are carried out once, and the
// player sees the result.
#include "alliance/popup_alliance_building_info.h"
#include "end_to_end/on_map.h"
#include "field/field_control.h"
#include "field/field_menu.h"
#include "field/grid.h"
#include "march/node_ally_troop.h"
#include "march/popup_ally_battle_info.h"
#include "march/popup_field_march.h"
#include "net/api_alliance_work.h"
#include "net/api_march.h"
#include "state/alliance_records.h"
#include "state/alliance_state.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/march_codes.h"
#include "ui/list_view.h"
#include "ui/popup_message.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

using March = Consts::MarchType;
using Task = Consts::TaskCode;

struct Orders : OnMap {
  Orders() { isAlone = true; }
  static List<Ref<TaskData>>& Tasks() { return Data()->fieldTasks; }
  static bool Does(int task) { return Tasks().Count() == 1 && Tasks()[0]->code == task; }
  static int64_t Crystals() { return Data()->kingdom->crystal; }
  static List<Ref<TroopsData>> Army() {
    auto troops = Make<TroopsData>(50100101, 100);
    troops->select = 100;
    return {troops};
  }
  void Send(int type, const Ref<FieldObject>& target) {
    ASSERT_TRUE(target);
    APIService::MarchStart(Data()->kingdom->fieldObjectId, type, target->loc, Army(), std::nullopt);
    ASSERT_TRUE(play.Until([] { return !Tasks().empty(); }));
  }
  // Taps the button, and confirms.
  void Order(const std::string& button, const char* yes = "btnYes") {
    ASSERT_TRUE(play.Tap(button));
    ASSERT_TRUE(play.Tap(yes));
  }
  // Without a reply, the player can leave the window after a moment.
  void LeaveWhileItWaits(const std::string& window) {
    ASSERT_TRUE(play.Until([&] { return play.Sees("OverLoading"); }));
    ASSERT_TRUE(play.Until([&] { return !play.Sees("OverLoading"); }));
    ASSERT_TRUE(play.TapAtOnce(window + "/btnBack"));
    ASSERT_TRUE(play.Until([&] { return !play.Sees(window); }));
  }
  int Heard(const std::string& path) {
    return play.Tell("requests", Json::Object().Set("path", path)).Count();
  }
  void ExpectToast(const char* kind) {
    EXPECT_TRUE(play.Until([&] { return play.Sees(kind); }, 5)) << kind;
    EXPECT_TRUE(play.Until([&] { return !play.Sees(kind); })) << kind;
  }
};

TEST_F(Orders, SpeedUpAMarchOnce) {
  const std::string path = "/field/march/boost";
  State(R"({"crystal": 1000})");
  FieldControl::instance->SetGrid(Grid::center + Vec2{600, 0});  // a long way
  auto orc = [](auto& fo) { return fo.code > 20200100 && fo.code < 20200200; };
  ASSERT_TRUE(play.Until([&] { return bool(Nearest(orc)); }));
  Send(March::attack_monster, Nearest(orc));
  auto hurry = [&] { Order("btnSpeedUp", "btnYesCrystal"); };
  play.Answer(path, "held", true);
  hurry();
  hurry();
  ExpectToast("PopupToast");  // the march is already returning
  play.Tell("calm");
  EXPECT_TRUE(play.Until([] { return Crystals() == 900; }));
  EXPECT_EQ(Heard(path), 1);
  // An invalid request has no effect; one whose reply is lost has.
  play.Answer(path, "broken", true);
  hurry();
  ExpectToast("PopupError");
  EXPECT_EQ(Crystals(), 900);
  play.Answer(path, "unheard", true);
  hurry();
  ExpectToast("PopupError");
  EXPECT_EQ(Crystals(), 800);
  // A refusal without a text shows a general message.
  play.Answer(path, "refuse", Json::Parse(R"({"code": "no_such_word"})"));
  hurry();
  ExpectToast("PopupError");
  EXPECT_EQ(Crystals(), 800);
}

TEST_F(Orders, RecallGatherersOnce) {
  const std::string path = "/field/march/return";
  auto field = [](auto& fo) { return fo.code == 20100101 && !fo.IsOccupied(); };
  State(R"({"alliance": true})");  // otherwise an invitation would open
  for (const char* how : {"held", "unheard"}) {
    SCOPED_TRACE(how);
    Send(March::gather, Nearest(field));
    ASSERT_TRUE(play.Until([] { return Does(Task::gather); }));
    const int before = Heard(path);
    play.Answer(path, how, true);
    Order("btnReturn");
    if (std::string(how) == "held") Order("btnReturn");
    play.Tell("calm");
    ASSERT_TRUE(play.Until([] { return !Does(Task::gather); }));
    EXPECT_EQ(Heard(path), before + 1);
    ASSERT_TRUE(play.Until([] { return Tasks().empty(); }, 60));
  }
  // Recalling troops that are already returning isn't confirmed.
  Send(March::gather, Nearest(field));
  ASSERT_TRUE(play.Until([] { return Does(Task::gather); }));
  ASSERT_TRUE(play.Tap("btnReturn"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMessage"); }));
  APIService::MarchReturn(Tasks()[0]->param["moId"].Str());
  ASSERT_TRUE(play.Until([] { return !Does(Task::gather); }));
  play.For(0.3);
  EXPECT_FALSE(play.Sees("PopupMessage"));
}

TEST_F(Orders, SendScoutsOnce) {
  auto castle =
      Nearest([](auto& fo) { return fo.IsKingdom() && fo._id != Data()->kingdom->fieldObjectId; });
  ASSERT_TRUE(castle);
  const std::string path = "/field/march/start";
  const int button = FieldMenu::instance->buttonNames.IndexOf("Spy");
  play.Answer(path, "held", true);
  for (int i = 0; i < 2; i++) {
    TapObject(castle);
    Order("buttons[" + std::to_string(button) + "]");
  }
  // The scouts' request is still pending. Its reply must not close the window for the next march.
  Core::ui()->Open<PopupFieldMarch>()->Set(castle, false);
  ASSERT_TRUE(play.Until([] { return Find<PopupFieldMarch>()->march["result"].Bool(); }));
  play.Tell("calm");
  ASSERT_TRUE(play.Until([] { return !Tasks().empty(); }));
  play.For(1);
  EXPECT_TRUE(Find<PopupFieldMarch>());
  EXPECT_EQ(Heard(path), 1);
}

TEST_F(Orders, SendReinforcementsOnce) {
  State(R"({"alliance": true})");
  const std::string& own = Data()->kingdom->allianceId;
  ASSERT_TRUE(play.Until([&] { return !own.empty(); }));
  auto friendly = [&](auto& fo) {
    return fo.IsKingdom() && fo.occupied->allianceId == own &&
           fo._id != Data()->kingdom->fieldObjectId;
  };
  for (int step = 1; !Nearest(friendly) && step < 12; step++) {
    FieldControl::instance->SetGrid({984.f + 32 * float(step % 4), 984.f + 32 * float(step / 4)});
    play.For(1.5);
  }
  const auto target = Nearest(friendly);
  ASSERT_TRUE(target);
  auto open = [&] {
    Core::ui()->Open<PopupFieldMarch>()->Set(target, false);
    ASSERT_TRUE(play.Until([] { return Find<PopupFieldMarch>()->march["result"].Bool(); }));
  };
  play.Answer("/field/march/start", "held", true);
  open();
  ASSERT_TRUE(play.Tap("btnMarch"));
  LeaveWhileItWaits("PopupFieldMarch");
  open();
  ASSERT_TRUE(play.Tap("btnMarch"));
  play.Tell("calm");
  ASSERT_TRUE(play.Until([] { return !Find<PopupFieldMarch>(); }));
  play.For(1);
  EXPECT_EQ(Tasks().Count(), 1);
  EXPECT_EQ(Heard("/field/march/start"), 1);
}

TEST_F(Orders, JoinARallyOnce) {
  State(R"({"alliance": true})");
  ASSERT_TRUE(play.Until([] { return bool(Data()->kingdom->alliance); }));
  // Joined, but the reply is lost.
  APIService::AllianceBattleList();
  auto& battles = SessionState<AllianceState>()->allianceBattles;
  auto rally = [&] {
    for (auto& one : battles)
      if (one->isRally && !one->isJoined && one->leaderFO && one->numTroops < one->maxTroops)
        return one;
    return Ref<AllianceBattleData>();
  };
  ASSERT_TRUE(play.Until([&] { return bool(rally()); }));
  Core::ui()->Open<PopupFieldMarch>()->SetRallyJoin(rally()->leaderFO, rally());
  ASSERT_TRUE(play.Until([] { return Find<PopupFieldMarch>()->march["result"].Bool(); }));
  play.Answer("/field/rally/join", "unheard", true);
  ASSERT_TRUE(play.Tap("btnMarch"));
  EXPECT_TRUE(play.Until([] { return !Find<PopupFieldMarch>(); }));
  EXPECT_EQ(Tasks().Count(), 1);
}

// The leader's window shows the result.
TEST_F(Orders, CancelARallyOnce) {
  State(R"({"alliance": true, "troops": {"50100101": 300}})");
  ASSERT_TRUE(play.Until([] { return bool(Data()->kingdom->alliance); }));
  auto boss = Nearest([](auto& fo) { return fo.IsRareMonster() && !fo.IsMagdar(); });
  ASSERT_TRUE(boss);
  for (const char* how : {"unheard", "held"}) {
    SCOPED_TRACE(how);
    APIService::RallyStart("", March::attack_monster, boss->loc, Army(), 30, "", std::nullopt);
    auto mine = [] {
      for (auto& task : Tasks())
        if (task->param["moId"] && task->param["moId"].Str() == task->param["rallyMoId"].Str())
          return task->param["moId"].Str();
      return std::string();
    };
    ASSERT_TRUE(play.Until([&] { return !mine().empty(); }));
    auto cancel = [&] {
      Core::ui()->Open<PopupAllyBattleInfo>()->SetInfo(mine());
      ASSERT_TRUE(play.Until([] { return bool(Find<PopupAllyBattleInfo>()->data); }));
      Order("btnCancel");
    };
    const int before = Heard("/field/rally/cancel");
    play.Answer("/field/rally/cancel", how, true);
    cancel();
    if (std::string(how) == "held") {
      LeaveWhileItWaits("PopupAllyBattleInfo");
      cancel();
    }
    play.Tell("calm");
    EXPECT_TRUE(play.Until([] { return !Find<PopupAllyBattleInfo>(); }));
    EXPECT_TRUE(play.Until([&] { return mine().empty(); }));
    EXPECT_EQ(Heard("/field/rally/cancel"), before + 1);
  }
}

TEST_F(Orders, WithdrawAGarrisonOnce) {
  auto site = Near(20600101);
  ASSERT_TRUE(site);
  State(("{\"alliance\": \"" + site->occupied->allianceId + "\"}").c_str());
  ASSERT_TRUE(play.Until([] { return bool(Data()->kingdom->alliance); }));
  auto stand = [] { return Does(Task::support) || Does(Task::build_alliance_building); };
  Send(March::support, site);
  ASSERT_TRUE(play.Until(stand));
  auto info = Core::ui()->Open<PopupAllianceBuildingInfo>();
  info->SetInfo(site);
  ASSERT_TRUE(play.Until([&] { return bool(info->data); }));
  info->popupBase->SetSelectTabIdx(1);
  play.Answer("/alliance/shrine/support/return", "unheard", true);
  Order("PopupAllianceBuildingInfo/btnWithdraw");
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupAllianceBuildingInfo/btnWithdraw"); }));
  EXPECT_FALSE(stand());
}

}  // namespace
}  // namespace ostravel
