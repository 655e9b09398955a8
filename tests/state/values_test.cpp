// Values with bonuses, prices and requirements.
#include "state/ability_codes.h"
#include "state/alliance_records.h"
#include "state/chain_state.h"
#include "state/city_codes.h"
#include "state/codes.h"
#include "state/player.h"
#include "state/profile_records.h"

namespace ostravel {

struct Values : Player {};

TEST_F(Values, ApplyAllKindsOfBonuses) {
  struct Case {
    const char* what;
    int code;
    float base;
    const char* boosts;
    float result;
  };
  const Case cases[] = {
      {"nothing", 36, 0, "[]", 0},
      {"nothing on a value", 36, 150, "[[35, 2, 0.5]]", 150},
      {"a share of nothing", 36, 0, "[[36, 2, 0.25]]", 0.25f},
      {"a share", 36, 150, "[[36, 2, 0.2]]", 180},
      {"plus, then a share", 36, 150, "[[36, 2, 0.5], [36, 1, 50]]", 300},
      {"an unlock ends it", 36, 150, "[[36, 1, 50], [36, 3, 9]]", 1},
      {"the later one replaces", 36, 150, "[[36, 4, 7], [36, 4, 8], [36, 1, 1]]", 9},
      {"an unknown kind replaces too", 36, 150, "[[36, 9, 7]]", 7},
      {"training costs a fifth at least", 84, 100, "[[84, 2, -0.95]]", 20},
      {"and so for each kind of troop", 95, 100, "[[95, 2, -0.95]]", 20},
      {"its speed has no floor", 83, 100, "[[83, 2, -0.95]]", 5},
      {"a short entry is none", 36, 150, "[[36], [], [36, 1]]", 150},
  };
  for (const Case& c : cases) {
    Boosts(c.boosts);
    EXPECT_NEAR(data->ApplyBoost(c.code, c.base), c.result, 1e-4) << c.what;
  }
  Boosts("[[14, 2, 0.1], [36, 2, 0.2]]");
  EXPECT_FLOAT_EQ(data->ApplyBoost(List<int>{14, 36}, 100), 130);
  data->kingdom->boost = nullptr;
  EXPECT_FLOAT_EQ(data->ApplyBoost(36, 150), 150);
}

TEST_F(Values, AddBonusesOfDragons) {
  auto dragon = A<DragoData>(R"({
      "parts": [{"ability": {"code": 12, "type": 2, "value": 0.1}, "legendsBonus": 0.05}, {}],
      "bonus": [{"code": 12, "type": 1, "value": 20}]})");
  Boosts("[]");
  EXPECT_FLOAT_EQ(data->ApplyBoost(12, 100, dragon), 138);
  EXPECT_FLOAT_EQ(data->ApplyBoost(12, 100), 100);
  dragon->parts[0]->ability->type = Consts::AbilityType::unlock;
  EXPECT_FLOAT_EQ(data->ApplyBoost(12, 100, dragon), 20.15f) << "a dragon's unlock replaces";

  SessionState<ChainState>()->dragos = ReadList<Ref<DragoData>>(
      Json::Parse(R"([{"tokenId": 1, "lair": {"status": 2}}, {"lair": {"status": 3}}, {}])"));
  auto defenders = data->GetDefenceDragos();
  ASSERT_EQ(defenders.Count(), 1);
  EXPECT_EQ(defenders[0]->tokenId, 1);
}

TEST_F(Values, LockTroopsByTier) {
  // From the second tier to both forms of the last one, with the abilities that unlock them.
  for (auto [troop, unlock] : {std::pair{50100102, 70},
                               {50100305, 81},
                               {50100106, 216},
                               {50100206, 217},
                               {50100107, 219},
                               {50100307, 221}}) {
    Boosts("[]");
    EXPECT_TRUE(data->IsLockTroops(troop)) << troop;
    Boosts("[[" + std::to_string(unlock) + ", 3, 1]]");
    EXPECT_FALSE(data->IsLockTroops(troop)) << troop;
  }
}

