#include "state/table.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/data/mapper.h"
#include "services/core.h"
#include "services/on.h"
#include "services/utilities.h"
#include "state/ability_codes.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_codes.h"
#include "state/item_codes.h"
#include "state/resource_manager.h"
#include "state/rows.h"

namespace ostravel {

FIELDS(Table, Root, server, troop, item, quest, events, building, field_monster, field_object,
       bf_field_monster, bf_field_object, daily_quest_reward, research, alliance_research, pskill,
       askill, upgrade, vip, ability, tutorial_acting_position, tutorial_acting, tutorial,
       tutorial_v2, tutorial_v3, alliance_level, master, event_point, alliance_auth, gain_route,
       monster_buff, position, vip_bonus, medal_shop, shrine, mastery, lord_level, watchtower,
       th_bonus_box, cvc_point_reward, cvc_point_alliance_reward, cvc_point_continent_reward,
       cvc_personal_ranking, cvc_personal_ranking_total, cvc_personal_ranking_total_minor,
       cvc_alliance_ranking, cvc_alliance_ranking_total, cvc_continent_ranking,
       cvc_continent_ranking_total, cvc_continent_kingdom_ranking,
       cvc_continent_kingdom_ranking_minor, cvc_point_1, cvc_point_2, cvc_point_3, cvc_point_4,
       cvc_objects, pkg, raid_monster, raid_ranking_reward, drago_soul_extract, drago_fusion,
       drago_level, drago_stats, drago_legendary_bonus, osva_staking, dsa_vip_bonus, skin,
       skin_enchant_prob, match3_stage, match3_power, banwords, gold)

Ref<Table> Table::instance;
const char* const Table::kBanwords = "\ufffd\ufffd\ufffd\ufffd|fuck";
std::map<int, List<Ref<JDItem>>> Table::itemAbilityList;
List<Ref<JDResearch>> Table::lstResearchLv1;
List<Ref<JDResearchAlly>> Table::lstResearchAllyLv1;
List<int> Table::buildRecommendList;

namespace {

// The first row with these column values.
template <class Row, class Owner, class Column, class Value>
Ref<Row> FirstRowWhere(const List<Ref<Row>>& rows, Column Owner::*column, const Value& value) {
  for (const auto& row : rows)
    if ((*row).*column == value) return row;
  return nullptr;
}
template <class Row>
Ref<Row> FirstRowWhere(const List<Ref<Row>>& rows, int code, int level) {
  for (const auto& row : rows)
    if (row->code == code && row->level == level) return row;
  return nullptr;
}
template <class Row, class Owner, class Column, class Value>
List<Ref<Row>> RowsWhere(const List<Ref<Row>>& rows, Column Owner::*column, const Value& value) {
  List<Ref<Row>> found;
  for (const auto& row : rows)
    if ((*row).*column == value) found.Add(row);
  return found;
}

// The first row of each code, that of level 1.
template <class Row>
List<Ref<Row>> FirstLevels(const List<Ref<Row>>& rows) {
  List<Ref<Row>> found;
  int last = 0;
  for (const auto& row : rows)
    if (row->level == 1 && row->code != last) {
      found.Add(row);
      last = row->code;
    }
  return found;
}

// The price of packs that hold this amount together, with large packs first.
int PriceOfPacks(int ability, int64_t amount) {
  auto it = Table::itemAbilityList.find(ability);
  if (it == Table::itemAbilityList.end() || it->second.empty() || amount <= 0) return 0;
  const auto& packs = it->second;
  int64_t sum = 0;
  for (int i = packs.Count() - 1; i >= 0; i--) {
    float holds = packs[i]->ability_value_1;
    if (holds <= 0 || holds > float(amount)) continue;
    float n = std::floor(float(amount) / holds);
    if (n >= float(INT32_MAX)) return INT32_MAX;
    sum += int64_t(n) * packs[i]->cost;
    double covered = std::floor(double(holds) * double(n));
    amount = covered < double(amount) ? amount - int64_t(covered) : 0;
  }
  if (amount >= 1) sum += packs[0]->cost;
  return int(std::min<int64_t>(sum, INT32_MAX));
}

}  // namespace

namespace {
const On<Core::Starting> begins{[](const Core::Starting&) { Table::Init(); }};
}  // namespace

void Table::Init() {
  instance = Make<Table>();
  StringUtil::banwords = instance->banwords;
}

void Table::Init(Ref<Table> table) {
  instance = table;
  StringUtil::banwords = table->banwords;
  lstResearchLv1 = FirstLevels(table->research);
  lstResearchAllyLv1 = FirstLevels(table->alliance_research);
  itemAbilityList.clear();
  for (const auto& row : table->item) itemAbilityList[row->ability_1].Add(row);
  using Code = Consts::BuildingCode;
  buildRecommendList = {Code::castle,        Code::farm,        Code::barrack, Code::quarry,
                        Code::lumbercamp,    Code::goldmine,    Code::wall,    Code::arcademy,
                        Code::treasurehouse, Code::tradingpost, Code::storage, Code::hospital,
                        Code::watchtower};
}

void Table::Load() {
  instance->tutorial = ReadList<Ref<JDTutorial>>(Json::Parse(Core::res()->Read("Table/tutorial")));
}

std::string Table::GetServerDomain(const std::string& code) {
  auto row = FirstRowWhere(instance->server, &JDServer::code, code);
  return row ? row->domain : "";
}

Ref<JDKingdomBuildingPosition> Table::GetPositionByCode(int code) {
  return FirstRowWhere(instance->position, &JDKingdomBuildingPosition::position_code, code);
}

List<int> Table::getLockPositionByLevel(int level) {
  List<int> codes;
  for (const auto& row : instance->position)
    if (row->lockLevel == level) codes.Add(row->position_code);
  return codes;
}

Ref<JDMonster> Table::GetMonsterByCode(int code, int level) {
  auto row = FirstRowWhere(instance->field_monster, code, level);
  return row ? row : FirstRowWhere(instance->bf_field_monster, code, level);
}

Ref<JDFieldObject> Table::GetFieldObjectByCode(int code, int level) {
  auto row = FirstRowWhere(instance->field_object, code, level);
  return row ? row : FirstRowWhere(instance->bf_field_object, code, level);
}

Ref<JDTroops> Table::GetTroopByCode(int code) {
  return FirstRowWhere(instance->troop, &JDTroops::code, code);
}

Ref<JDItem> Table::GetItemByCode(int code) {
  return FirstRowWhere(instance->item, &JDItem::code, code);
}

List<Ref<JDItem>> Table::GetItemByAbility(int abilityCode) {
  return RowsWhere(instance->item, &JDItem::ability_1, abilityCode);
}

List<Ref<JDItem>> Table::GetItemsByType(int itemType) {
  List<Ref<JDItem>> found;
  for (const auto& row : RowsWhere(instance->item, &JDItem::item_type, itemType)) {
    // Some treasures are available in some worlds only.
    Json worlds = itemType == Consts::ItemType::treasure ? Json::Parse(row->worlds) : Json();
    bool here = worlds.Count() == 0;
    for (int i = 0; i < worlds.Count(); i++) here |= worlds[i].Int() == Data()->kingdom->worldId;
    if (here) found.Add(row);
  }
  return found;
}

Ref<JDQuest> Table::GetQuestByCode(int code) {
  return FirstRowWhere(instance->quest, &JDQuest::code, code);
}

Ref<JDEvent> Table::GetEventByCode(int code) {
  return FirstRowWhere(instance->events, &JDEvent::code, code);
}

Ref<JDDailyQuestReward> Table::GetDailyQuestRewardByLevel(int level) {
  return FirstRowWhere(instance->daily_quest_reward, &JDDailyQuestReward::level, level);
}

Ref<JDDailyQuestReward> Table::GetDailyQuestReward(int lv) {
  int level = Data()->kingdom->level;
  for (const auto& row : instance->daily_quest_reward)
    if (row->level == lv && row->min <= level && level <= row->max) return row;
  return instance->daily_quest_reward.Get(lv - 1);
}

Ref<JDResearch> Table::GetResearchInfo(int code, int level) {
  return FirstRowWhere(instance->research, code, level);
}

Ref<JDPSkill> Table::GetPSkillInfo(int code) {
  return FirstRowWhere(instance->pskill, &JDPSkill::code, code);
}

Ref<JDASkill> Table::GetASkillInfo(int code, int level) {
  return FirstRowWhere(instance->askill, code, level);
}

Ref<JDResearchAlly> Table::GetResearchAllyInfo(int code, int level) {
  return FirstRowWhere(instance->alliance_research, code, std::max(level, 1));
}

int Table::GetVIPBonus(int day) {
  day = day < 0 ? 1 : std::min(day, 7);
  auto row = FirstRowWhere(instance->vip_bonus, &JDVIPBonus::day, day);
  return row ? row->point : 0;
}

Ref<JDWatchtower> Table::GetWatchTower(int code) {
  auto row = FirstRowWhere(instance->watchtower, &JDWatchtower::code, code);
  return row ? row : instance->watchtower.Get(0);
}

int Table::GetNextRecommendBuilding() {
  int result = 0, best = 999;
  for (int code : buildRecommendList) {
    auto building = Data()->GetMostLvBuilding(code);
    // Skips a building that is being upgraded, or whose research or training is running.
    if (building && Data()->GetBuildingInTask(code, building->position)) continue;
    int level = building ? building->level : 0;
    if (level >= best || level == 30) continue;
    best = level;
    result = code;
  }
  return result;
}

int64_t Table::TotalPrice(int64_t each, int64_t amount) { return each * amount; }

int64_t Table::AffordableAmount(int64_t purse, int64_t each) { return each > 0 ? purse / each : 0; }

int Table::GetNeedCrystalForResource(int resourceIdx, int64_t amount) {
  if (resourceIdx < 0 || resourceIdx > 3) return 0;
  return PriceOfPacks(Consts::AbilityCode::food + resourceIdx, amount);
}

int Table::GetNeedCrystalForTime(int time) {
  return PriceOfPacks(Consts::AbilityCode::task_speedup, time);
}

Ref<JDBuilding> Table::GetBuildingInfo(int buildingCode, int buildingLevel) {
  return FirstRowWhere(instance->building, buildingCode, buildingLevel);
}

List<Ref<Abilities>> Table::GetBuildingAbilities(int buildingCode, int buildingLevel) {
  auto row = GetBuildingInfo(buildingCode, buildingLevel);
  auto abilities = row->GetAbilities();
  auto power = Make<Abilities>();
  power->code = Consts::AbilityCode::power;
  power->type = Consts::AbilityType::plus;
  power->value = float(row->power);
  abilities.Add(power);
  return abilities;
}

Ref<JDVIP> Table::GetVIPInfo(int vipLevel) {
  return FirstRowWhere(instance->vip, &JDVIP::level, vipLevel);
}

List<Ref<JDTutorial>> Table::GetTutorials(const std::string& view) {
  return RowsWhere(instance->tutorial_v3, &JDTutorial::view, view);
}

int Table::GetNeedPiece(int grade, int level) {
  auto row = FirstRowWhere(instance->upgrade, &JDUpgrade::grade, grade);
  if (!row || level < 0 || level > 4) return 0;
  return List<int>{row->level_1, row->level_2, row->level_3, row->level_4, row->level_5}[level];
}

int Table::GetAllianceLevel(int exp) {
  for (const auto& row : instance->alliance_level)
    if (row->point <= exp) return row->level;
  return 10;
}

int Table::GetAllianceExp(int level) {
  auto row = FirstRowWhere(instance->alliance_level, &JDAllianceLevelData::level, level);
  return row ? row->point : 0;
}

Ref<JDMaster> Table::GetMasterData(int code) {
  return FirstRowWhere(instance->master, &JDMaster::code, code);
}

List<Ref<JDEventPoint>> Table::GetEventPoints(int code) {
  return RowsWhere(instance->event_point, &JDEventPoint::code, code);
}

Ref<JDGainRoute> Table::GetGainRoute(int code) {
  return FirstRowWhere(instance->gain_route, &JDGainRoute::code, code);
}

Ref<JDAbilityData> Table::GetAbilityData(int code) {
  return FirstRowWhere(instance->ability, &JDAbilityData::ability, code);
}

Ref<JDCharmData> Table::GetCharmData(int code) {
  return FirstRowWhere(instance->monster_buff, &JDCharmData::code, code);
}

List<Ref<JDMedalShopData>> Table::GetMedalShopList(int foCode) {
  using Column = int JDMedalShopData::*;
  static const std::map<int, std::array<Column, 3>> columns{
      {Consts::FoCode::shrine_1,
       {&JDMedalShopData::sell_3, &JDMedalShopData::count_3, &JDMedalShopData::cost_3}},
      {Consts::FoCode::shrine_2,
       {&JDMedalShopData::sell_2, &JDMedalShopData::count_2, &JDMedalShopData::cost_2}},
      {Consts::FoCode::shrine_3,
       {&JDMedalShopData::sell_1, &JDMedalShopData::count_1, &JDMedalShopData::cost_1}}};
  auto it = columns.find(foCode);
  if (it == columns.end()) return {};
  auto offers = RowsWhere(instance->medal_shop, it->second[0], 1);
  for (const auto& offer : offers) {
    offer->count = offer.get()->*it->second[1];
    offer->cost = offer.get()->*it->second[2];
  }
  std::stable_sort(offers.begin(), offers.end(),
                   [](const auto& a, const auto& b) { return a.get()->sort < b.get()->sort; });
  return offers;
}

Ref<JDShrine> Table::GetShrineData(int code) {
  return FirstRowWhere(instance->shrine, &JDShrine::code, code);
}

Ref<JDMastery> Table::GetMasteryData(int masteryCode) {
  return FirstRowWhere(instance->mastery, &JDMastery::code, masteryCode);
}

Ref<JDLordLevel> Table::GetLordLevelData(int level) {
  return FirstRowWhere(instance->lord_level, &JDLordLevel::level, level);
}

Ref<JDCvCPointReward> Table::GetCvCPointReward(int level) {
  return FirstRowWhere(instance->cvc_point_reward, &JDCvCPointReward::level, level);
}

Ref<JDCvCPointReward> Table::GetCvCPointAllianceReward(int level) {
  return FirstRowWhere(instance->cvc_point_alliance_reward, &JDCvCPointReward::level, level);
}

Ref<JDCvCPointReward> Table::GetCvCPointContinentReward(int level) {
  return FirstRowWhere(instance->cvc_point_continent_reward, &JDCvCPointReward::level, level);
}

Ref<JDCVCObjects> Table::GetCVCObject(int x, int y) {
  for (const auto& row : instance->cvc_objects)
    if (row->x == x && row->y == y) return row;
  return nullptr;
}

Ref<JDPackage> Table::GetPackage(int code) {
  return FirstRowWhere(instance->pkg, &JDPackage::code, code);
}

Ref<JDDragoLevel> Table::GetDragoLevelData(int level) {
  return FirstRowWhere(instance->drago_level, &JDDragoLevel::level, level);
}

Ref<JDDsaVipBonus> Table::GetDsaLevel(int lv) {
  return FirstRowWhere(instance->dsa_vip_bonus, &JDDsaVipBonus::level, lv);
}

Ref<JDSkin> Table::GetSkinData(int code) {
  return FirstRowWhere(instance->skin, &JDSkin::ability_1, code);
}

Ref<JDSkinEnchantProb> Table::GetSkinEnchantProb(int lv) {
  return instance->skin_enchant_prob.Get(lv);
}

Ref<JDDragoLegendaryBonus> Table::GetDragoLegendaryBonus(int legendaryCnt) {
  return FirstRowWhere(instance->drago_legendary_bonus, &JDDragoLegendaryBonus::legendary,
                       legendaryCnt);
}

Ref<JDDragoStat> Table::GetDragoStat(int ability) {
  return FirstRowWhere(instance->drago_stats, &JDDragoStat::ability_1, ability);
}

Ref<JDStage> Table::GetStageData(int curStage) { return instance->match3_stage.Get(curStage - 1); }

int Table::GetDamage() {
  int damage = 1;
  for (const auto& row : instance->match3_power) {
    if (row->power > Data()->kingdom->power) break;
    damage = row->damage;
  }
  return damage;
}

}  // namespace ostravel
