// Troops leave for the map and come back, as a player sends them.
#include "end_to_end/on_map.h"
#include "field/grid.h"
#include "march/node_ally_battle.h"
#include "march/node_field_task.h"
#include "march/panel_field_task.h"
#include "march/popup_ally_battle_info.h"
#include "march/popup_field_march.h"
#include "net/api_service.h"
#include "state/alliance_records.h"
#include "state/city_records.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/list_view.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

struct Marching : OnMap {
  using Fits = std::function<bool(const FieldObject&)>;
  static Ref<FieldObject> Nearest(const Fits& fits) {
    Ref<FieldObject> found;
    float best = 0;
    for (auto& [id, fo] : Grid::foIdMap) {
      const float way = (Vec2{float(fo->x()), float(fo->y())} - Grid::center).Length();
      if (fits(*fo) && (!found || way < best)) found = fo, best = way;
    }
    return found;
  }
  void OpenMarch(const Ref<FieldObject>& target, const std::string& picture, bool rally = false) {
    ASSERT_TRUE(target);
    Core::ui()->Open<PopupFieldMarch>()->Set(target, rally);
    ASSERT_TRUE(play.Until([] { return Find<PopupFieldMarch>()->march["result"].Bool(); }));
    play.For(1);
    play.Picture(picture);
  }
  // Sends them, and waits until they are on their way.
  void Send() {
    ASSERT_TRUE(play.Tap("btnMarch"));
    ASSERT_TRUE(play.Until([] { return !Find<PopupFieldMarch>(); }));
    ASSERT_TRUE(play.Until([] { return !Tasks().empty(); }));
  }
  void ComeHome() {
    ASSERT_TRUE(play.Until([] { return Tasks().empty(); }, 60));
  }
  static List<Ref<TaskData>>& Tasks() { return DataManager::instance->fieldTasks; }
  static int64_t Wounded() {
    int64_t sum = 0;
    if (auto task = DataManager::instance->kingdom->GetHealTask())
      for (auto& group : task->wounded)
        for (auto& troop : group) sum += troop->amount;
    return sum;
  }
};

TEST_F(Marching, AHuntBringsHomeLootAndWounded) {
  auto data = DataManager::instance;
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
  play.For(0.5);
  play.Picture("March_task");
  EXPECT_EQ(PanelFieldTask::instance->lstTasks->Get<NodeFieldTask>(0)->txtQueue->text(), "1/2");
  const size_t items = data->items.size();
  ComeHome();
  EXPECT_LT(data->GetTroopAmount(50100101), troops);
  EXPECT_GT(Wounded(), 0);
  EXPECT_GE(data->items.size(), items);
  play.For(1);
  play.Picture("March_home");
}

TEST_F(Marching, AFieldFillsTheStores) {
  State(R"({"troops": {"50100101": 300, "50100302": 200}})");
  auto field = Nearest([](auto& fo) { return fo.code == 20100101 && !fo.IsOccupied(); });
  ASSERT_TRUE(field);
  const int64_t food = DataManager::instance->GetResource(10100001);
  OpenMarch(field, "March_gather");
  Send();
  ASSERT_TRUE(play.Until([] { return Tasks()[0]->code == Consts::TaskCode::gather; }));
  play.For(1);
  play.Picture("March_gathering");
  ASSERT_TRUE(play.Tap("btnReturn"));
  ASSERT_TRUE(play.Tap("btnYes"));
  ComeHome();
  EXPECT_GT(DataManager::instance->GetResource(10100001), food);
}

TEST_F(Marching, AnAttackAsksFirst) {
  State(R"({"troops": {"50100103": 500}})");
  auto castle = Nearest([](auto& fo) {
    return fo.IsKingdom() && fo.occupied && !fo.occupied->shield &&
           fo._id != DataManager::instance->kingdom->fieldObjectId;
  });
  OpenMarch(castle, "March_attack");
  ASSERT_TRUE(play.Tap("btnMarch"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnNo"));
  play.For(0.5);
  EXPECT_TRUE(Tasks().empty());
  ASSERT_TRUE(play.Tap("btnMarch"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  ASSERT_TRUE(play.Until([] { return !Tasks().empty(); }));
  ComeHome();
  EXPECT_GT(Wounded(), 0);
}

TEST_F(Marching, FriendsRally) {
  State(R"({"troops": {"50100103": 500}, "alliance": true})");
  auto battles = [] { return DataManager::instance->allianceBattles; };
  APIService::AllianceBattleList();
  ASSERT_TRUE(play.Until([&] { return !battles().empty(); }));
  Ref<AllianceBattleData> rally;
  for (auto& battle : battles())
    if (battle->isRally) rally = battle;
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
  Send();
  ComeHome();
}

TEST_F(Marching, WhoeverComesIsSeenInTime) {
  play.Tell("visit", Json::Parse(R"({"marchType": 2})"));
  ASSERT_TRUE(play.Until([] { return bool(DataManager::instance->alarms); }));
  play.For(0.3);
  play.Picture("Alarm");
  ASSERT_TRUE(play.Until([] {
    auto& count = DataManager::instance->alarms->count;
    return count["attack"].Int() == 0;
  }));
  play.For(0.5);
  EXPECT_FALSE(play.Sees("btnWarning"));
}

}  // namespace
}  // namespace ostravel
