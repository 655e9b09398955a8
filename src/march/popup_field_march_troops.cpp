// Selection of troops and dragon for a march, with their values.
#include <algorithm>
#include <cmath>

#include "cards/node_drago.h"
#include "engine/data/mapper.h"
#include "march/node_march_troop.h"
#include "march/popup_field_march.h"
#include "net/api_dragons.h"
#include "net/api_march.h"
#include "services/core.h"
#include "state/ability_codes.h"
#include "state/alliance_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/drago_codes.h"
#include "state/field_object.h"
#include "state/march_codes.h"
#include "state/profile_records.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "state/troop_codes.h"
#include "ui/list_view.h"

namespace ostravel {

using March = Consts::MarchType;
using Ability = Consts::AbilityCode;
using Troop = Consts::TroopType;

namespace {

int TypeOf(const TroopsData& troop) {
  auto row = Table::GetTroopByCode(troop.code);
  return row ? row->type : 0;
}

// Adds the abilities of each kind of troops. `infantry` is the infantry's code; those of archers
// and cavalry follow.
void AddAbilityOfType(List<int>& abilities, int infantry, int type) {
  if (type >= Troop::infantry && type <= Troop::cavalry) abilities.Add(infantry + type - 1);
}

}  // namespace

// --- values of the selected troops

Ref<DragoData> PopupFieldMarch::Drago() const { return selectDrago ? selectDrago->data : nullptr; }
std::string PopupFieldMarch::DragoId() const { return Drago() ? Drago()->_id : ""; }

float PopupFieldMarch::Boosted(const List<int>& abilities, float base, bool withDrago) const {
  List<Ref<DragoData>> dragos;
  if (withDrago && Drago()) dragos.Add(Drago());
  return Data()->ApplyBoost(abilities, base, dragos);
}

int PopupFieldMarch::GetTroopsSelect() const {
  int sum = 0;
  for (auto& troop : datas) sum += troop->select;
  return sum;
}

int PopupFieldMarch::GetTroopsTotal() const {
  int sum = 0;
  for (auto& troop : datas) sum += troop->amount;
  return sum;
}

bool PopupFieldMarch::IsFull() const {
  return GetTroopsSelect() == std::min(maxMarchSize, GetTroopsTotal());
}

bool PopupFieldMarch::IsJoiningHunt() const {
  return rallyData && rallyData->marchType == March::attack_monster;
}

int PopupFieldMarch::CalcMaxMarchSize() {
  List<int> abilities{Ability::march_size};
  if (IsJoiningHunt() || obj->IsMonster()) abilities.Add(Ability::troops_size_when_monster);
  int size = int(std::floor(Boosted(abilities, 0)));
  if (roomThere >= 0) size = std::min(size, roomThere);
  NodeMarchTroopsAmount::remain = std::max(0, size - GetTroopsSelect());
  return size;
}

int PopupFieldMarch::ComputeTime() const {
  bool only[] = {false, true, true, true};  // by type
  for (auto& troop : datas) {
    const int type = troop->select > 0 ? TypeOf(*troop) : 0;
    if (type < Troop::infantry || type > Troop::cavalry) continue;
    for (int other = Troop::infantry; other <= Troop::cavalry; other++)
      if (other != type) only[other] = false;
  }
  const auto& own = Data()->kingdom->allianceId;
  const auto& holder = obj->occupied;
  const bool storms = marchType == March::battle && obj->IsKingdom() &&
                      (own.empty() || !holder || holder->allianceId != own);
  const bool drives =
      marchType == March::battle && obj->IsResource() && holder && !holder->id.empty();
  float slowest = 500;
  for (auto& troop : datas) {
    auto row = troop->select > 0 ? Table::GetTroopByCode(troop->code) : nullptr;
    if (!row) continue;
    const int type = row->type;
    List<int> abilities{Ability::troops_speed};
    AddAbilityOfType(abilities, Ability::infantry_speed, type);
    if (type == Troop::infantry && only[type]) abilities.Add(Ability::inf_spd_when_onlyinf);
    if (type == Troop::ranged && only[type]) abilities.Add(Ability::arch_spd_when_onlyarch);
    if (type == Troop::cavalry) {
      if (only[type]) abilities.Add(Ability::cav_spd_when_onlycav);
      if (storms)
        abilities.Add(Ability::cav_spd_when_atkkingdom);
      else if (drives)
        abilities.Add(Ability::cav_spd_when_atkgathering);
    }
    if (obj->IsMonster()) abilities.Add(Ability::troops_spd_when_monster);
    slowest = std::min(slowest, Boosted(abilities, float(row->speed)));
  }
  const int time = slowest > 0 ? int(std::floor(float(distance) / (slowest / 100))) : 0;
  // The leader's bonus applies to the whole rally.
  return IsStartingRally()
             ? int(float(time) / (1 + Boosted({Ability::troops_spd_when_rally}, 0, false)))
             : time;
}

bool PopupFieldMarch::ArrivesTooLate() const {
  constexpr int kOnItsWay = 2;  // seconds for the request itself
  return rallyData && rallyData->endTime && GetTroopsSelect() > 0 &&
         float(ComputeTime() + kOnItsWay) > Data()->GetRemainMS(rallyData->endTime);
}

int PopupFieldMarch::ComputeCarry() const {
  float sum = 0;
  for (auto& troop : datas) {
    auto row = troop->select > 0 ? Table::GetTroopByCode(troop->code) : nullptr;
    if (!row) continue;
    List<int> abilities{Ability::troops_storage};
    AddAbilityOfType(abilities, Ability::infantry_storage, row->type);
    sum += Boosted(abilities, row->carry) * float(troop->select);
  }
  return int(std::floor(sum));
}

// --- selection

// Sorts the troops. For gathering, the weakest come first, since they carry as much as the best;
// otherwise the best come first.
void PopupFieldMarch::SortTroopsForMarchType() {
  const bool gathers = marchType == March::gather;
  List<std::pair<std::pair<int, int>, Ref<TroopsData>>> keyed;
  for (auto& troop : datas) {
    const int tier = troop->code % 10;
    keyed.Add({{gathers ? tier : -tier, troop->code / 10}, troop});
  }
  std::stable_sort(keyed.begin(), keyed.end(),
                   [](const auto& a, const auto& b) { return a.first < b.first; });
  for (int i = 0; i < datas.Count(); i++) datas[i] = keyed[i].second;
}

void PopupFieldMarch::ShowTroops() {
  lstTroops->Renew(datas);
  lstTroopsAmount->Renew(datas);
  NodeMarchTroopsAmount::remain = std::max(0, maxMarchSize - GetTroopsSelect());
}

// Selects troops. For a field, selects only as many as can carry its content, unless the player
// wants all.
void PopupFieldMarch::Fill(bool forceMax) {
  constexpr int kSpare = 50;
  if (!forceMax && isInitFill) return;
  isInitFill = isInitFill || !datas.empty();  // waits until there are troops at home
  const bool measures = !forceMax && obj->IsResource() && marchType == March::gather;
  int need = measures ? int(std::ceil(obj->param["value"].Float())) + kSpare : 0;
  int total = 0;
  for (auto& troop : datas) {
    int chosen = std::max(0, std::min(troop->amount, maxMarchSize - total));
    if (measures) {
      if (need <= 0) continue;
      auto row = Table::GetTroopByCode(troop->code);
      List<int> abilities{Ability::troops_storage};
      AddAbilityOfType(abilities, Ability::infantry_storage, row ? row->type : 0);
      const float each = Boosted(abilities, row ? row->carry : 0, false);
      const int load = int(std::floor(each * float(chosen)));
      if (load < need) {
        need -= load;
      } else {
        chosen = int(std::ceil(float(need) / each));
        need = 0;
      }
    }
    troop->select = chosen;
    total += chosen;
  }
  ShowTroops();
}

void PopupFieldMarch::Empty() {
  for (auto& troop : datas) troop->select = 0;
  ShowTroops();
}

void PopupFieldMarch::ToggleMinMax() {
  IsFull() ? Empty() : Fill(true);
  Render();
}

// If fewer troops are allowed than before, reduces the last ones in the list.
void PopupFieldMarch::LimitTroops() {
  int over = GetTroopsSelect() - std::max(0, maxMarchSize);
  for (int i = datas.Count() - 1; i >= 0 && over > 0; i--) {
    const int stay = std::min(over, datas[i]->select);
    datas[i]->select -= stay;
    over -= stay;
  }
  ShowTroops();
}

void PopupFieldMarch::TogglePreset(int index) {
  if (tabIdx >= 0) SetVisible(objTab[tabIdx], false);
  preTabIdx = tabIdx;
  tabIdx = index;
  if (tabIdx == preTabIdx || tabIdx >= saveTroops.Count()) {
    tabIdx = preTabIdx = -1;
    return SetVisible(btnSave, false);
  }
  SetVisible(btnSave, true);
  auto& page = saveTroops[tabIdx];
  if (!page.empty()) {
    int room = std::max(0, maxMarchSize);
    for (auto& saved : page) {
      saved->amount = std::min(saved->amount, room);
      room -= saved->amount;
    }
    for (auto& troop : datas) {
      troop->select = 0;
      for (auto& saved : page)
        if (saved->code == troop->code) troop->select = std::min(saved->amount, troop->amount);
    }
  }
  SortTroopsForMarchType();
  ShowTroops();
  Render();
  SetVisible(objTab[tabIdx], true);
}

// Stores the selection at once, so that it is there when the player returns to this page before the
// reply comes.
void PopupFieldMarch::SavePreset() {
  Mutate(
      btnSave, [this] { return APIService::MarchSave(tabIdx, datas); },
      &PopupFieldMarch::ReadPresets, &PopupFieldMarch::FetchMarchInfo);
  if (tabIdx >= saveTroops.Count()) saveTroops.resize(size_t(tabIdx) + 1);
  auto& page = saveTroops[tabIdx];
  page.clear();
  for (auto& troop : datas)
    if (troop->select > 0) page.Add(Make<TroopsData>(troop->code, troop->select));
}

void PopupFieldMarch::ReadPresets(const JSONObject& json) {
  saveTroops = ReadList<List<Ref<TroopsData>>>(json["saveTroops"]);
}

// --- the dragon

void PopupFieldMarch::ShowTroopsOrDragosTab(int index) {
  if (index == mSelectTabIdx) return;
  mSelectTabPreIdx = std::exchange(mSelectTabIdx, index);
  SetVisible(objSelectTab[mSelectTabPreIdx], false);
  SetVisible(objSelectTab[mSelectTabIdx], true);
  const bool drago = index == 1;
  SetVisible(panelTroop, !drago);
  SetVisible(panelDrago, drago);
  if (!drago) return;
  Query(
      panelDrago, [] { return APIService::GetDragoLairList(); }, nullptr);
}

void PopupFieldMarch::OnDragoList(const JSONObject& json) {
  dragos = ReadList<Ref<DragoData>>(json["dragos"]);
  List<Ref<DragoData>> ready;
  for (auto& drago : dragos)
    if (drago->lair && drago->lair->status == Consts::DragoLairStatus::joined) ready.Add(drago);
  lstDrago->Renew(ready);
}

void PopupFieldMarch::ToggleDrago() {
  auto drago = lstDrago->selectedItem ? lstDrago->selectedItem->GetData<DragoData>() : nullptr;
  if (!drago) return;
  drago->_id == DragoId() ? RemoveDrago(drago) : AddDrago(drago);
}

void PopupFieldMarch::AddDrago(const Ref<DragoData>& drago) {
  RemoveDragoCard();
  // As high as the troops beside it; the card's signs reach beyond it.
  constexpr Vec2 kPlace{78, 100};
  constexpr float kCard = 82;
  Node* place = Node::Create("drago", traContent.get());
  place->SetSize(kPlace);
  place->SetSiblingIndex(0);
  selectDrago = Core::res()->Instant<NodeDrago>(Ptr<Node>(place));
  selectDrago->SetData(drago);
  selectDrago->node()->SetScale(kCard / selectDrago->node()->size().y);
  selectDrago->SetCancelCallback(
      Callback<Ref<DragoData>>(this, [this](Ref<DragoData> gone) { RemoveDrago(gone); }));
  maxMarchSize = CalcMaxMarchSize();
  LimitTroops();
  Render();
}

void PopupFieldMarch::RemoveDrago(const Ref<DragoData>& drago) {
  auto row = dynamic_cast<NodeDrago*>(lstDrago->selectedItem.get());
  const bool other = row && row->data && drago && row->data->_id != drago->_id;
  RemoveDragoCard();
  if (!other) lstDrago->Unselect();
  maxMarchSize = CalcMaxMarchSize();
  LimitTroops();
  Render();
}

void PopupFieldMarch::RemoveDragoCard() {
  if (selectDrago) selectDrago->node()->parent()->Destroy();
  selectDrago = nullptr;
}

}  // namespace ostravel
