// Sending troops, and their return.
#include <random>

#include "end_to_end/on_map.h"
#include "end_to_end/tour.h"
#include "engine/data/mapper.h"
#include "engine/draw/screen.h"
#include "engine/ui/pointer.h"
#include "engine/ui/widgets.h"
#include "field/field_control.h"
#include "field/grid.h"
#include "field/label_tile.h"
#include "field/node_field_task.h"
#include "field/panel_field_task.h"
#include "march/node_ally_battle.h"
#include "march/node_march_troop.h"
#include "march/popup_ally_battle_info.h"
#include "march/popup_field_march.h"
#include "march/popup_profile_troops.h"
#include "march/popup_rally.h"
#include "march/popup_troops_info.h"
#include "march/popup_warning.h"
#include "net/api_alliance_work.h"
#include "net/api_march.h"
#include "net/event_manager.h"
#include "services/common.h"
#include "services/time_manager.h"
#include "state/ability_codes.h"
#include "state/alliance_records.h"
#include "state/alliance_state.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_codes.h"
#include "state/march_codes.h"
#include "state/march_object.h"
#include "state/profile_records.h"
#include "ui/list_view.h"
#include "ui/number_field.h"
#include "ui/popup_message.h"
#include "ui/popup_toast.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

struct Marching : OnMap {
  Marching() { isAlone = true; }
  void OpenMarch(const Ref<FieldObject>& target, const std::string& picture, bool rally = false) {
    ASSERT_TRUE(target);
    Core::ui()->Open<PopupFieldMarch>()->Set(target, rally);
    ASSERT_TRUE(play.Until([] { return Find<PopupFieldMarch>()->march["result"].Bool(); }));
    play.For(1);
    play.Picture(picture);
  }
  // Sends the troops, and waits until they are marching.
  void Send() {
    ASSERT_TRUE(play.Tap("btnMarch"));
    ASSERT_TRUE(play.Until([] { return !Find<PopupFieldMarch>(); }));
    ASSERT_TRUE(play.Until([] { return !Tasks().empty(); }));
  }
  void ComeHome() {
    ASSERT_TRUE(play.Until([] { return Tasks().empty(); }, 60));
  }
  // Opens the menu of a march and its troops.
  void ShowTroops(const std::string& march, const std::string& picture) {
    auto mo = Make<MarchObject>();
    mo->_id = march;
    Core::ui()->Open<PopupTroopsInfo>()->Set(mo);
    ASSERT_TRUE(play.Until([] { return bool(Find<PopupTroopsInfo>()->kingdom); }));
    play.For(0.5);
    play.Picture(picture);
    Find<PopupTroopsInfo>()->Hide();
    play.For(0.2);
  }
  static List<Ref<TaskData>>& Tasks() { return Data()->fieldTasks; }
  static int64_t Wounded() {
    int64_t sum = 0;
    if (auto task = Data()->kingdom->GetHealTask())
      for (auto& group : task->wounded)
        for (auto& troop : group) sum += troop->amount;
    return sum;
  }
};

TEST_F(Marching, BringsLootAndWoundedFromAHunt) {
  auto data = Data();
  auto orc = Nearest([](auto& fo) {
    return fo.code > 20200100 && fo.code < 20200200 && fo.param["value"].Int() < 1050 &&
           !fo.IsOccupied();
  });
  if (!orc) {
    State(R"({"troops": {"50100101": 400}})");
    orc =
        Nearest([](auto& fo) { return fo.code > 20200100 && fo.code < 20200200 && fo.level < 4; });
  }
  ASSERT_TRUE(orc);
  const int troops = data->GetTroopAmount(50100101);
  TapObject(orc);
  ASSERT_TRUE(play.Until([] { return Find<PopupFieldMarch>(); }));
  ASSERT_TRUE(play.Until([] { return !Find<PopupFieldMarch>()->datas.empty(); }));
  play.For(1);
  play.Picture("March_hunt");
  EXPECT_EQ(Find<PopupFieldMarch>()->GetTroopsSelect(), std::min(troops, 500));
  Send();
  bool fell = false;
  play.Until([&] {
    return fell |= play.Sees("death"), PanelFieldTask::instance->lstTasks->GetCount() > 0;
  });
  play.Picture("March_task");
  EXPECT_EQ(PanelFieldTask::instance->lstTasks->Get<NodeFieldTask>(0)->txtQueue->text(), "1/2");
  const size_t items = data->items.size();
  auto march = Make<MarchObject>();
  march->_id = Tasks()[0]->param["moId"].Str();
  Core::ui()->Open<PopupTroopsInfo>()->Set(march);
  EXPECT_TRUE(fell || play.Until([&] { return play.Sees("death"); })) << "the beaten one falls";
  play.For(0.3);
  play.Picture("March_victory");
  EXPECT_TRUE(play.Until([&] {
    auto left = Find<PopupTroopsInfo>()->lstTroopsData;
    return !left.empty() && left[0]->amount < std::min(troops, 500);
  })) << "without the wounded";
  Find<PopupTroopsInfo>()->Hide();
  ComeHome();
  EXPECT_LT(data->GetTroopAmount(50100101), troops);
  EXPECT_GT(Wounded(), 0);
  EXPECT_GE(data->items.size(), items);
  play.For(1);
  play.Picture("March_home");
}

