// What pushes and replies change in the player's state.
#include <algorithm>

#include "engine/core/loop.h"
#include "net/api_account.h"
#include "net/api_items.h"
#include "net/event_manager.h"
#include "services/common.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "services/sound_manager.h"
#include "state/alliance_records.h"
#include "state/city_records.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/goods_state.h"
#include "state/lists.h"
#include "state/profile_records.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/social_records.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

using Task = Consts::TaskCode;
using Status = Consts::TaskStatus;
using Group = Consts::ItemGroup;

bool OnMap(int code) {
  return List<int>{
      Task::march,        Task::gather,      Task::march_return,           Task::support,
      Task::rally_joined, Task::rally_march, Task::build_alliance_building}
      .Contains(code);
}
// Of these the city has one at a time.
bool IsSingle(int code) {
  return code == Task::train || code == Task::research || code == Task::search;
}

auto AtPosition(List<Ref<Buildings>>& buildings, int position) {
  return Where(buildings, [&](const auto& one) { return one->position == position; });
}

int OrderOf(const Ref<ItemData>& item) {
  auto row = item->jdItem();
  return row ? row->order : 0;
}

void Announce(const Ref<TaskData>& task) {
  const Json& param = task->param;
  if (task->IsBuild()) {
    std::string name = Core::res()->GetBuildingName(param["buildingCode"].Int());
    int level = param["level"].Int();
    Core::ui()->AddToast(level == 1 ? Common::GetI2Text("toast_complete_build", name)
                                    : Common::GetI2Text("toast_complete_upgrade", name, level),
                         "Image/Icon/icon100_toastbox_build");
  } else if (task->code == Task::train) {
    Core::sound()->Effect("osv_effect_traning_alarm");
    std::string name = Core::res()->GetTroopName(param["troopCode"].Int());
    Core::ui()->AddToast(Common::GetI2Text("toast_complete_train", name, param["amount"].Long()),
                         "Image/Icon/icon100_toastbox_troop");
  } else if (task->code == Task::research) {
    Core::sound()->Effect("osv_effect_research_alarm");
    std::string name = Core::res()->GetResearchName(param["researchCode"].Int());
    Core::ui()->AddToast(Common::GetI2Text("toast_complete_research", name, param["level"].Int()),
                         "Image/Icon/icon100_toastbox_research");
  }
}

}  // namespace

// --- tasks

void DataManager::TaskNew(const Ref<TaskData>& task) {
  if (!OnMap(task->code) && !task->IsBuild() && !IsSingle(task->code)) return;
  auto& list = OnMap(task->code) ? fieldTasks : kingdomTasks;
  // The same task may come with its reply and with a push.
  if (auto same = WithId(list, task->_id); same != list.end()) {
    *same = task;
    return;
  }
  if (IsSingle(task->code)) {
    auto old = Where(list, [&](const auto& t) { return t->code == task->code; });
    if (old != list.end()) list.erase(old);
  }
  list.Add(task);
}

void DataManager::TaskUpdate(const Ref<TaskData>& task) {
  auto& list = OnMap(task->code) ? fieldTasks : kingdomTasks;
  if (auto old = WithId(list, task->_id); old != list.end()) {
    // The end of a task comes with a push and with the reply to what hurried it.
    bool told = *old != task && (*old)->status == Status::complete;
    if (task->status == Status::complete && !told) Announce(task);
    // Finished training and research wait to be claimed.
    bool waits = task->status == Status::complete &&
                 (task->code == Task::train || task->code == Task::research);
    if (task->status == Status::run || waits)
      *old = task;
    else
      list.erase(old);
  }
  Core::sound()->CheckBgm(0);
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
  using Code = Consts::ItemCode;
  updateItem = update;
  Mine<GoodsState>()->newsAt = clock::RealNow();
  const Ref<ItemData>& item = update->item;
  if (item->code >= Code::crystal_10 && item->code <= Code::crystal_10k)
    APIService::CallbackItemUpdate("callback/itemupdate", item->code, update->delta);

  // The reply to the use must not take it away once more.
  if (update->delta < 0 && usedItem->code == item->code) usedItemGone = true;

  const int group = Common::GetItemGroup(item->code);
  if (group == Group::treasure_piece) CountPieces(*item);
  KeepItem(item);
  if (group == Group::treasure) UpdateTreasure(item);
  if (update->delta > 0) TellGain(*update);
}

// The pieces of a treasure are counted on the treasure.
void DataManager::CountPieces(const ItemData& pieces) {
  const int treasure = Group::treasure * 100000 + pieces.code % 100000;
  for (auto* list : {&treasures, &items}) {
    auto whole = Where(*list, [&](const auto& one) { return one->code == treasure; });
    if (whole != list->end()) (*whole)->piece = int(pieces.amount);
  }
}

