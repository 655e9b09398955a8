#include "kingdom/hospital.h"

#include <cmath>
#include <utility>

#include "engine/data/mapper.h"
#include "kingdom/building_bubble.h"
#include "kingdom/building_info.h"
#include "kingdom/popup_boost.h"
#include "net/api_city.h"
#include "net/api_kingdom.h"
#include "net/network.h"
#include "services/common.h"
#include "services/core.h"
#include "state/ability_codes.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/table.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(WoundedBatch, Root, _id, list)
FIELDS(NodeHospital, Item, imgBg, txtDesc, slBg, slTime, txtTime, objUnfold, objPanelDetail,
       lstView, info)
FIELDS(PanelRecovery, UI, barCapacity, barTime, txtCapacity, txtTime, lstView)
FIELDS(PopupHospital, KingdomFocusPopup, txtInstantCost, btnInstantHealing, btnSpeedup, goMain)
FIELDS(PopupRecovery, BackPopup, txtInstantCost, btnInstantHealing, btnSpeedup, goMain)

namespace {

constexpr const char* kReplies[] = {"/kingdom/hospital/wounded", "/kingdom/heal/instant",
                                    "/kingdom/heal/speedup"};

Ref<Buildings> HospitalBuilding() {
  return Data()->GetMostLvBuilding(Consts::BuildingCode::hospital);
}

template <class F>
void ForEachTroop(const Wounded& wounded, F f) {
  for (auto& batch : wounded)
    for (auto& entry : batch) f(*entry);
}

// A speed-up moves the start; the push with the hospital's record comes later.
Time StartOf(const HealSpeedUpData& reply) {
  return reply.healStartTime ? reply.healStartTime : Healing::HealStart();
}

// Number of batches, healing and healed.
int HealingAndHealedBatchCount() {
  auto hospital = HospitalBuilding();
  if (!hospital || !hospital->param) return 0;
  return hospital->param->wounded.Count() + hospital->param->cured.Count();
}

float HealingTimeOf(const Wounded& wounded) {
  float time = 0;
  ForEachTroop(wounded, [&](const HospitalData& entry) { time += entry.time; });
  return time;
}

Time After(Time start, float seconds) { return start + double(seconds); }

Ref<WoundedBatch> RowOf(const List<Ref<HospitalData>>& batch) {
  auto row = Make<WoundedBatch>();
  row->list = batch;
  for (auto& troop : batch)
    row->_id += std::to_string(troop->code) + ":" + std::to_string(troop->amount) + " ";
  return row;
}

}  // namespace

// --- one batch

void NodeHospital::SetData(const Ref<Record>& record) {
  const auto before = std::exchange(info, record.As<WoundedBatch>());
  totalWounded = 0;
  totalTime = 0;
  List<Ref<TroopsData>> troops;
  for (auto& entry : info->list) {
    auto troop = Make<TroopsData>(entry->code, int(entry->amount));
    troop->select = troop->amount;
    troops.Add(troop);
    totalWounded += troop->amount;
    totalTime += entry->time;
  }
  if (!info->list.empty()) startTime = info->list[0]->startTime;
  lstView->Set(troops);
  SetExpanded(extended && before && before->_id == info->_id);
  Render();
}

void NodeHospital::Start() {
  AddClick(objUnfold, [this] {
    SetExpanded(!extended);
    if (extended) listView->ScrollToRow(*this);
  });
  EveryFixedFrame(Handler(this, &NodeHospital::Render));
}

void NodeHospital::Render() {
  if (!info) return;
  Time now = Data()->GetServerTime(), end = After(startTime, totalTime);
  bool done = end < now, healing = !done && startTime < now;
  SetImage(imgBg, healing ? "Image/bg/bg_recovery_on" : "Image/bg/bg_recovery_off");
  SetImage(slBg, healing ? "Image/bg/bg_gauge_white" : "Image/bg/bg_gauge_quest");
  SetText(txtDesc, Common::GetI2Text(done      ? "hospital_complete"
                                     : healing ? "hospital_cure"
                                               : "hospital_wait",
                                     Common::ConvertCommaNumber(totalWounded)));
  SetTextColor(txtDesc, healing ? 0x121C2A : 0xC9BCD6);
  SetVisible(slTime, !done);
  if (done) return;
  int64_t left = healing ? Data()->GetRemainSec(end) : int64_t(totalTime);
  slTime->SetValue(healing && totalTime > 0 ? (totalTime - float(left)) / totalTime : 0);
  SetText(txtTime, Common::ConvertSecToTimeString(left));
}

