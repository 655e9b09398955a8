// Values that follow from the fields of the kingdom's records.
#include <algorithm>
#include <cmath>

#include "services/common.h"
#include "state/ability_codes.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/march_codes.h"
#include "state/rows.h"
#include "state/table.h"

namespace ostravel {

using Task = Consts::TaskCode;

Event<> KingdomData::OnChanged;

std::string KingdomData::GetAllianceTag() const {
  return alliance ? "[" + alliance->tag + "] " : "";
}

Ref<TaskData> KingdomData::GetHealTask() const {
  for (const auto& building : buildings) {
    if (building->code != Consts::BuildingCode::hospital) continue;
    const auto& param = building->param;
    if (!param) return nullptr;
    auto seconds = [](const List<List<Ref<NeedsItems>>>& groups) {
      float sum = 0;
      for (const auto& group : groups)
        for (const auto& troop : group)
          if (auto row = Table::GetTroopByCode(troop->code))
            sum += row->heal_time * float(troop->amount);
      return sum;
    };
    // The start is moved back by the time for the troops that are healed already.
    float done = seconds(param->cured), all = done + seconds(param->wounded);
    float faster = Data()->ApplyBoost(Consts::AbilityCode::healing_time_reduced, 1);
    if (all == 0 || faster <= 0) return nullptr;
    auto task = Make<TaskData>();
    task->code = Task::heal;
    task->status = Consts::TaskStatus::run;
    task->started = building->lastHarvested + -double(done / faster);
    task->expectedEnded = task->started + double(all / faster);
    task->time = int(all / faster);
    task->wounded = param->wounded;
    task->cured = param->cured;
    return task;
  }
  return nullptr;
}

bool TaskData::IsBuild() const { return code == Task::build || code == Task::adv_build; }
bool TaskData::IsMarch() const { return code == Task::march || code == Task::march_return; }
bool TaskData::IsSupport(bool onlySupport) const {
  return code == Task::support || (!onlySupport && IsBuildAllianceBuilding());
}
bool TaskData::IsBuildAllianceBuilding() const { return code == Task::build_alliance_building; }
bool TaskData::IsRallyJoined() const { return code == Task::rally_joined; }
bool TaskData::IsRallyMarch() const { return code == Task::rally_march; }
bool TaskData::IsGather() const { return code == Task::gather; }
bool TaskData::IsHeal() const { return code == Task::heal; }

void TroopsData::UpdateSeq() {
  if (auto row = Table::GetTroopByCode(code)) seq = row->seq();
}

void TroopsData::Sum(const List<Ref<TroopsData>>& troops) {
  for (const auto& other : troops) {
    amount += other->amount;
    wounded += other->wounded;
    dead += other->dead;
  }
}

Ref<JDItem> ItemData::jdItem() {
  if (!_jdItem || _jdItem->code != code) _jdItem = Table::GetItemByCode(code);
  return _jdItem;
}

int ItemData::GetSkillLevel() const {
  int sum = 0;
  for (int level : skillLevel) sum += level;
  return sum;
}

bool ItemData::IsUpgradable() {
  auto row = jdItem();
  if (!row) return false;
  if (amount <= 0) return piece > 0 && piece >= Table::GetNeedPiece(row->grade, 0);
  int slots = row->grade == 5 ? 5 : row->grade + 1;
  for (int i = 0; i < slots; i++) {
    int level = skillLevel.Get(i);
    // A skill at its highest level needs no more pieces.
    if (level < Consts::Global::max_treasure_skill_level &&
        piece >= Table::GetNeedPiece(row->grade, level))
      return true;
  }
  return false;
}

std::string AlarmData::GetTitle() const {
  using Alarm = Consts::AlarmType;
  const char* key = type == Alarm::attack    ? "warning_attack_kingdom"
                    : type == Alarm::spy     ? "warning_spy_kingdom"
                    : type == Alarm::support ? "warning_support_kingdom"
                                             : nullptr;
  return key ? Common::GetI2Text(key, kingdom["name"].Str()) : "";
}

std::string AlarmData::GetInfo() const {
  const Json troops = mo["troops"];
  if (!troops) return Common::GetI2Text("num_troops", "???");
  if (type != Consts::AlarmType::attack && type != Consts::AlarmType::support) return "";
  int64_t total = mo["numTotal"].Long();
  for (int i = 0; mo["numTotal"].Long() == 0 && i < troops.Count(); i++)
    total += troops[i]["amount"].Long();
  return Common::GetI2Text("num_troops", Common::ConvertCommaNumber(total));
}

namespace {

Ref<ItemData> ItemFromToken(std::string id, int code, int status, std::string minter,
                            std::string token) {
  auto item = Make<ItemData>();
  item->_id = std::move(id);
  item->code = code;
  item->amount = -status - 10000;
  item->nftId = std::move(minter);
  item->tokenId = std::move(token);
  return item;
}

}  // namespace

Ref<ItemData> NftItemData::item() {
  if (!item_) item_ = ItemFromToken(_id, itemCode, status, mintKingdomId, tokenId);
  return item_;
}

Ref<ItemData> ResourceNftData::item() const {
  return ItemFromToken(_id, itemCode, status, mintKingdomId, std::to_string(tokenId));
}

}  // namespace ostravel
