// The game's tables: finding rows, prices of packs, and missing tables.
#include "engine/data/text.h"
#include "state/city_codes.h"
#include "state/field_codes.h"
#include "state/player.h"

namespace ostravel {

struct Rows : Player {};

namespace {

template <class T>
std::string Codes(const List<Ref<T>>& rows) {
  std::string text;
  for (const auto& row : rows) text += " " + std::to_string(row->code);
  return text;
}

}  // namespace

// Items that speed up by one minute, five minutes and an hour, and packs of food.
constexpr const char* kPacks = R"({"item": [
    {"code": 1, "ability_1": 49, "ability_value_1": 60, "cost": 1},
    {"code": 2, "ability_1": 49, "ability_value_1": 300, "cost": 4},
    {"code": 3, "ability_1": 49, "ability_value_1": 3600, "cost": 40},
    {"code": 4, "ability_1": 44, "ability_value_1": 1000, "cost": 2},
    {"code": 5, "ability_1": 44, "ability_value_1": 1000000, "cost": 1500}]})";

TEST_F(Rows, PricesTheLargestPacksFirst) {
  Rules(kPacks);
  struct Case {
    int time, crystals;
  };
  for (const Case& c :
       {Case{4000, 46}, {0, 0}, {-5, 0}, {1, 1}, {60, 1}, {7200, 80}, {INT32_MAX, 23860933}})
    EXPECT_EQ(Table::GetNeedCrystalForTime(c.time), c.crystals) << c.time;

  const int64_t million = 1000000;
  EXPECT_EQ(Table::GetNeedCrystalForResource(0, 2 * million), 3000);
  EXPECT_EQ(Table::GetNeedCrystalForResource(0, 2 * million + 1), 3002);
  EXPECT_EQ(Table::GetNeedCrystalForResource(0, 5000 * million), 7500000) << "beyond 32 bits";
  EXPECT_EQ(Table::GetNeedCrystalForResource(0, INT64_MAX), INT32_MAX) << "never negative";
  for (int none : {-1, 1, 4}) EXPECT_EQ(Table::GetNeedCrystalForResource(none, million), 0);
}

TEST_F(Rows, AreFoundInTheOrderOfTheFile) {
  Rules(R"({
      "field_monster": [{"code": 7, "level": 1, "hp": 10}],
      "bf_field_monster": [{"code": 7, "level": 1, "hp": 20}, {"code": 7, "level": 2, "hp": 30}],
      "field_object": [{"code": 8, "level": 1, "production": 100}],
      "bf_field_object": [{"code": 8, "level": 1, "production": 1}, {"code": 9, "level": 1, "production": 200}],
      "alliance_research": [{"code": 5, "level": 1}, {"code": 5, "level": 2}],
      "research": [{"code": 5, "level": 1}, {"code": 5, "level": 1}, {"code": 6, "level": 2},
                   {"code": 6, "level": 1}, {"code": 5, "level": 1}],
      "vip_bonus": [{"day": 0, "point": 5}, {"day": 1, "point": 10}, {"day": 7, "point": 70}],
      "watchtower": [{"code": 3, "time": 30}, {"code": 4, "time": 40}],
      "upgrade": [{"grade": 2, "level_1": 10, "level_5": 50}],
      "alliance_level": [{"level": 1, "point": 100}, {"level": 2, "point": 50}],
      "daily_quest_reward": [{"level": 1, "min": 1, "max": 9, "point": 1},
                             {"level": 1, "min": 10, "max": 30, "point": 2}],
      "match3_stage": [{"stage": 1}, {"stage": 2}],
      "server": [{"code": "api", "domain": "https://one/"}, {"code": "api", "domain": "other"}]})");
  EXPECT_EQ(Table::GetMonsterByCode(7, 1)->hp, 10);
  EXPECT_EQ(Table::GetMonsterByCode(7, 2)->hp, 30);
  EXPECT_FALSE(Table::GetMonsterByCode(7, 3));
  EXPECT_EQ(Table::GetFieldObjectByCode(8, 1)->production, 100);
  EXPECT_EQ(Table::GetFieldObjectByCode(9, 1)->production, 200) << "a battlefield's own";
  EXPECT_EQ(Table::GetResearchAllyInfo(5, 0)->level, 1);
  EXPECT_EQ(Codes(Table::lstResearchLv1), " 5 6 5") << "one for each run of a code";
  for (auto [day, point] : {std::pair{-3, 10}, {0, 5}, {12, 70}, {4, 0}})
    EXPECT_EQ(Table::GetVIPBonus(day), point) << day;
  EXPECT_EQ(Table::GetWatchTower(4)->time, 40);
  EXPECT_EQ(Table::GetWatchTower(9)->time, 30) << "the first one";
  for (auto [level, pieces] : {std::pair{0, 10}, {4, 50}, {5, 0}, {-1, 0}})
    EXPECT_EQ(Table::GetNeedPiece(2, level), pieces) << level;
  EXPECT_EQ(Table::GetNeedPiece(3, 0), 0);
  EXPECT_EQ(Table::GetAllianceLevel(60), 2);
  EXPECT_EQ(Table::GetAllianceLevel(10), 10);
  data->kingdom->level = 12;
  EXPECT_EQ(Table::GetDailyQuestReward(1)->point, 2);
  data->kingdom->level = 35;
  EXPECT_EQ(Table::GetDailyQuestReward(1)->point, 1) << "by its place when no band fits";
  EXPECT_EQ(Table::GetStageData(2)->stage, 2);
  EXPECT_FALSE(Table::GetStageData(3));
  EXPECT_FALSE(Table::GetStageData(0));
  EXPECT_EQ(Table::GetServerDomain("api"), "https://one/");
  EXPECT_EQ(Table::GetServerDomain("chat"), "");
}

