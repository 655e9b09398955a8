// Values computed from the player's state: bonuses, prices, locks, running tasks.
#include <algorithm>
#include <cmath>

#include "state/ability_codes.h"
#include "state/alliance_records.h"
#include "state/alliance_state.h"
#include "state/chain_state.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/drago_codes.h"
#include "state/item_codes.h"
#include "state/profile_records.h"
#include "state/quest_codes.h"
#include "state/rows.h"
#include "state/table.h"

namespace ostravel {
namespace {

using Ability = Consts::AbilityCode;
using Task = Consts::TaskCode;

// Adds up the bonuses of a value.
struct Sum {
  // Multiplying bonuses are added to each other, not compounded: two of 0.1 give a factor of 1.2,
  // not 1.21. The added amounts go in before the factor, so a base of 100 with plus 20 becomes
  // 144.
  float base, plus = 0, times = 1;
  bool floored = false;

  // The order of calls matters only for types that are neither multi nor plus: each of these
  // replaces the base, so the last one wins. The range test for training costs relies on the codes
  // from infantry to cavalry being consecutive.
  void Add(int code, int type, float value) {
    if (type == Consts::AbilityType::multi)
      times += value;
    else if (type == Consts::AbilityType::plus)
      plus += value;
    else
      base = value;
    // Training costs at least a fifth of the plain price.
    floored |= code == Ability::troops_training_cost ||
               (code >= Ability::infantry_training_cost && code <= Ability::cavalry_training_cost);
  }
  float BoostedValue() const {
    // With reductions of 0.5 and 0.4 the factor would be 0.1, but for training costs it stays at
    // 0.2, so a price of 1000 falls to 200 and no lower.
    float factor = floored ? std::max(times, 0.2f) : times;
    // A base of 0 would swallow every multiplying bonus. In that case the bonus itself is
    // returned: a single 0.25 gives 1 * (1.25 - 1) = 0.25, and no bonus gives 0. HaveBuff depends
    // on this.
    return base + plus == 0 ? (plus + 1) * (factor - 1) : (base + plus) * factor;
  }
};

// Returns null if no entry has the code; with duplicates the earliest in the list wins. The
// entries themselves must not be null.
template <class T>
Ref<T> FirstWithCode(const List<Ref<T>>& list, int code) {
  for (const auto& one : list)
    if (one->code == code) return one;
  return nullptr;
}

// Builds the names of numbered table columns: "pre_", 2 and "_level" give "pre_2_level".
std::string NumberedColumn(const char* name, int i, const char* after = "") {
  return name + std::to_string(i) + after;
}

// Adds the buildings and goods that a building or research row requires.
void AddNeeds(const JDObject& row, NeedsBuildingUpgrade& needs) {
  for (int i = 1; i <= 2; i++) {
    int code = row[NumberedColumn("building_", i)].IntOrThrow();
    // A code of 0 marks an unused column. The loop goes on to the next, so a gap does not hide
    // later requirements.
    if (code == 0) continue;
    auto building = Make<NeedsBuildings>();
    building->code = code;
    building->level = row[NumberedColumn("building_level_", i)].IntOrThrow();
    needs.buildings.Add(building);
  }
  for (int i = 1; i <= 10; i++) {
    int code = row[NumberedColumn("need_code_", i)].IntOrThrow();
    int64_t amount = row[NumberedColumn("need_value_", i)].LongOrThrow();
    // Either a missing code or a zero amount makes the entry void, which keeps "0 of something"
    // out of the requirements.
    if (code == 0 || amount == 0) continue;
    auto item = Make<NeedsItems>();
    item->code = code;
    item->amount = amount;
    needs.items.Add(item);
  }
}

// Rounds up to whole seconds. A factor of 0 changes nothing.
int BoostedTime(int time, float speedFactor) {
  // The factor is a speed, so it divides: 100 seconds at 1.25 become 80, and at 1.5 they become 67
  // rather than 66. The test also keeps a negative factor from giving a negative time.
  return speedFactor > 0 ? int(std::ceil(float(time) / speedFactor)) : time;
}

}  // namespace

// A null drago leaves only the kingdom's bonuses, which apply in both cases.
float DataManager::ApplyBoost(int abilityCode, float baseValue, const Ref<DragoData>& drago) const {
  return ApplyBoost(List<int>{abilityCode}, baseValue,
                    drago ? List<Ref<DragoData>>{drago} : List<Ref<DragoData>>{});
}

// Collects the matching bonuses of the given dragos first and of the kingdom second, then combines
// them once. Through this order a replacing value of the kingdom beats one of a drago. A code that
// is listed twice counts twice, so callers should pass distinct codes. The kingdom itself must be
// loaded.
float DataManager::ApplyBoost(const List<int>& abilityCodes, float baseValue,
                              const List<Ref<DragoData>>& dragos) const {
  Sum sum{baseValue};
  for (int code : abilityCodes)
    for (const auto& drago : dragos) {
      for (const auto& part : drago->parts) {
        const auto& ability = part->ability;
        // The legends bonus raises the part's own ability and takes its type: 0.1 with a bonus of
        // 0.02 counts as 0.12. A part without an ability contributes nothing.
        if (ability && ability->code == code)
          sum.Add(code, ability->type, ability->value + part->legendsBonus);
      }
      for (const auto& bonus : drago->bonus)
        if (bonus->code == code) sum.Add(code, bonus->type, bonus->value);
    }
  // A kingdom without boost data still gets the bonuses of the dragos.
  if (!kingdom->boost) return sum.BoostedValue();
  for (const auto& boost : kingdom->boost->total)
    for (int code : abilityCodes) {
      if (boost.size() < 3 || int(boost[0]) != code) continue;
      // An unlock is a yes or no, so it ends the sum at once: the result is exactly 1, whatever
      // the base and the bonuses added before. IsLockTroops compares against this 1.
      if (int(boost[1]) == Consts::AbilityType::unlock) return 1;
      sum.Add(code, int(boost[1]), boost[2]);
    }
  return sum.BoostedValue();
}

bool DataManager::IsShield() const { return HaveBuff(Ability::kingdom_shield); }

// Works because a base of 0 without any bonus stays 0. Bonuses that cancel each other out, such as
// 0.25 and -0.25, count as no buff.
bool DataManager::HaveBuff(int abilityCode) const { return ApplyBoost(abilityCode, 0) != 0; }

// Finds the ability that unlocks a troop from the digits of its code: the last digit is the tier,
// the hundreds digit the type, counted from 1.
bool DataManager::IsLockTroops(int troopCode) const {
  int tier = troopCode % 10, type = troopCode / 100 % 10;
  // The unlock codes form two separate runs, one from tier 2 and one from tier 6. Within a run
  // each tier takes three consecutive codes, one for each type.
  const auto [first, lowest] = tier > 5 ? std::pair(Ability::t6_1_infantry_unlock, 6)
                                        : std::pair(Ability::t2_infantry_unlock, 2);
  // A code ending in 203 has tier 3 and type 2, so the offset from the first code is 2 - 1 + 3 *
  // (3 - 2) = 4. Inserting a code into either run would shift every later tier.
  return ApplyBoost(first + type - 1 + 3 * (tier - lowest), 0) != 1;
}

int DataManager::GetMaxActionPoint() const {
  // Rounded down, since a bonus can leave a fraction and only whole points count.
  return int(std::floor(ApplyBoost(Ability::max_action_point, Consts::Global::MaxActionPoint)));
}

// Works out the present points from the stored value and the time since then, without changing the
// record. With 10 points, 300 seconds for one point and 1000 seconds gone, 3 are gained and the
// result is 13. Until the record has come the answer is 0.
int DataManager::GetActionPoint() const {
  const auto& points = kingdom->actionPoint;
  if (!points) return 0;
  float rate = ApplyBoost(Ability::action_point_regen, 1 / Consts::Global::ActionPointRegenTime);
  const int most = GetMaxActionPoint();
  // Points above the limit are kept, not cut: 130 stay 130 when the limit is 100, they just stop
  // growing. A rate of 0 must leave here too, because the division below needs a positive one.
  if (points->value >= most || rate <= 0) return points->value;
  // If the clock is behind lastUpdated the difference is negative, and points would be taken away
  // instead of added.
  int64_t elapsed = std::max<int64_t>(GetElapseSec(points->lastUpdated), 0);
  // Divides by the time for one point: multiplying by the rate would lose a point now and then.
  float gained = std::floor(float(elapsed) / (1 / rate));
  return int(std::min(float(most), float(points->value) + gained));
}

// The price for finishing at once: what is missing of each good, plus the time. Goods the player
// has enough of cost nothing, and a surplus of one does not pay for another. needs->time has to be
// filled in before the call.
int DataManager::GetNeedCrystal(const Ref<Needs>& needs) const {
  int64_t sum = 0;
  for (const auto& item : needs->items) {
    int index = item->code - Consts::ResourceCode::food;
    // Only the four resources and the two items below have a price here; any other required item
    // adds nothing to the sum.
    if (index >= 0 && index <= 3) {
      int64_t missing = item->amount - kingdom->resources.Get(index);
      if (missing > 0) sum += Table::GetNeedCrystalForResource(index, missing);
    } else if (item->code == Consts::ItemCode::alliance_badge ||
               item->code == Consts::ItemCode::golden_pillar) {
      int64_t missing = item->amount - GetNumItem(item->code);
      auto row = Table::GetItemByCode(item->code);
      if (missing > 0 && row) sum += Table::TotalPrice(row->cost, missing);
    }
  }
  sum += Table::GetNeedCrystalForTime(needs->time);
  // Summed in 64 bits and capped, so that a huge price cannot wrap round to a negative one.
  return int(std::min<int64_t>(sum, INT32_MAX));
}

// Needs a code and level for which the table has a row. The level is that of the row itself, so to
// show an upgrade the caller passes the level to be reached.
Ref<BuildingUpgradeInfo> DataManager::GetUpgradeBuildingInfo(int buildingCode,
                                                             int buildingLevel) const {
  auto row = Table::GetBuildingInfo(buildingCode, buildingLevel);
  auto info = Make<BuildingUpgradeInfo>();
  info->needs = Make<NeedsBuildingUpgrade>();
  AddNeeds(*row, *info->needs);
  // Must come before the crystals are counted, because the shortened time is part of that price.
  info->needs->time = BoostedTime(row->time, ApplyBoost(Ability::construction_speed, 1));
  info->instantCrystal = GetNeedCrystal(info->needs);
  info->abilities = row->GetAbilities();
  return info;
}

// Describes the next level of a research, or the present one when it is already the highest. The
// status is decided in this order: max_level, in_learning, not_enough_condition, can_learn.
// Missing goods do not change it; they show up only in needs and in the crystal price.
Ref<ResearchInfo> DataManager::GetResearchInfo(int researchCode) const {
  using Status = Consts::ResearchStatus;
  auto known = GetKingdomResearchInfo(researchCode);
  auto info = Make<ResearchInfo>();
  info->level = known ? known->level + 1 : 1;
  info->status = Status::can_learn;
  // The limit is read from the row of level 1, which is used even when the player has not learned
  // anything yet.
  int most = Table::GetResearchInfo(researchCode, 1)->max_level;
  if (known && known->level >= most) {
    info->status = Status::max_level;
    // There is no row above the highest level, so the level goes back: at 10 of 10 the row for 10
    // is read, not 11.
    info->level = most;
  }
  auto row = Table::GetResearchInfo(researchCode, info->level);
  info->needs = Make<NeedsResearchUpgrade>();
  AddNeeds(*row, *info->needs);
  for (int i = 1; i <= 3; i++) {
    int code = (*row)[NumberedColumn("pre_", i)].IntOrThrow();
    if (code == 0) continue;
    auto research = Make<NeedsResearch>();
    research->code = code;
    research->level = (*row)[NumberedColumn("pre_", i, "_level")].IntOrThrow();
    info->needs->pre.Add(research);
  }
  // The dragos on defence speed up research, unlike construction above, which counts the kingdom's
  // bonuses alone.
  float speed = ApplyBoost(List<int>{Ability::research_speed}, 1, GetDefenceDragos());
  info->needs->time = BoostedTime(row->time, speed);
  info->instantCrystal = GetNeedCrystal(info->needs);
  info->abilities = row->GetAbilities();

  // Leaves before the checks below, which would overwrite max_level. Needs and abilities are
  // filled in by now, so they can still be shown.
  if (info->status == Status::max_level) return info;
  // Any research task blocks the others, so this status does not mean that this very code is being
  // learned.
  if (GetResearchTask()) {
    info->status = Status::in_learning;
    return info;
  }
  // The same columns as above, but now for the status: a research that is unknown or below the
  // required level fails it.
  for (int i = 1; i <= 3; i++) {
    int code = (*row)[NumberedColumn("pre_", i)].IntOrThrow();
    if (code == 0) break;
    auto before = GetKingdomResearchInfo(code);
    if (!before || before->level < (*row)[NumberedColumn("pre_", i, "_level")].IntOrThrow())
      info->status = Status::not_enough_condition;
  }
  if (row->building_1 != 0) {
    // The highest building of the kind decides, so a second, lower one does no harm.
    auto building = GetMostLvBuilding(row->building_1);
    if (!building || building->level < row->building_level_1)
      info->status = Status::not_enough_condition;
  }
  return info;
}

// Lists the items that shorten a task: first the player's own for this kind of task, then the
// general ones, and last the general ones for sale. Own rows have a cost of 0 and rows for sale an
// amount of 0, which is how they can be told apart. An item that is owned and for sale appears
// twice.
List<Ref<BoostItemData>> DataManager::GetSpeedItemList(int taskCode) const {
  static const std::map<int, int> own{{Task::build, Ability::task_build_speedup},
                                      {Task::adv_build, Ability::task_build_speedup},
                                      {Task::train, Ability::task_training_speedup},
                                      {Task::research, Ability::task_research_speedup},
                                      {Task::heal, Ability::task_healing_speedup}};
  List<Ref<BoostItemData>> rows;
  auto add = [&](int code, int64_t amount, int cost) {
    auto row = Make<BoostItemData>();
    row->code = code;
    row->amount = amount;
    row->cost = cost;
    rows.Add(row);
  };
  auto owned = [&](int ability) {
    for (const auto& item : Table::itemAbilityList[ability])
      if (int amount = GetNumItem(item->code); amount > 0) add(item->code, amount, 0);
  };
  // A kind of task that is not in the map has no items of its own and gets only the general ones.
  if (auto it = own.find(taskCode); it != own.end()) owned(it->second);
  owned(Ability::task_speedup);
  for (const auto& item : Table::itemAbilityList[Ability::task_speedup])
    add(item->code, 0, item->cost);
  return rows;
}

List<Ref<DragoData>> DataManager::GetDefenceDragos() const {
  List<Ref<DragoData>> found;
  // Dragos without a lair are passed over.
  for (const auto& drago : SessionState<ChainState>()->dragos)
    if (drago->lair && drago->lair->status == Consts::DragoLairStatus::defense) found.Add(drago);
  return found;
}

// Tells whether the work a quest asks for could be started, judged by the tasks of the same kind.
// Without a table row for the quest, a single task of any kind is enough to be busy.
bool DataManager::IsIdle(int questCode) const {
  using Quest = Consts::QuestType;
  auto row = Table::GetQuestByCode(questCode);
  if (!row) return kingdomTasks.empty();
  auto any = [&](auto busy) { return std::any_of(kingdomTasks.begin(), kingdomTasks.end(), busy); };
  switch (row->type) {
    case Quest::build_target:
    case Quest::build:
    case Quest::building_power_up:
    case Quest::build_multi_target:
    case Quest::collect_build:
      return !any([](const auto& t) { return t->IsBuild(); });
    case Quest::research_target:
    case Quest::research:
    case Quest::research_power_up:
    case Quest::collect_research:
      return !any([](const auto& t) {
        // A finished research no longer counts, whereas a training task further down counts for as
        // long as it is in the list.
        return t->code == Task::research && t->status != Consts::TaskStatus::complete;
      });
    case Quest::train_target:
    case Quest::train:
    case Quest::train_start:
    case Quest::train_infantry:
    case Quest::train_ranged:
    case Quest::train_cavalry:
    case Quest::collect_train:
      return !any([](const auto& t) { return t->code == Task::train; });
    case 0:
      return !any([](const auto& t) { return t->status != Consts::TaskStatus::complete; });
    default:
      // Other quests need no builder, researcher or barrack, so no task holds them up.
      return true;
  }
}

// Finds building work in any status; GetBuildingTask is the stricter one and takes only work that
// is running.
Ref<TaskData> DataManager::GetBuildTask(int position) const {
  for (const auto& task : kingdomTasks)
    if (task->IsBuild() && task->param["position"].Int() == position) return task;
  return nullptr;
}

Ref<TaskData> DataManager::GetBuildingTask(int position) const {
  for (const auto& task : kingdomTasks)
    if (task->IsBuild() && task->status == Consts::TaskStatus::run &&
        task->param["position"].Int() == position)
      return task;
  return nullptr;
}

Ref<TaskData> DataManager::GetBuildingInTask(int buildingCode, int position) const {
  // Work on the building itself goes first: while it is being upgraded, that task hides the
  // research or training in it.
  if (auto task = GetBuildingTask(position)) return task;
  int code = buildingCode == Consts::BuildingCode::arcademy  ? Task::research
             : buildingCode == Consts::BuildingCode::barrack ? Task::train
                                                             : 0;
  // The position is not compared here, so every barrack gets the same running training task.
  for (const auto& task : kingdomTasks)
    if (task->code == code && task->status == Consts::TaskStatus::run) return task;
  return nullptr;
}

// Returns the task in any status, a complete one included. Use IsTask to ask whether one is
// running.
Ref<TaskData> DataManager::GetTrainTask() const { return FirstWithCode(kingdomTasks, Task::train); }
Ref<TaskData> DataManager::GetResearchTask() const {
  return FirstWithCode(kingdomTasks, Task::research);
}
Ref<TaskData> DataManager::GetSearchTask() const {
  return FirstWithCode(kingdomTasks, Task::search);
}

bool DataManager::IsTask(int taskCode) const {
  for (const auto& task : kingdomTasks)
    if (task->code == taskCode && task->status == Consts::TaskStatus::run) return true;
  return false;
}

Ref<Buildings> DataManager::GetBuildingInfo(int positionCode) const {
  for (const auto& building : kingdom->buildings)
    if (building->position == positionCode) return building;
  return nullptr;
}

// Null if there is none; at equal levels the one earlier in the list is kept.
Ref<Buildings> DataManager::GetMostLvBuilding(int buildingCode) const {
  Ref<Buildings> best;
  for (const auto& building : kingdom->buildings)
    if (building->code == buildingCode && (!best || building->level > best->level)) best = building;
  return best;
}

int DataManager::GetNumBuildings(int buildingCode) const {
  int count = 0;
  for (const auto& building : kingdom->buildings) count += building->code == buildingCode;
  return count;
}

// Recommends the kind the city has least of. The order in the loop is the priority: the first kind
// that is wholly missing is returned at once, and a tie goes to the earlier one. With 3 farms, 2
// barracks and 2 of each of the others the answer is a barrack.
int DataManager::GetRecommendBuilding() const {
  using Code = Consts::BuildingCode;
  int fewest = 100, result = Code::farm;
  for (int code : {Code::farm, Code::barrack, Code::lumbercamp, Code::quarry, Code::goldmine}) {
    int count = GetNumBuildings(code);
    if (count == 0) return code;
    if (count >= fewest) continue;
    fewest = count;
    result = code;
  }
  return result;
}

// Returns the first free outer position that is already open, or 0 if there is none.
int DataManager::GetEmptyPositionCode() const {
  using Position = Consts::PositionCode;
  for (int position = Position::minOuter; position <= Position::maxOuter; position++) {
    auto row = Table::GetPositionByCode(position);
    // Positions open in steps of five levels: a lockLevel of 2 needs a kingdom of level 10.
    if (row && row->lockLevel * 5 <= kingdom->level && !GetBuildingInfo(position)) return position;
  }
  return 0;
}

Ref<TroopsData> DataManager::GetTroopInfo(int troopCode) const {
  return FirstWithCode(kingdom->troops, troopCode);
}

int DataManager::GetTroopAmount(int troopCode) const {
  auto troop = GetTroopInfo(troopCode);
  return troop ? troop->amount : 0;
}

int64_t DataManager::GetResource(int code) const {
  int index = code - Consts::ResourceCode::food;
  // Codes outside the four resources give 0, so they look like a resource the player has run out
  // of.
  return index >= 0 && index <= 3 ? kingdom->resources.Get(index) : 0;
}

Ref<Research> DataManager::GetKingdomResearchInfo(int code) const {
  return FirstWithCode(kingdom->researches, code);
}

Ref<JDResearch> DataManager::GetKingdomResearchJDInfo(int code) const {
  auto research = GetKingdomResearchInfo(code);
  // The row for the level reached so far, not for the next one as in GetResearchInfo.
  return research ? Table::GetResearchInfo(code, research->level) : nullptr;
}

Ref<AllianceResearchData> DataManager::GetKingdomResearchAllyInfo(int code) const {
  // The list is null until the alliance's researches are known, which counts as having none.
  auto list = SessionState<AllianceState>()->allianceResearchList;
  return list ? FirstWithCode(list->researches, code) : nullptr;
}

Ref<JDResearchAlly> DataManager::GetKingdomResearchAllyJDInfo(int code) const {
  auto research = GetKingdomResearchAllyInfo(code);
  return research ? Table::GetResearchAllyInfo(code, research->level) : nullptr;
}

// Skips entries that are used up, so a result that is not null means the player has at least one.
Ref<ItemData> DataManager::GetItemData(int itemCode) const {
  for (const auto& item : items)
    if (item->code == itemCode && item->amount > 0) return item;
  return nullptr;
}

int DataManager::GetNumItem(int itemCode) const {
  auto item = FirstWithCode(items, itemCode);
  // Capped before the conversion, because a 64-bit amount could turn negative as an int.
  return item ? int(std::min<int64_t>(item->amount, INT32_MAX)) : 0;
}

Ref<ItemData> DataManager::GetTreasureData(int itemCode) const {
  return FirstWithCode(treasures, itemCode);
}

// Counts the pieces of a treasure. A code is its group times 100000 plus a number, and a treasure
// and its pieces share that number, so number 12 of the one group belongs to number 12 of the
// other. Codes of other groups give 0.
int DataManager::GetNumPiece(int itemCode) const {
  using Group = Consts::ItemGroup;
  if (itemCode / 100000 != Group::treasure) return 0;
  return GetNumItem(Group::treasure_piece * 100000 + itemCode % 100000);
}

}  // namespace ostravel