void NodeHospital::SetExpanded(bool unfold) {
  extended = unfold;
  SetVisible(objPanelDetail, extended);
  objUnfold->SetRotation(extended ? 180 : 0);
}

// --- the queue

void PanelRecovery::Start() {
  for (const char* reply : kReplies) Listen(reply, &PanelRecovery::OnWounded);
  Listen("s/building/update", &PanelRecovery::OnBuildingUpdate);
  EveryFixedFrame(Handler(this, &PanelRecovery::UpdateRemainingTime));
  endedTime = Healing::HealStart();
}

void PanelRecovery::OnWounded(const std::string&, const JSONObject& json) {
  if (json["result"].Bool()) Show(*Read<HealSpeedUpData>(json));
}

void PanelRecovery::Show(const HealSpeedUpData& reply) {
  const Wounded& wounded = lstWounded = reply.wounded;
  List<Ref<WoundedBatch>> rows;
  for (auto& batch : wounded) rows.Add(RowOf(batch));
  AddCured(rows);
  lstView->Renew(rows);
  totalWounded = 0;
  ForEachTroop(wounded, [this](const HospitalData& entry) { totalWounded += entry.amount; });
  totalTime = HealingTimeOf(wounded);
  endedTime = After(StartOf(reply), totalTime);
  Render();
}

// Adds healed troops that can be called, including those healed since the last push about the
// hospital.
void PanelRecovery::AddCured(List<Ref<WoundedBatch>>& rows) const {
  auto hospital = HospitalBuilding();
  if (!hospital || !hospital->param) return;
  auto cured = hospital->param->cured;
  const auto& known = hospital->param->wounded;
  for (int i = 0; i < known.Count() - lstWounded.Count(); i++) cured.Add(known[i]);
  for (auto& batch : cured) {
    List<Ref<HospitalData>> healed;
    for (auto& troop : batch) {
      auto entry = Make<HospitalData>();
      entry->code = troop->code;
      entry->amount = troop->amount;
      healed.Add(entry);
    }
    rows.Add(RowOf(healed));
  }
}

void PanelRecovery::OnBuildingUpdate(const std::string&, const JSONObject&) {
  endedTime = After(Healing::HealStart(), totalTime);
}

void PanelRecovery::Render() {
  float room = Data()->ApplyBoost(Consts::AbilityCode::hospital_capacity, 0);
  barCapacity->SetValue(room > 0 ? float(totalWounded) / room : 0);
  SetText(txtCapacity, "<color=#ccffaa>" + Common::ConvertCommaNumber(totalWounded) +
                           "</color> / " + Common::ConvertCommaNumber(int64_t(std::floor(room))));
  UpdateRemainingTime();
}

void PanelRecovery::UpdateRemainingTime() {
  int64_t left = totalTime > 0 ? Data()->GetRemainSec(endedTime) : 0;
  left = std::max<int64_t>(0, left);
  barTime->SetValue(totalTime > 0 ? (totalTime - float(left)) / totalTime : 0);
  SetText(txtTime, Common::ConvertSecToTimeString(left));
}

// --- shared by both windows

Time Healing::HealStart() {
  auto hospital = HospitalBuilding();
  return hospital ? hospital->lastHarvested : Data()->GetServerTime();
}

void Healing::BindSpeedUpButtons(UI& window) {
  // Both windows get all replies about the wounded. After a refusal, too, they show the prices.
  auto heal = [this] { return APIService::HealInstant().AddShownPrice(needGold); };
  window.AddClick(btnInstantHealing,
                  [this, &window, heal] { window.Mutate(goMain, heal, &UI::Render, &UI::Render); });
  window.AddClick(btnSpeedup, [this] {
    if (auto popup = Core::ui()->Popup<PopupBoost>())
      popup->SetHospitalInfo(lstWounded, HealStart());
  });
}