TEST_F(Rows, DamageGrowsWithThePowerOfTheKingdom) {
  Rules(R"({"match3_power": [{"power": 100, "damage": 3}, {"power": 3000000000, "damage": 8}]})");
  for (auto [power, damage] : {std::pair{99, 1}, {100, 3}, {2000000000, 3}}) {
    data->kingdom->power = power;
    EXPECT_EQ(Table::GetDamage(), damage) << power;
  }
  Rules(R"({"match3_power": [{"power": 0, "damage": 2}, {"power": 500, "damage": 9}]})");
  data->kingdom->power = 501;
  EXPECT_EQ(Table::GetDamage(), 9) << "the last row holds for all above it";
}

TEST_F(Rows, OffersTreasuresByWorld) {
  Rules(R"({"item": [{"code": 1, "item_type": 5}, {"code": 2, "item_type": 5, "worlds": "[]"},
                     {"code": 3, "item_type": 5, "worlds": "[7]"},
                     {"code": 4, "item_type": 5, "worlds": "[7, 3]"},
                     {"code": 5, "item_type": 1, "worlds": "[7]"}]})");
  data->kingdom->worldId = 3;
  EXPECT_EQ(Codes(Table::GetItemsByType(5)), " 1 2 4");
  EXPECT_EQ(Codes(Table::GetItemsByType(1)), " 5");
}

TEST_F(Rows, ListsEachShrinesOffers) {
  Rules(R"({"medal_shop": [
      {"code": 1, "sell_1": 1, "cost_1": 11, "count_1": 5, "sell_2": 1, "cost_2": 12, "sort": 9},
      {"code": 2, "sell_2": 1, "cost_2": 22, "count_2": 6, "sort": 4},
      {"code": 3, "sell_3": 1, "cost_3": 33, "sort": 1}]})");
  auto offers = Table::GetMedalShopList(Consts::FoCode::shrine_2);
  EXPECT_EQ(Codes(offers), " 2 1");
  EXPECT_EQ(offers[0]->cost, 22);
  EXPECT_EQ(offers[0]->count, 6);
  EXPECT_EQ(Table::GetMedalShopList(Consts::FoCode::shrine_3)[0]->cost, 11);
  EXPECT_EQ(Codes(Table::GetMedalShopList(Consts::FoCode::shrine_1)), " 3");
  EXPECT_TRUE(Table::GetMedalShopList(Consts::FoCode::parliament).empty());
}