// Opens the window when the player has no troops, and then when he has troops of many kinds.
TEST_F(Marching, ShowsNoTroopsAndAllTroops) {
  auto orc = Nearest([](auto& fo) { return fo.code > 20200100 && fo.code < 20200200; });
  State(R"({"troops": {"50100101": 0}})");
  OpenMarch(orc, "March_empty");
  EXPECT_EQ(Find<PopupFieldMarch>()->GetTroopsTotal(), 0);
  ASSERT_TRUE(play.Tap("btnMarch"));
  play.For(0.5);
  play.Picture("March_nobody");
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  Find<PopupFieldMarch>()->Close();
  play.For(1);
  State(R"({"buildings": {"1": 20}, "troops": {"50100101": 9500, "50100102": 7200, "50100103": 4800,
    "50100201": 3600, "50100202": 2400, "50100203": 9200, "50100301": 7500, "50100302": 1900,
    "50100304": 12500, "50100105": 880, "50100206": 450}})");
  play.For(1);
  OpenMarch(orc, "March_full");
  EXPECT_EQ(Find<PopupFieldMarch>()->GetTroopsSelect(), Find<PopupFieldMarch>()->maxMarchSize);
}

TEST_F(Marching, WaitsForTheListOfTroops) {
  play.Answer("/field/march/info", "held", true, 9);
  auto orc = Nearest([](auto& fo) { return fo.code > 20200100 && fo.code < 20200200; });
  Core::ui()->Open<PopupFieldMarch>()->Set(orc, false);
  play.For(1);
  play.Picture("March_waits");
  ASSERT_TRUE(play.TapAtOnce("btnMarch"));
  EXPECT_FALSE(play.Sees("PopupMessage"));
  play.Tell("calm");
  ASSERT_TRUE(play.Until([] { return Find<PopupFieldMarch>()->GetTroopsSelect() > 0; }));
  Send();
}

// The castle is attacked while the player chooses troops.
TEST_F(Marching, UpdatesTroopsAfterAnAttack) {
  auto total = [](auto& troops) { return troops.empty() ? 0 : troops[0]->amount; };
  auto falls = [&](auto count) {
    State(R"({"troops": {"50100101": 300}})");
    EXPECT_TRUE(play.Until([&] { return count() == 300; }));
    State(R"({"troops": {"50100101": 120}})");
    EXPECT_TRUE(play.Until([&] { return count() == 120; }));
    Core::ui()->ClearPopups();
    play.For(0.7);
  };
  OpenMarch(Nearest([](auto& fo) { return fo.code > 20200100 && fo.code < 20200200; }),
            "March_left");
  falls([&] { return total(Find<PopupFieldMarch>()->datas); });
  Core::ui()->Open<PopupProfileTroops>();
  ASSERT_TRUE(play.Until([] { return bool(Find<PopupProfileTroops>()->troops); }));
  falls([&] { return total(Find<PopupProfileTroops>()->troops->kingdom); });
}

// The reply about the first target comes when the window shows the second.
TEST_F(Marching, IgnoresRepliesAboutAnotherTarget) {
  const auto orc = Nearest([](auto&fo) { return fo.code > 20200100 && fo.code < 20200200; }),
             field = Nearest([](auto&fo) { return fo.code == 20100101 && !fo.IsOccupied(); });
  play.Answer("/field/march/info", "late", 1500);
  Core::ui()->Open<PopupFieldMarch>()->Set(orc, false);
  play.For(0.2);
  Find<PopupFieldMarch>()->Close();
  play.For(0.5);
  Core::ui()->Open<PopupFieldMarch>()->Set(field, false);
  ASSERT_TRUE(play.Until([] { return Find<PopupFieldMarch>()->march["result"].Bool(); }));
  play.For(2);
  EXPECT_EQ(Find<PopupFieldMarch>()->obj, field);
  EXPECT_EQ(Find<PopupFieldMarch>()->marchType, Consts::MarchType::gather);
}

