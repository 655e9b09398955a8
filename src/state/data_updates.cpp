// Changes of the player's state by pushes and replies.
#include <algorithm>

#include "engine/core/loop.h"
#include "services/common.h"
#include "services/native_manager.h"
#include "state/ability_codes.h"
#include "state/alliance_records.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/events.h"
#include "state/goods_state.h"
#include "state/item_codes.h"
#include "state/lists.h"
#include "state/profile_records.h"
#include "state/rows.h"
#include "state/shop_records.h"

namespace ostravel {
namespace {

using Task = Consts::TaskCode;
using Status = Consts::TaskStatus;
using Group = Consts::ItemGroup;

bool IsMapTask(int code) {
  return List<int>{
      Task::march,        Task::gather,      Task::march_return,           Task::support,
      Task::rally_joined, Task::rally_march, Task::build_alliance_building}
      .Contains(code);
}
// Whether the city can have only one task of this kind at a time.
bool IsUniqueTask(int code) {
  return code == Task::train || code == Task::research || code == Task::search;
}

auto BuildingAtPosition(List<Ref<Buildings>>& buildings, int position) {
  return FindFirstIterator(buildings, [&](const auto& one) { return one->position == position; });
}

// The latest push about each task that the state doesn't know yet: on a slow connection, a short
// task may be finished before the reply that starts it has arrived.
struct EarlyTaskPushes : Record {
  List<Ref<TaskData>> tasks;
  void Keep(const Ref<TaskData>& task) {
    Take(task->_id);
    tasks.Add(task);
    constexpr int kMost = 10;
    if (tasks.Count() > kMost) tasks.RemoveAt(0);
  }
  Ref<TaskData> Take(const std::string& id) {
    auto news = FindIteratorById(tasks, id);
    if (news == tasks.end()) return nullptr;
    const Ref<TaskData> task = *news;
    tasks.erase(news);
    return task;
  }
};

int SortOrderOf(const Ref<ItemData>& item) {
  auto row = item->jdItem();
  return row ? row->order : 0;
}

// Whether the bag marks the item as new.
bool KindGetsNewMark(const Ref<ItemData>& item) {
  using Ability = Consts::AbilityCode;
  auto row = item->jdItem();
  const int ability = row ? row->ability_1 : 0;
  return ability == Ability::package_item || ability == Ability::recall_monster ||
         ability == Ability::recruit_T1 || Consts::ItemCode::IsSeasonEventItem(item->code);
}

}  // namespace

// --- tasks

void DataManager::TaskNew(const Ref<TaskData>& task) {
  if (!IsMapTask(task->code) && !task->IsBuild() && !IsUniqueTask(task->code)) return;
  auto& list = IsMapTask(task->code) ? fieldTasks : kingdomTasks;
  // The same task may come with its reply and with a push.
  if (auto same = FindIteratorById(list, task->_id); same != list.end()) {
    *same = task;
    return;
  }
  if (IsUniqueTask(task->code)) {
    auto old = FindFirstIterator(list, [&](const auto& t) { return t->code == task->code; });
    if (old != list.end()) list.erase(old);
  }
  list.Add(task);
  if (auto news = SessionState<EarlyTaskPushes>()->Take(task->_id)) TaskUpdate(news);
}

void DataManager::TaskUpdate(const Ref<TaskData>& task) {
  auto& list = IsMapTask(task->code) ? fieldTasks : kingdomTasks;
  bool done = false;
  if (auto old = FindIteratorById(list, task->_id); old != list.end()) {
    // The end of a task comes with a push and with the reply to what hurried it.
    bool told = *old != task && (*old)->status == Status::complete;
    done = task->status == Status::complete && !told;
    // Finished training and research wait to be claimed.
    bool waits = task->status == Status::complete &&
                 (task->code == Task::train || task->code == Task::research);
    if (task->status == Status::run || waits)
      *old = task;
    else
      list.erase(old);
  } else {
    SessionState<EarlyTaskPushes>()->Keep(task);
  }
  On<TaskUpdated>::Publish({task, done});
}

// --- goods

void DataManager::ResourceUpdate(const Ref<ostravel::ResourceUpdate>& update) {
  auto& resources = kingdom->resources;
  if (!update->values.empty()) {
    if (resources.size() < update->values.size()) resources.resize(update->values.size());
    std::copy(update->values.begin(), update->values.end(), resources.begin());
    return;
  }
  if (update->resourceIdx >= 0 && update->resourceIdx < resources.Count())
    resources[update->resourceIdx] = update->value;
}

void DataManager::CrystalUpdate(const Ref<ostravel::CrystalUpdate>& update) {
  kingdom->crystal = update->value;
  if (update->delta < 0)
    Tracker::Event("use_crystal", {"amount", update->delta, "code", update->code});
  else if (update->delta > 0)
    Tracker::Event("gain_crystal", {"amount", update->delta});
}

void DataManager::PowerUpdate(const Ref<ostravel::PowerUpdate>& update) {
  kingdom->power = update->power;
}

void DataManager::ItemUpdate(const Ref<ostravel::ItemUpdate>& update) {
  updateItem = update;
  const Ref<ItemData>& item = update->item;
  auto goods = SessionState<GoodsState>();
  goods->newsAt = clock::RealNow();
  if (update->delta < 0) goods->takenAt[item->code] = goods->newsAt;

  const int group = Common::GetItemGroup(item->code);
  if (group == Group::treasure_piece) UpdatePieceCount(*item);
  UpsertOrRemoveItem(item);
  if (group == Group::treasure) UpdateTreasure(item);
  if (update->delta > 0 && KindGetsNewMark(item)) {
    newItem++;
    newGainItems[item->code] = false;
  }
  On<ItemUpdated>::Publish({update});
}

// Pieces of a treasure are counted on the treasure, even before it is made.
void DataManager::UpdatePieceCount(const ItemData& pieces) {
  const int treasure = Group::treasure * 100000 + pieces.code % 100000;
  if (!GetTreasureData(treasure)) {
    auto blank = Make<ItemData>();
    blank->code = treasure;
    treasures.Add(blank);
  }
  for (auto* list : {&treasures, &items}) {
    auto whole = FindFirstIterator(*list, [&](const auto& one) { return one->code == treasure; });
    if (whole != list->end()) (*whole)->piece = int(pieces.amount);
  }
}

void DataManager::UpsertOrRemoveItem(const Ref<ItemData>& item) {
  auto known = FindFirstIterator(items, [&](const auto& one) {
    return one->_id == item->_id && (!item->_id.empty() || one->code == item->code);
  });
  if (known != items.end()) {
    (*known)->amount = item->amount;
  } else {
    known = FindFirstIterator(
        items, [&](const auto& one) { return one->code == item->code && one->_id.empty(); });
    if (known != items.end()) *known = item;
  }
  if (known != items.end()) {
    if (item->amount <= 0) items.erase(known);
    return;
  }
  if (item->amount <= 0) return;
  items.Add(item);
  SortItems();
  if (auto row = item->jdItem()) Tracker::GetItemEvent(row->grade);
}

void DataManager::CheckEquipped() {
  for (auto& treasure : treasures) {
    treasure->equipped = false;
    for (const auto& slot : equippedTreasures)
      if (slot->item && slot->item->_id == treasure->_id) treasure->equipped = true;
  }
}

void DataManager::SortItems() { SortBy(items, SortOrderOf); }

void DataManager::UpdateTreasure(const Ref<ItemData>& item) {
  auto old = FindIteratorById(treasures, item->_id);
  if (old != treasures.end()) {
    const Ref<ItemData> before = *old;
    if (before->level < item->level) {
      Tracker::Event(item->level == 5 ? "gear_full" : "gear_master");
      On<TreasureMastered>::Publish({});
    } else {
      int slots = std::min(before->skillLevel.Count(), item->skillLevel.Count());
      for (int i = 0; i < slots; i++)
        if (before->skillLevel[i] < item->skillLevel[i]) Tracker::Event("gear_upgrade");
    }
    item->piece = std::max(item->piece, before->piece);
    *old = item;
  } else {
    auto blank = FindFirstIterator(
        treasures, [&](const auto& one) { return one->code == item->code && one->_id.empty(); });
    if (blank != treasures.end())
      *blank = item;
    else
      treasures.Add(item);
  }
  // The treasure is also in the list of items, where some windows look up its level.
  if (auto own = FindIteratorById(items, item->_id); own != items.end()) *own = item;
  for (auto& slot : equippedTreasures)
    if (slot->item && !item->_id.empty() && slot->item->_id == item->_id) {
      slot->item = item;
      break;
    }
  CheckEquipped();
}

void DataManager::useItem(int code, int64_t amount) {
  using Code = Consts::ItemCode;
  if (code == Code::silver_chest || code == Code::gold_chest || code == Code::platinum_chest)
    return;  // free chests have a red dot of their own
  // Takes from one stack after the other until the amount is reached.
  bool usedUp = false;
  for (int i = 0; i < items.Count() && amount > 0; i++) {
    if (items[i]->code != code || items[i]->amount <= 0) continue;
    int64_t taken = std::min(amount, items[i]->amount);
    items[i]->amount -= taken;
    amount -= taken;
    if (items[i]->amount > 0) continue;
    items.RemoveAt(i--);
    usedUp = true;
  }
  if (usedUp) On<StackUsedUp>::Publish({});
}

// --- troops, wall, buildings, research

void DataManager::TroopUpdate(const Ref<ostravel::TroopUpdate>& update) {
  bool found = false;
  for (auto& troop : kingdom->troops)
    if (troop->code == update->troopCode) {
      troop->amount = update->value;
      found = true;
    }
  if (!found) kingdom->troops.Add(Make<TroopsData>(update->troopCode, update->value));
}

void DataManager::WallUpdate(const Ref<ostravel::WallUpdate>& update) { wall = update->wall; }

void DataManager::BuildNew(const Ref<Buildings>& building) {
  auto old = BuildingAtPosition(kingdom->buildings, building->position);
  if (old != kingdom->buildings.end())
    *old = building;
  else
    kingdom->buildings.Add(building);
  OnBuilding(building->position);
}

void DataManager::BuildUpdate(const Ref<Buildings>& building) {
  auto old = BuildingAtPosition(kingdom->buildings, building->position);
  if (old == kingdom->buildings.end()) return;
  if ((*old)->code == Consts::BuildingCode::castle) kingdom->level = building->level;
  *old = building;
  OnBuilding(building->position);
}

void DataManager::BuildDemolish(int position) {
  auto old = BuildingAtPosition(kingdom->buildings, position);
  if (old == kingdom->buildings.end()) return;
  kingdom->buildings.erase(old);
  OnBuilding(position);
}

void DataManager::ResearchUpdate(const Ref<Research>& research) {
  auto old = FindFirstIterator(kingdom->researches,
                               [&](const auto& one) { return one->code == research->code; });
  if (old != kingdom->researches.end())
    *old = research;
  else
    kingdom->researches.Add(research);
}

// --- counters and points

void DataManager::ReddotUpdate(const Ref<ostravel::ReddotUpdate>& update) {
  if (update->reddotIdx >= 0 && update->reddotIdx < reddots.Count())
    reddots[update->reddotIdx] = update->count;
}

void DataManager::APUpdate(const Ref<ostravel::APUpdate>& update) {
  kingdom->alliancePoint = update->afterAP;
}

void DataManager::VIPUpdate(const Ref<ostravel::VIPUpdate>& update) {
  auto old = kingdom ? kingdom->vip : nullptr;
  if (kingdom && update->vip) kingdom->vip = update->vip;
  On<VIPUpdated>::Publish({old && update->vip && update->vip->level > old->level});
}

void DataManager::BoostUpdate(const List<List<float>>& total) {
  if (!kingdom->boost) kingdom->boost = Make<Boost>();
  kingdom->boost->total = total;
}

void DataManager::ActionPointUpdate(const Ref<ActionPointData>& points) {
  const auto old = std::exchange(kingdom->actionPoint, points);
  if (!old || points->value > old->value) On<ActionPointsGained>::Publish({});
}

void DataManager::DragoActionPointUpdate(const Ref<ActionPointData>& points) {
  kingdom->dragoActionPoint = points;
}

void DataManager::LordLevelUpdate(const Ref<LordLevel>& update) {
  if (!kingdom->lord) kingdom->lord = Make<Lord>();
  kingdom->lord->level = update->newLevel;
  kingdom->lord->point = update->point;
}

void DataManager::LordExpUpdate(const Ref<LordExp>& update) {
  if (!kingdom->lord) kingdom->lord = Make<Lord>();
  kingdom->lord->xp = update->xp;
}

void DataManager::AllianceLevelUpdate(const Ref<AllianceLevelData>& update) {
  auto& alliance = kingdom->alliance;
  if (!alliance || alliance->_id != update->id) return;
  alliance->level = update->level;
  alliance->exp = update->exp;
}

// --- notices

void DataManager::NoticeUpdate(const Ref<NoticeData>& notice) {
  if (auto old = FindIteratorById(noticeList, notice->_id); old != noticeList.end()) {
    notice->show = (*old)->show;
    *old = notice;
    return;
  }
  notice->show = false;
  noticeList.Add(notice);
  OnNoticeUpdate();
}

}  // namespace ostravel