void DataManager::KeepItem(const Ref<ItemData>& item) {
  auto known = Where(items, [&](const auto& one) {
    return one->_id == item->_id && (!item->_id.empty() || one->code == item->code);
  });
  if (known != items.end()) {
    (*known)->amount = item->amount;
  } else {
    known =
        Where(items, [&](const auto& one) { return one->code == item->code && one->_id.empty(); });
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

// Some gains count as news; those of an event are told as well.
void DataManager::TellGain(const ostravel::ItemUpdate& update) {
  using Ability = Consts::AbilityCode;
  using Code = Consts::ItemCode;
  static const List<int> collectibles{Code::halloween_candy, Code::christmas_decoration,
                                      Code::anniversary_decoration, Code::anniversary_decoration3,
                                      Code::valentines_chocolate};
  const int code = update.item->code;
  auto row = update.item->jdItem();
  const int ability = row ? row->ability_1 : 0;
  if (ability == Ability::package_item) {
    newItem++;
    EventManager::TriggerEvent("s/pkgitem/new", "/pkgitem/new");
  } else if (ability == Ability::recall_monster || collectibles.Contains(code)) {
    newItem++;
    std::string name = Common::GetI2Text("item_" + std::to_string(code));
    Core::ui()->AddToast(Common::GetI2Text("toast_collect_item", name, update.delta));
  } else if (ability == Ability::recruit_T1) {
    newItem++;
  }
}

void DataManager::SortItems() { SortBy(items, OrderOf); }

void DataManager::UpdateTreasure(const Ref<ItemData>& item) {
  auto old = WithId(treasures, item->_id);
  if (old != treasures.end()) {
    const Ref<ItemData> before = *old;
    if (before->level < item->level) {
      Tracker::Event(item->level == 5 ? "gear_full" : "gear_master");
      Core::sound()->Effect("osv_effect_tresure_master");
    } else {
      int slots = std::min(before->skillLevel.Count(), item->skillLevel.Count());
      for (int i = 0; i < slots; i++)
        if (before->skillLevel[i] < item->skillLevel[i]) Tracker::Event("gear_upgrade");
    }
    item->piece = std::max(item->piece, before->piece);
    *old = item;
  } else {
    auto blank = Where(
        treasures, [&](const auto& one) { return one->code == item->code && one->_id.empty(); });
    if (blank != treasures.end())
      *blank = item;
    else
      treasures.Add(item);
  }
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
    return;  // free chests have a count of their own
  // Where one stack doesn't hold enough, the next gives the rest.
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
  if (usedUp) APIService::ItemList();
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
  auto old = AtPosition(kingdom->buildings, building->position);
  if (old != kingdom->buildings.end())
    *old = building;
  else
    kingdom->buildings.Add(building);
  OnBuilding(building->position);
}

void DataManager::BuildUpdate(const Ref<Buildings>& building) {
  auto old = AtPosition(kingdom->buildings, building->position);
  if (old == kingdom->buildings.end()) return;
  if ((*old)->code == Consts::BuildingCode::castle) kingdom->level = building->level;
  *old = building;
  OnBuilding(building->position);
}

void DataManager::BuildDemolish(int position) {
  auto old = AtPosition(kingdom->buildings, position);
  if (old == kingdom->buildings.end()) return;
  kingdom->buildings.erase(old);
  OnBuilding(position);
}

void DataManager::ResearchUpdate(const Ref<Research>& research) {
  auto old =
      Where(kingdom->researches, [&](const auto& one) { return one->code == research->code; });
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
  Core::sound()->Effect("osv_effect_vip_point");
  if (!kingdom || !update->vip) return;
  if (kingdom->vip && update->vip->level > kingdom->vip->level)
    Core::sound()->Effect("osv_effect_vip_levelup");
  kingdom->vip = update->vip;
}

void DataManager::BoostUpdate(const List<List<float>>& total) {
  if (!kingdom->boost) kingdom->boost = Make<Boost>();
  kingdom->boost->total = total;
}

void DataManager::ActionPointUpdate(const Ref<ActionPointData>& points) {
  if (!kingdom->actionPoint || points->value > kingdom->actionPoint->value)
    Core::sound()->Effect("osv_effect_ap_get");
  kingdom->actionPoint = points;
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
  if (auto old = WithId(noticeList, notice->_id); old != noticeList.end()) {
    notice->show = (*old)->show;
    *old = notice;
    return;
  }
  notice->show = false;
  noticeList.Add(notice);
  OnNoticeUpdate();
}

}  // namespace ostravel