TEST_F(Marching, GathersResources) {
  State(R"({"troops": {"50100101": 300, "50100302": 200}})");
  auto field = Nearest([](auto& fo) { return fo.code == 20100101 && !fo.IsOccupied(); });
  ASSERT_TRUE(field);
  const int64_t food = Data()->GetResource(10100001);
  OpenMarch(field, "March_gather");
  Send();
  ASSERT_TRUE(play.Until([] { return Tasks()[0]->code == Consts::TaskCode::gather; }));
  play.For(1);
  play.Picture("March_gathering");
  ASSERT_TRUE(play.Tap("btnReturn"));
  ASSERT_TRUE(play.Tap("btnYes"));
  ComeHome();
  EXPECT_GT(Data()->GetResource(10100001), food);
}

// One tap sends troops to the alliance's field, and another one recalls them.
TEST_F(Marching, LeavesAnAlliancesField) {
  State(R"({"troops": {"50100101": 300}})");
  Ref<FieldObject> field;
  for (int step = 0; !field && step < 16; step++) {
    FieldControl::instance->SetGrid({984.f + 32 * float(step % 4), 984.f + 32 * float(step / 4)});
    play.For(1.5);
    field = Nearest([](auto& fo) { return fo.IsAllianceResource() && !fo.IsOccupied(); });
  }
  ASSERT_TRUE(field);
  play.Tell("state", Json::Object().Set("alliance", field->occupied->allianceId));
  ASSERT_TRUE(play.Until([] { return bool(Data()->kingdom->alliance); }));
  TapObject(field);
  ASSERT_TRUE(play.Until([] {
    auto* march = Find<PopupFieldMarch>();
    return march && march->GetTroopsSelect() > 0;
  }));
  Send();
  ASSERT_TRUE(play.Until([] { return Tasks()[0]->code == Consts::TaskCode::gather; }, 60));
  play.For(1);
  TapObject(field);
  EXPECT_FALSE(Find<PopupFieldMarch>());
  play.For(1);
  play.Picture("March_alliance_field");
  ASSERT_TRUE(play.Tap("menu/buttons[14]"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  ComeHome();
}

// Dragons have action points of their own.
TEST_F(Marching, SendsDragonsToDovSprings) {
  OpenMarch(Near(Consts::FoCode::mine_dsa), "March_spring");
  EXPECT_EQ(play.TextOf("PopupFieldMarch/txtDragoAp"), "100");
  Send();
  auto kingdom = Data()->kingdom;
  EXPECT_TRUE(play.Until([&] { return kingdom->dragoActionPoint->value == 95; }));
  EXPECT_EQ(kingdom->actionPoint->value, 150);
}

TEST_F(Marching, ConfirmsAnAttack) {
  State(R"({"troops": {"50100103": 500}})");
  auto castle = Nearest([](auto& fo) {
    return fo.IsKingdom() && fo.occupied && !fo.occupied->shield &&
           fo._id != Data()->kingdom->fieldObjectId;
  });
  OpenMarch(castle, "March_attack");
  ASSERT_TRUE(play.Tap("btnMarch"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnNo"));
  play.For(0.5);
  EXPECT_TRUE(Tasks().empty());
  ASSERT_TRUE(play.Tap("btnMarch"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  ASSERT_TRUE(play.Until([] { return !Tasks().empty(); }));
  ASSERT_TRUE(play.Tap("btnDebuff"));
  play.For(0.5);
  play.Picture("March_unrest");
  EXPECT_TRUE(Data()->HaveBuff(Consts::AbilityCode::ban_shield));
  ComeHome();
  EXPECT_GT(Wounded(), 0);
}

// A player without an alliance can't hold a shrine, and is told so once.
TEST_F(Marching, ClosesTheWindowAfterARefusal) {
  const auto shrine = Shrine(101);
  const struct {
    const char *code, *text;
  } refusals[] = {{"", "error_not_in_alliance"}, {"server_error", "error_unknown"}};
  for (auto& [code, text] : refusals) {
    if (*code) play.Answer("/field/march/info", "refuse", Json::Object().Set("code", code));
    Core::ui()->Open<PopupFieldMarch>()->Set(shrine, false);
    ASSERT_TRUE(play.Until([] { return !FindAllActive<PopupError>().empty(); }, 5)) << text;
    EXPECT_EQ(FindAllActive<PopupError>().Count(), 1) << text;
    EXPECT_EQ(play.TextOf("PopupError"), Common::GetI2Text(text));
    EXPECT_TRUE(play.Until([] { return !Find<PopupFieldMarch>() && !Find<PopupError>(); })) << text;
  }
}

TEST_F(Marching, ReinforcesAMember) {
  State(R"({"troops": {"50100101": 90, "50100203": 80}, "alliance": true})");
  const std::string& own = Data()->kingdom->allianceId;
  ASSERT_TRUE(play.Until([&] { return !own.empty(); }));
  Ref<FieldObject> friendly;
  // Members live some distance away.
  for (int step = 1; !friendly && step < 12; step++) {
    friendly = Nearest([&](auto& fo) {
      return fo.IsKingdom() && fo.occupied->allianceId == own &&
             fo._id != Data()->kingdom->fieldObjectId;
    });
    if (friendly) break;
    FieldControl::instance->SetGrid({984.f + 32 * float(step % 4), 984.f + 32 * float(step / 4)});
    play.For(1.5);
  }
  OpenMarch(friendly, "March_support");
  Send();
  ASSERT_TRUE(play.Until([] { return Tasks()[0]->code == Consts::TaskCode::support; }));
  play.For(0.5);
  play.Picture("March_supporting");
  ShowTroops(Tasks()[0]->param["moId"].Str(), "March_troops");
  Core::ui()->Open<PopupProfileTroops>();
  ASSERT_TRUE(play.Until([] { return bool(Find<PopupProfileTroops>()->troops); }));
  play.For(0.5);
  play.Picture("Troops_all");
  auto* all = Find<PopupProfileTroops>();
  all->lstTab->Select(2);
  all->lstTroops->items[0]->Select();
  play.For(0.5);
  play.Picture("Troops_marches");
  EXPECT_EQ(all->troops->total.Count(), 2);
  EXPECT_EQ(all->troops->kingdom.Count(), 0);
  all->Hide();
  ASSERT_TRUE(play.Tap("btnReturn"));
  ASSERT_TRUE(play.Tap("btnYes"));
  ComeHome();
  EXPECT_EQ(Wounded(), 0);
}

TEST_F(Marching, StartsARally) {
  State(R"({"troops": {"50100103": 400}, "alliance": true})");
  ASSERT_TRUE(play.Until([] { return bool(Data()->kingdom->alliance); }));
  auto boss = Nearest([](auto& fo) { return fo.IsRareMonster() && !fo.IsMagdar(); });
  OpenMarch(boss, "March_boss", true);
  ASSERT_TRUE(play.Tap("btnRallyTime"));
  ASSERT_TRUE(play.Tap("btnCheckBoxes[1]"));
  play.For(0.5);
  play.Picture("Rally_time");
  ASSERT_TRUE(play.Tap("PopupRally/btnOK"));
  play.For(0.5);
  EXPECT_EQ(play.TextOf("txtRallyTime"), "Wait: 10 min");
  Find<PopupFieldMarch>()->txtMessage->SetText("Noon!\nMy gate.\nRiders first\nBows last");
  ASSERT_TRUE(play.Tap("btnRally"));
  ASSERT_TRUE(play.Until([] { return !Tasks().empty(); }));
  Core::ui()->Open<PopupAllyBattleInfo>()->SetInfo(Tasks()[0]->param["rallyMoId"].Str());
  ASSERT_TRUE(play.Until([] { return bool(Find<PopupAllyBattleInfo>()->data); }));
  play.For(0.5);
  play.Picture("Rally_lead");
  EXPECT_EQ(play.TextOf("goChat/txtMessage"), "Noon! My gate. Riders first Bows last");
  ShowTroops(Tasks()[0]->param["rallyMoId"].Str(), "Rally_troops");
  ASSERT_TRUE(play.Tap("btnCancel"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  EXPECT_FALSE(play.Until([&] { return play.Sees("PopupError"); }, 2)) << "he knows that it is off";
  ComeHome();
}

TEST_F(Marching, JoinsARally) {
  State(R"({"troops": {"50100103": 500}, "alliance": true})");
  auto battles = [] { return SessionState<AllianceState>()->allianceBattles; };
  APIService::AllianceBattleList();
  ASSERT_TRUE(play.Until([&] { return !battles().empty(); }));
  Ref<AllianceBattleData> rally;
  for (auto& battle : battles())
    if (battle->isRally && !rally) rally = battle;
  ASSERT_TRUE(rally);
  Core::ui()->Open<PopupAllyBattleInfo>()->SetInfo(rally->_id);
  ASSERT_TRUE(play.Until([] { return bool(Find<PopupAllyBattleInfo>()->data); }));
  play.For(0.5);
  play.Picture("Rally_details");
  ASSERT_TRUE(play.Tap("btnJoin"));
  ASSERT_TRUE(play.Until([] {
    auto* march = Find<PopupFieldMarch>();
    return march && !march->datas.empty();
  }));
  play.For(1);
  play.Picture("Rally_join");
  // The leader's castle is visible beside the window.
  const Ref<FieldObject> leader = Find<PopupFieldMarch>()->obj;
  ASSERT_TRUE(leader->tile);
  EXPECT_NEAR(leader->tile->node()->WorldPosition().x, -640, 150);
  Send();
  ComeHome();
}

TEST_F(Marching, WarnsOfEnemies) {
  play.Tell("visit", Json::Parse(R"({"marchType": 2})"));
  ASSERT_TRUE(play.Until([] { return bool(Data()->alarms); }));
  play.For(0.3);
  play.Picture("Alarm");
  // On a slow machine, the enemies arrive before the tap.
  if (!play.Tap("btnWarning") || !play.Until([] { return Find<PopupWarning>(); }, 2))
    Core::ui()->Open<PopupWarning>();
  play.For(0.5);
  play.Picture("Alarm_list");
  ASSERT_TRUE(play.Until([] {
    auto& count = Data()->alarms->count;
    return count["attack"].Int() == 0;
  }));
  play.For(0.5);
  EXPECT_FALSE(play.Sees("btnWarning"));
  // Enemies who have arrived leave the list, and new ones appear.
  EXPECT_TRUE(play.Until([] { return Find<PopupWarning>()->lstWarning->items.empty(); }));
  EXPECT_FALSE(play.Sees("btnIgnoreAll"));
  play.Tell("visit", Json::Parse(R"({"marchType": 6})"));
  EXPECT_TRUE(play.Until([] { return !Find<PopupWarning>()->lstWarning->items.empty(); }));
  // The red frame is below the window.
  play.Tell("visit", Json::Parse(R"({"marchType": 2})"));
  EXPECT_TRUE(play.Until([] {
    const auto toasts = FindAllActive<PopupToast>();
    return std::any_of(toasts.begin(), toasts.end(), [](const Ptr<PopupToast>& toast) {
      return UI::GetText(toast->txtMessage) == Common::GetI2Text("toast_attack_coming");
    });
  }));
}

TEST_F(Marching, DoesntWarnOfMembers) {
  State(R"({"alliance": true})");
  Core::ui()->Open<PopupWarning>();
  play.Tell("visit", Json::Parse(R"({"marchType": 7})"));
  EXPECT_TRUE(play.Until([&] { return play.Sees("goSupport"); }));
  EXPECT_FALSE(play.Sees("goWarning"));
}

TEST_F(Marching, SilencesAlarmsSeparately) {
  play.Answer("/alarm/list", "members", Json::Parse(R"({"alarms": [
    {"_id": "ada", "marchType": 2, "state": 1, "time": 9000, "endTime": "2099-01-01T00:00:00Z",
     "leaderKingdom": {"_id": "x", "name": "Ada", "power": 12000}, "numTroops": 32000,
     "fromLoc": [1, 1030, 1050], "toLoc": [1, 1036, 1029],
     "targetKingdom": {"_id": "me", "name": "Lord"}},
    {"_id": "bo", "marchType": 6, "state": 1, "time": 9000, "endTime": "2099-01-01T00:00:00Z",
     "leaderKingdom": {"_id": "y", "name": "Bo", "power": 99000}, "numTroops": 5,
     "fromLoc": [1, 1000, 1029], "toLoc": [1, 1036, 1029],
     "targetKingdom": {"_id": "me", "name": "Lord"}}]})"));
  Core::ui()->Open<PopupWarning>();
  auto rows = [] { return Find<PopupWarning>()->lstWarning; };
  ASSERT_TRUE(play.Until([&] { return rows()->items.Count() == 2; }));
  play.For(0.5);
  play.Picture("Alarms");
  EXPECT_EQ(rows()->Get<NodeAllyBattle>(0)->txtNumTroops->text(), "32,000");
  // The number of scouts isn't shown.
  EXPECT_EQ(rows()->Get<NodeAllyBattle>(1)->txtNumTroops->text(), "");
  play.Answer("/alarm/list", "never", true, 99);  // the server's list doesn't have these enemies
  auto ignored = [&] {
    return rows()->GetData<AllianceBattleData>(0)->ignore * 10 +
           rows()->GetData<AllianceBattleData>(1)->ignore;
  };
  // Both windows send a query, and each takes its own reply.
  rows()->Get<NodeAllyBattle>(1)->ToggleIgnore();
  ASSERT_TRUE(play.Until([&] { return ignored() == 1; }));
  rows()->Get<NodeAllyBattle>(0)->ToggleIgnore();
  rows()->Get<NodeAllyBattle>(1)->ToggleIgnore();
  ASSERT_TRUE(play.Until([&] { return ignored() == 10; }));
  ASSERT_TRUE(play.Tap("btnIgnoreAll"));
  ASSERT_TRUE(play.Until([&] { return ignored() == 11; }));
  ASSERT_TRUE(play.Tap("PopupWarning/txtLoc[1]"));
  EXPECT_EQ(Grid::center, (Vec2{1030, 1050}));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupWarning"); })) << "nothing hides them";
}

// The connection is lost, or the server refuses, when a window loads.
TEST_F(Marching, FillsWindowsAfterAReconnect) {
  State(R"({"troops": {"50100103": 500}, "alliance": true})");
  auto battles = [] { return SessionState<AllianceState>()->allianceBattles; };
  APIService::AllianceBattleList();
  ASSERT_TRUE(play.Until([&] { return !battles().empty(); }));
  const std::string rally = battles()[0]->_id;
  auto orc = Nearest([](auto& fo) { return fo.code > 20200100 && fo.code < 20200200; });
  play.Answer("/field/march/info", "lost", true);
  OpenMarch(orc, "Lost_march");
  EXPECT_FALSE(play.Sees("OverLoading"));
  Find<PopupFieldMarch>()->Close();
  play.Answer("/kingdom/profile/troops", "lost", true);
  Core::ui()->Open<PopupProfileTroops>();
  EXPECT_TRUE(play.Until([] { return bool(Find<PopupProfileTroops>()->troops); }));
  Find<PopupProfileTroops>()->Hide();
  play.Answer("/alliance/battle/info", "lost", true);
  Core::ui()->Open<PopupAllyBattleInfo>()->SetInfo(rally);
  EXPECT_TRUE(play.Until([] {
    auto info = Find<PopupAllyBattleInfo>();
    return !info || info->data;
  }));
  if (auto info = Find<PopupAllyBattleInfo>()) info->Hide();
  play.Tell("visit", Json::Parse(R"({"marchType": 2})"));
  play.Answer("/alarm/list", "lost", true);
  Core::ui()->Open<PopupWarning>();
  EXPECT_TRUE(play.Until([] { return !Find<PopupWarning>()->lstWarning->items.empty(); }));
  Find<PopupWarning>()->Hide();
  // The window is useless without a list of troops.
  play.Answer("/field/march/info", "refuse", Json::Parse(R"({"code": "no_such_word"})"));
  Core::ui()->Open<PopupFieldMarch>()->Set(orc, false);
  EXPECT_TRUE(play.Until([] { return !Find<PopupFieldMarch>(); }));
  EXPECT_TRUE(play.Until([&] { return play.Sees("PopupError"); }, 3));
  play.For(0.3);
  play.Picture("Refused_march");
}

TEST_F(Marching, SendsTroopsOnceWhenTheReplyIsLost) {
  State(R"({"troops": {"50100103": 3000}})");
  auto orc = Nearest([](auto& fo) { return fo.code > 20200100 && fo.code < 20200200; });
  OpenMarch(orc, "March_before_loss");
  play.Answer("/field/march/start", "lost", true);
  ASSERT_TRUE(play.Tap("btnMarch"));
  play.For(3);
  ASSERT_TRUE(Find<PopupFieldMarch>());
  EXPECT_FALSE(play.Sees("OverLoading"));
  play.Picture("March_lost");
  // Starts the march as if the lost request had arrived: the window closes when the march appears.
  auto* window = Find<PopupFieldMarch>();
  APIService::MarchStart(Data()->kingdom->fieldObjectId, window->marchType, orc->loc, window->datas,
                         std::nullopt);
  EXPECT_TRUE(play.Until([] { return !Find<PopupFieldMarch>(); }));
  EXPECT_EQ(Tasks().Count(), 1);
}

// A quick tap hits the list of marches while the window is still closing.
TEST_F(Marching, FollowsAMarchWhileTheWindowCloses) {
  State(R"({"troops": {"50100103": 500}})");
  auto orc = Nearest([](auto& fo) { return fo.code > 20200100 && fo.code < 20200200; });
  OpenMarch(orc, "March_close");
  Find<PopupFieldMarch>()->Close();
  play.For(0.1);
  FieldControl::instance->SetGrid({float(orc->x()), float(orc->y())});
  play.For(1);
  EXPECT_NEAR(Grid::center.x, orc->x(), 1);
  EXPECT_EQ(FieldControl::instance->node()->scale().x, Grid::zoom);
}

TEST_F(Marching, ShowsWhatHappenedWhileDisconnected) {
  State(R"({"troops": {"50100101": 400}})");
  auto orc = Nearest([](auto& fo) {
    return fo.code > 20200100 && fo.code < 20200200 && fo.level < 4 && !fo.IsOccupied();
  });
  OpenMarch(orc, "March_before_cut");
  Send();
  play.Tell("visit", Json::Parse(R"({"marchType": 2})"));
  ASSERT_TRUE(play.Until([] { return bool(Data()->alarms); }));
  play.Tell("stop", Json::Parse(R"({"channel": "kingdom"})"));
  play.For(1);
  play.Picture("Line_cut");
  // Meanwhile the march fights, and an enemy attacks the castle.
  int left = 400;
  for (int i = 0; i < 60 && left == 400; i++) {
    play.For(1);
    play.Tell("state")["troops"].Each([&](const std::string&, const Json& troop) {
      if (troop["code"].Int() == 50100101) left = troop["amount"].Int();
    });
  }
  EXPECT_LT(left, 400);
  play.For(10);
  play.Tell("start", Json::Parse(R"({"channel": "kingdom"})"));
  EXPECT_TRUE(play.Until([] { return Tasks().empty(); }, 60));
  EXPECT_TRUE(play.Until([] { return Data()->GetTroopAmount(50100101) < 400; }, 30));
  EXPECT_TRUE(play.Until([] { return Data()->alarms->count["attack"].Int() == 0; }, 30));
  play.For(1);
  play.Picture("Line_back");
  EXPECT_TRUE(FieldControl::instance) << "who looked at the map still does";
  EXPECT_FALSE(play.Sees("btnWarning"));
}

// Chooses troops at random while others return or are lost. OSTRAVEL_SEED=number repeats a run.
struct Hasty : Marching {
  Hasty() {
    const char* number = std::getenv("OSTRAVEL_SEED");
    chance.seed(number ? unsigned(std::atoi(number)) : 1);
  }
  int Any(int n) { return int(chance() % unsigned(n)); }

  void News() {
    const char* const kinds[] = {"50100101", "50100203", "50100302", "50100103"};
    auto troops = Json::Object().Set(kinds[Any(4)], Any(4) * Any(300));
    play.Tell("state", Json::Object().Set("troops", troops));
    play.Tell("push", Json::Parse(R"({"event": "/task/update", "data": {"code": 5}})"));
  }
  void Drag(Vec2 from, Vec2 to) {
    pointer::QueuePress(0, Screen::ToPixels(from));
    play.For(0.05);
    for (float way = 0.5f; way <= 1 && from != to; way += 0.5f) {
      if (!Any(3)) News();
      pointer::QueueMove(0, Screen::ToPixels(from + (to - from) * way));
      play.For(0.05);
    }
    pointer::QueueRelease(0, Screen::ToPixels(to));
    play.For(0.05);
  }
  void Finger(const Node& node) { Drag(node.WorldRect().center(), node.WorldRect().center()); }
  void Type(Ptr<Input> field) {
    if (!field->focused()) Finger(*field->node());
    for (int i = Any(4); i >= 0 && field && field->focused(); i--) {
      Any(5) ? field->Type(std::to_string(Any(10))) : field->Backspace();
      if (!Any(3)) News();
      play.For(Any(2) ? 0.02 : 0.2);
    }
  }
  void Fiddle() {
    auto& rows = window->lstTroopsAmount->items;
    if (rows.empty() || !Any(4)) return News();
    if (!Any(5)) return Finger(*window->btnMinMax);
    auto& row = dynamic_cast<NodeMarchTroopsAmount&>(*rows[Any(rows.Count())]);
    if (Any(3)) return Type(row.inputField);
    const Rect track = row.slider->node()->WorldRect();
    const Vec2 knob = row.slider->handle->WorldRect().center();
    Drag(knob, {track.x + track.w * float(Any(101)) / 100, knob.y});
  }

  // Amounts by the troops' codes.
  using Army = std::map<int, int64_t>;
  Army Stands() {
    Army all;
    for (auto& item : window->lstTroopsAmount->items) {
      auto& row = dynamic_cast<NodeMarchTroopsAmount&>(*item);
      if (int64_t typed = ParseAmount(row.inputField->text())) all[row.data->code] = typed;
    }
    return all;
  }
  std::vector<Army> Sent() {
    std::vector<Army> all;
    play.Tell("requests", Json::Parse(R"({"path": "/field/march/start"})"))
        .Each([&](auto&, const Json& request) {
          all.emplace_back();
          request["ask"]["marchTroops"].Each([&](auto&, const Json& troops) {
            if (troops["amount"].Int()) all.back()[troops["code"].Int()] = troops["amount"].Long();
          });
        });
    return all;
  }
  // A player who has seen the amounts gets exactly those. Otherwise he gets those or nothing.
  void Attack(bool seen) {
    if (seen) play.For(1.5);
    const Army stands = Stands();
    const size_t before = Sent().size();
    if (!seen && Any(2)) News();
    Finger(*window->btnMarch);
    play.For(0.3);
    const auto sent = Sent();
    if (sent.size() > before) {
      EXPECT_EQ(sent.back(), stands);
    }
    EXPECT_LE(sent.size(), before + 1);
    EXPECT_TRUE(!seen || sent.size() > before || stands.empty());
    if (auto* nobody = Find<PopupMessage>()) nobody->Hide();
    play.For(0.1);
  }

  std::mt19937 chance;
  Ptr<PopupFieldMarch> window;
};

TEST_F(Hasty, SendsTheShownTroops) {
  State(R"({"troops": {"50100101": 400, "50100203": 300}})");
  play.Answer("/field/march/start", "refuse", Json::Parse(R"({"code": "busy"})"), 100000);
  OpenMarch(Nearest([](auto& fo) { return fo.code > 20200100 && fo.code < 20200200; }), "");
  window = Core::ui()->Get<PopupFieldMarch>();
  for (int step = 0; step < 20 && !HasFailure(); step++) {
    for (int i = Any(4); i >= 0; i--) Fiddle();
    play.For(Any(2) ? 0.05 : 0.8);
    Attack(false);
    Attack(true);
  }
  EXPECT_GT(Sent().size(), 10);
}

// Opens the march window without a map, for the tour of all windows in all languages.
void Prepare(int marchType, const char* target, bool rally) {
  auto window = Core::ui()->Popup<PopupFieldMarch>();
  auto fo = Read<FieldObject>(Json::Parse(target));
  fo->level = 0;  // an object that the server doesn't have
  window->Set(fo, rally);
  Json reply = Json::Parse(R"({"result": true, "numMaxTroops": -1, "numMarch": 2, "distance": 140,
    "maxTroops": 50000, "currentTroops": 32000, "troops": [{"code": 50100104, "amount": 12500},
    {"code": 50100203, "amount": 9200}, {"code": 50100301, "amount": 7500}]})");
  reply.Set("marchType", marchType).Set("fo", Json::Parse(target));
  Core::time()->Invoke(Handler(window.get(),
                               [window, reply] {
                                 window->marchType = -1;
                                 window->isInitFill = false;
                                 EventManager::TriggerEvent("/field/march/info", "", reply);
                               }),
                       0.2f);
}
const Stop hunt{"PopupFieldMarch", [] {
                  Prepare(5, R"({"_id": "a", "code": 20200202, "level": 3, "loc": [1, 1012, 1388],
                                 "param": {"value": 38400}})",
                          true);
                }};
const Stop gathering{"PopupFieldMarch", [] {
                       Prepare(1, R"({"_id": "b", "code": 20100101, "level": 3,
                                      "loc": [1, 1012, 1388], "param": {"value": 50034}})",
                               false);
                     }};
const Stop help{"PopupFieldMarch", [] {
                  Prepare(7, R"({"_id": "c", "code": 20300101, "level": 3, "loc": [1, 1012, 1388],
                                 "occupied": {"id": "x", "name": "Isolde"}})",
                          false);
                }};
const Stop rally{"PopupRally", [] { Core::ui()->Popup<PopupRally>()->SetInfo(15, {}); }};

}  // namespace
}  // namespace ostravel