TEST_F(Values, RestoreActionPointsWithTime) {
  data->InitServerTime("2026-03-10T12:00:00Z");
  struct Case {
    int stored, seconds;
    const char* boosts;
    int points;
  };
  const Case cases[] = {
      {100, 3000, "[]", 110},
      {100, 299, "[]", 100},
      {100, 300, "[]", 101},
      {149, 9000, "[]", 150},
      {160, 9000, "[]", 160},
      {100, -600, "[]", 100},
      {100, 3000, "[[117, 2, 1]]", 120},
      {100, 300000, "[[100, 1, 20]]", 170},
      {100, 3000, "[[117, 2, -1]]", 100},
  };
  for (const Case& c : cases) {
    Boosts(c.boosts);
    data->kingdom->actionPoint = Make<ActionPointData>();
    data->kingdom->actionPoint->value = c.stored;
    data->kingdom->actionPoint->lastUpdated = data->GetServerTime() + -c.seconds;
    EXPECT_EQ(data->GetActionPoint(), c.points) << c.stored << " after " << c.seconds << c.boosts;
  }
}

constexpr const char* kWork = R"({
    "item": [{"code": 1, "ability_1": 49, "ability_value_1": 60, "cost": 1},
             {"code": 2, "ability_1": 44, "ability_value_1": 1000, "cost": 2},
             {"code": 3, "ability_1": 97, "ability_value_1": 60, "cost": 9},
             {"code": 10104022, "cost": 30}],
    "building": [{"code": 40100105, "level": 2, "building_1": 40100101, "building_level_1": 2,
                  "need_code_1": 10100001, "need_value_1": 9000, "need_code_2": 10104022,
                  "need_value_2": 3, "need_code_3": 10100002, "time": 100,
                  "ability_1": 14, "ability_type_1": 2, "ability_value_1": 0.5}],
    "research": [{"code": 30, "level": 1, "max_level": 2, "time": 100, "pre_1": 31,
                  "pre_1_level": 2, "building_1": 40100105, "building_level_1": 3},
                 {"code": 30, "level": 2, "max_level": 2, "time": 200}],
    "quest": [{"code": 1, "type": 103}, {"code": 2, "type": 104}, {"code": 3, "type": 115},
              {"code": 4, "type": 0}, {"code": 5, "type": 113}],
    "position": [{"position_code": 101}, {"position_code": 102, "lockLevel": 1},
                 {"position_code": 103}]})";

TEST_F(Values, ListTheCostsOfAnUpgrade) {
  Rules(kWork);
  Kingdom(R"({"resources": [5500, 0, 0, 0]})");
  Boosts("[[36, 2, 0.5]]");
  data->items = ReadList<Ref<ItemData>>(Json::Parse(R"([{"code": 10104022, "amount": 1}])"));
  auto info = data->GetUpgradeBuildingInfo(40100105, 2);
  ASSERT_EQ(info->needs->buildings.Count(), 1);
  EXPECT_EQ(info->needs->buildings[0]->level, 2);
  ASSERT_EQ(info->needs->items.Count(), 2) << "a need of nothing is none";
  EXPECT_EQ(info->needs->time, 67) << "100 s at half as fast again, rounded up";
  EXPECT_EQ(info->instantCrystal, 4 * 2 + 2 * 30 + 2) << "3500 food, two badges, 67 s";
  EXPECT_EQ(info->abilities.Count(), 1);
  Boosts("[[36, 4, 0]]");
  EXPECT_EQ(data->GetUpgradeBuildingInfo(40100105, 2)->needs->time, 100) << "a rate of nothing";

  auto needs = A<Needs>(R"({"items": [{"code": 10100001, "amount": 5000005500}]})");
  EXPECT_EQ(data->GetNeedCrystal(needs), 10000000) << "five thousand million are missing";
  needs->items[0]->amount = INT64_MAX;
  EXPECT_EQ(data->GetNeedCrystal(needs), INT32_MAX);
}

TEST_F(Values, CheckTheRequirementsOfResearch) {
  Rules(kWork);
  using Status = Consts::ResearchStatus;
  struct Case {
    const char *what, *kingdom, *task;
    int status, level;
  };
  const char* academy = R"({"buildings": [{"code": 40100105, "level": 3}],
                            "researches": [{"code": 31, "level": 2}]})";
  const Case cases[] = {
      {"all is there", academy, "", Status::can_learn, 1},
      {"nothing before it", R"({"buildings": [{"code": 40100105, "level": 3}]})", "",
       Status::not_enough_condition, 1},
      {"a low academy", R"({"researches": [{"code": 31, "level": 2}]})", "",
       Status::not_enough_condition, 1},
      {"another runs", academy, R"({"_id": "r", "code": 6, "status": 1})", Status::in_learning, 1},
      {"the second level", R"({"researches": [{"code": 30, "level": 1}]})", "", Status::can_learn,
       2},
      {"the last level", R"({"researches": [{"code": 30, "level": 2}]})",
       R"({"_id": "r", "code": 6, "status": 1})", Status::max_level, 2},
  };
  for (const Case& c : cases) {
    Kingdom(c.kingdom);
    data->kingdomTasks.clear();
    if (*c.task) data->TaskNew(A<TaskData>(c.task));
    auto info = data->GetResearchInfo(30);
    EXPECT_EQ(info->status, c.status) << c.what;
    EXPECT_EQ(info->level, c.level) << c.what;
  }
}