TEST_F(Rows, RecommendsTheRarestBasicBuilding) {
  Rules("{}");
  using Code = Consts::BuildingCode;
  EXPECT_EQ(Table::GetNextRecommendBuilding(), Code::castle);
  for (int code : Table::buildRecommendList) {
    auto building = Make<Buildings>();
    building->code = code;
    building->position = code % 1000;
    building->level = code == Code::quarry ? 4 : code == Code::wall ? 5 : 30;
    data->kingdom->buildings.Add(building);
  }
  EXPECT_EQ(Table::GetNextRecommendBuilding(), Code::quarry);
  data->TaskNew(A<TaskData>(R"({"_id": "t", "code": 8, "status": 1, "param": {"position": 204}})"));
  EXPECT_EQ(Table::GetNextRecommendBuilding(), Code::wall) << "the quarry is being built";
  data->kingdom->buildings[6]->level = 30;
  EXPECT_EQ(Table::GetNextRecommendBuilding(), 0);
}

// Any table may be missing: its rows aren't found, and nothing fails.
TEST_F(Rows, ToleratesMissingTables) {
  Rules(R"({"item": null, "troop": [{"code": 9}]})");
  EXPECT_FALSE(Table::GetItemByCode(1));
  EXPECT_FALSE(Table::GetWatchTower(1));
  EXPECT_FALSE(Table::GetDailyQuestReward(1));
  EXPECT_FALSE(Table::GetSkinEnchantProb(2));
  EXPECT_EQ(Table::GetDamage(), 1);
  EXPECT_EQ(Table::GetNeedCrystalForTime(100), 0);
  EXPECT_EQ(Table::GetTroopByCode(9)->name, "horseman") << "a missing column keeps its default";
}

TEST_F(Rows, AreReadByColumnNames) {
  auto building = A<JDBuilding>(R"({"code": 40100101, "need_code_1": 10100001,
      "need_value_1": 5000000000, "name": "Castle", "ability_2": 23, "ability_type_2": 1})");
  const JDObject& row = *building;
  EXPECT_EQ(row["code"].IntOrThrow(), 40100101);
  EXPECT_EQ(row["need_value_1"].LongOrThrow(), 5000000000);
  EXPECT_THROW(row["need_value_1"].IntOrThrow(), Missing);
  EXPECT_EQ(row["need_value_1"].ToString(), "5000000000");
  EXPECT_EQ(row["need_code_7"].IntOrThrow(), 0);
  EXPECT_EQ(row["Code"].IntOrThrow(), 0);
  EXPECT_EQ(Codes(building->GetAbilities()), " 23") << "empty groups are skipped, not the end";
  EXPECT_EQ(building->GetNeed()[0]->amount, 5000000000);
}

TEST_F(Rows, CombineNumberedColumnsIntoLists) {
  auto package = A<JDPackage>(R"({"item_code_3": 5, "item_amount_3": 2, "item_code_12": 6})");
  EXPECT_EQ(Codes(package->GetItems()), " 5 6");
  EXPECT_EQ(package->GetItems()[0]->amount, 2);
  auto routes = A<JDGainRoute>(R"({"silver": 1, "monster_20200202": 1, "piece": 1, "gold": 2})");
  EXPECT_EQ(routes->GetRoutes(), (List<int>{9, 4}));
  auto skin = A<JDSkin>(R"({"ability_2": 56, "ability_type_2": 2, "ability_value_2": 0.5,
                            "normal_enchant_1": 0.25, "normal_enchant_10": 0.75})");
  auto steps = skin->GetNormal(4);
  ASSERT_EQ(steps.Count(), 10);
  EXPECT_EQ(steps[9]->code, 56);
  EXPECT_FLOAT_EQ(steps[9]->value, 0.75f);
  EXPECT_EQ(skin->GetNormal(2)[0]->code, 0);
  EXPECT_EQ(skin->GetNormal(2).Count(), 10);
  EXPECT_EQ(A<JDTroops>(R"({"power": 20, "type": 3})")->seq(), 1997);
}

}  // namespace ostravel