void Healing::FetchWounded(UI& window) {
  batches = HealingAndHealedBatchCount();
  endedTime = HealStart();
  window.Query(goMain, APIService::HospitalWounded, &UI::Render, &UI::Render);
}

void Healing::RefetchWounded() { APIService::HospitalWounded(); }

void Healing::CollectIfTroopsHealed() {
  if (Network::IsInDoubt()) {
    called = false;  // the request may have been lost
    return;
  }
  auto hospital = HospitalBuilding();
  const bool well = hospital && BuildingBubble::HasHealedTroops(*hospital);
  if (well && !called) APIService::HospitalRecover();
  called = well;
}

// A march or an attack may bring more wounded.
void Healing::RefetchIfMoreWounded() {
  const int now = HealingAndHealedBatchCount();
  if (now <= std::exchange(batches, now)) return;
  priced = false;
  RefetchWounded();
}

void Healing::ApplyReply(UI& window, const JSONObject& json) {
  priced = true;
  if (!json["result"].Bool()) return;
  auto reply = Read<HealSpeedUpData>(json);
  lstWounded = reply->wounded;
  totalTime = HealingTimeOf(lstWounded);
  healStartTime = StartOf(*reply);
  endedTime = lstWounded.empty() ? Data()->GetServerTime() : After(healStartTime, totalTime);
  window.Render();
}

void Healing::ShowSpeedUpButtons(bool visible) {
  UI::SetVisible(btnSpeedup, visible);
  UI::SetVisible(btnInstantHealing, visible && priced);
  needGold =
      Table::GetNeedCrystalForTime(int(std::max<int64_t>(0, Data()->GetRemainSec(endedTime))));
  UI::SetText(txtInstantCost, Common::ConvertCommaNumber(needGold));
}

// --- the hospital's window

void PopupHospital::Start() {
  for (const char* reply : kReplies) Listen(reply, &PopupHospital::OnWounded);
  Listen("s/building/update", &PopupHospital::OnBuildingUpdate);
  for (const char* change : {"/kingdom/enter", "/kingdom/hospital/recover"})
    ListenSuccess(change, &PopupHospital::RefetchWoundedList);
  Listen("s/boost/update", &PopupHospital::RefetchWoundedList);
  EveryFixedFrame(Handler(this, &PopupHospital::Render));
  BindSpeedUpButtons(*this);
  FetchWounded(*this);
  KingdomFocusPopup::Start();
}

void PopupHospital::OnBuildingUpdate(const std::string&, const JSONObject&) {
  RefetchIfMoreWounded();
  endedTime = After(HealStart(), totalTime);
}

void PopupHospital::Render() {
  CollectIfTroopsHealed();
  ShowSpeedUpButtons(!lstWounded.empty());
}

// --- the hospital as a dialog

void PopupRecovery::Start() {
  Listen("/kingdom/hospital/wounded", &PopupRecovery::OnWounded);
  Listen("/kingdom/heal/speedup", &PopupRecovery::OnWounded);
  Listen("/kingdom/heal/instant", &PopupRecovery::OnHealInstant);
  Listen("s/building/update", &PopupRecovery::OnBuildingUpdate);
  for (const char* change : {"/kingdom/enter", "/kingdom/hospital/recover"})
    ListenSuccess(change, &PopupRecovery::RefetchWoundedList);
  Listen("s/boost/update", &PopupRecovery::RefetchWoundedList);
  EveryFixedFrame(Handler(this, &PopupRecovery::Render));
  BindSpeedUpButtons(*this);
  FetchWounded(*this);
  Render();
}

void PopupRecovery::OnHealInstant(const JSONObject& json) {
  OnWounded(json);
  if (json["result"].Bool()) Hide();
}

void PopupRecovery::Render() {
  CollectIfTroopsHealed();
  ShowSpeedUpButtons(!lstWounded.empty() && Data()->GetRemainSec(endedTime) >= 0);
}

}  // namespace ostravel