TEST_F(Values, ListOwnedSpeedUpsFirst) {
  Rules(kWork);
  data->items = ReadList<Ref<ItemData>>(
      Json::Parse(R"([{"code": 1, "amount": 4}, {"code": 3, "amount": 2}])"));
  auto text = [&](int task) {
    std::string rows;
    for (const auto& row : data->GetSpeedItemList(task))
      rows += " " + std::to_string(row->code) + ":" + std::to_string(row->amount) + "/" +
              std::to_string(row->cost);
    return rows;
  };
  EXPECT_EQ(text(Consts::TaskCode::adv_build), " 3:2/0 1:4/0 1:0/1");
  EXPECT_EQ(text(Consts::TaskCode::march), " 1:4/0 1:0/1");
}

TEST_F(Values, FindTheWorkThatAQuestWants) {
  Rules(kWork);
  auto idle = [&](const char* task) {
    data->kingdomTasks.clear();
    if (*task) data->TaskNew(A<TaskData>(task));
    std::string text;
    for (int quest = 1; quest <= 6; quest++) text += data->IsIdle(quest) ? "1" : "0";
    return text;
  };
  // Building, research, training, any task, alliance help, and an unknown quest.
  EXPECT_EQ(idle(""), "111111");
  EXPECT_EQ(idle(R"({"code": 8, "status": 1})"), "011010");
  EXPECT_EQ(idle(R"({"code": 6, "status": 1})"), "101010");
  EXPECT_EQ(idle(R"({"code": 6, "status": 3})"), "111110") << "it waits to be claimed";
  EXPECT_EQ(idle(R"({"code": 3, "status": 3})"), "110110");
}

TEST_F(Values, FindFreePlots) {
  Rules(kWork);
  Kingdom(R"({"level": 4, "buildings": [{"position": 101, "code": 40100202, "level": 3}]})");
  EXPECT_EQ(data->GetEmptyPositionCode(), 103) << "102 opens at level 5";
  data->kingdom->level = 5;
  EXPECT_EQ(data->GetEmptyPositionCode(), 102);
  using Code = Consts::BuildingCode;
  EXPECT_EQ(data->GetRecommendBuilding(), Code::barrack);
  for (int code :
       {Code::farm, Code::barrack, Code::barrack, Code::lumbercamp, Code::quarry, Code::goldmine}) {
    auto building = Make<Buildings>();
    building->code = code;
    building->level = 3;
    building->position = 110 + data->kingdom->buildings.Count();
    data->kingdom->buildings.Add(building);
  }
  EXPECT_EQ(data->GetRecommendBuilding(), Code::lumbercamp);
  EXPECT_EQ(data->GetMostLvBuilding(Code::farm)->position, 101) << "the first of equals";
  EXPECT_EQ(data->GetNumBuildings(Code::barrack), 2);
}

TEST_F(Values, FindTheTreasureOfAPiece) {
  data->items = ReadList<Ref<ItemData>>(Json::Parse(
      R"([{"code": 10600007, "amount": 12}, {"code": 5, "amount": 0}, {"code": 5, "amount": 3}])"));
  EXPECT_EQ(data->GetNumPiece(10500007), 12);
  EXPECT_EQ(data->GetNumPiece(10600007), 0);
  EXPECT_EQ(data->GetNumItem(5), 0) << "the first one counts";
  EXPECT_EQ(data->GetItemData(5)->amount, 3);
  data->kingdom->resources = {1, 2, 3, 4, 5};
  EXPECT_EQ(data->GetResource(Consts::ResourceCode::gold), 4);
  EXPECT_EQ(data->GetResource(Consts::ResourceCode::crystal), 0);
}

}  // namespace ostravel
