#include "march/popup_field_march.h"

#include <algorithm>
#include <cmath>

#include "chain/node_drago.h"
#include "engine/data/mapper.h"
#include "field/field_object.h"
#include "field/panel_area.h"
#include "field/panel_target_info.h"
#include "march/node_march_troop.h"
#include "net/api_service.h"
#include "services/common.h"
#include "services/core.h"
#include "services/resource_manager.h"
#include "services/sound_manager.h"
#include "state/alliance_records.h"
#include "state/city_records.h"
#include "state/codes.h"
#include "state/data_manager.h"
#include "state/profile_records.h"
#include "state/rows.h"
#include "state/table.h"
#include "tutorial/simulation.h"
#include "tutorial/tutorial_control.h"
#include "ui/controls.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelResourceInfo, UI, txtDesc, txtRemain, imgRemain, imgIcon)
FIELDS(PopupFieldMarch, MainPopup, btnBack, objTopTab, objSelectTab, panelResource, panelLocation,
       panelMonster, panelCharm, panelRally, panelSupport, panelTroop, panelDrago, lstDrago,
       traContent, txtRallyTroops, txtSupportTroops, txtTitle, barRallyTroops, barSupportTroops,
       btnSave, objTabText, objTab, lstTroops, lstTroopsAmount, btnAmount, txtTime, txtRallyTime,
       txtMinMax, txtBtnMarch, txtAP, btnMinMax, btnMarch, btnRally, btnRallyTime, panelCarry,
       panelAP, panelDragoAP, panelInput, txtMessage, txtMarch, txtCarry, txtTroops, txtDragoAp)
FIELDS(PopupRally, BackPopup, btnCheckBoxes, goCheckBtns, btnOK)

using March = Consts::MarchType;
using Ability = Consts::AbilityCode;
using Troop = Consts::TroopType;
using Fo = Consts::FoCode;

namespace {

bool IsField(const FieldObject& fo) { return fo.IsResource() || fo.IsAllianceResource(); }
bool IsSite(const FieldObject& fo) {
  return fo.IsShrine() || fo.IsParliament() || fo.IsCVCBuilding();
}
int TypeOf(const TroopsData& troop) {
  auto row = Table::GetTroopByCode(troop.code);
  return row ? row->type : 0;
}
std::string Red(const std::string& text) { return "<color=#ff0000>" + text + "</color>"; }

// An ability that only one kind of troops has, by the one of the infantry; those of archers and
// riders follow it.
void AddOwn(List<int>& abilities, int infantry, int type) {
  if (type >= Troop::infantry && type <= Troop::cavalry) abilities.Add(infantry + type - 1);
}

// Also where a refusal has no words of its own the player hears of it. What the server needs first
// opens a window.
void TellRefusal(const JSONObject& json) {
  const std::string code = json["err"]["code"].Str();
  if (!code.starts_with("need_") && !UIManager::HasWords(code))
    Core::ui()->AddErrorToast("unknown");
}

}  // namespace

// --- a field

void PanelResourceInfo::Set(const Ref<FieldObject>& object) {
  fo = object;
  Render();
}

void PanelResourceInfo::Render() {
  if (!fo) return;
  resource = Table::GetFieldObjectByCode(fo->code, fo->level);
  const int64_t left = fo->param["value"].Long(), whole = resource ? resource->production : left;
  SetText(txtDesc, Common::GetI2Text("fo_desc_" + std::to_string(fo->code)));
  SetText(txtRemain, Common::ConvertCommaNumber(left) + "/" + Common::ConvertCommaNumber(whole));
  SetGauge(imgRemain, whole > 0 ? float(left) / float(whole) : 0);
  const int index = fo->IsAllianceResource() ? fo->code % 100 - 7 : fo->code % 10 - 1;
  SetImage(imgIcon, Core::res()->GetResourceSpr(index));
}

// --- opening

void PopupFieldMarch::SetRallyJoin(const Ref<FieldObject>& object,
                                   const Ref<AllianceBattleData>& rally) {
  rallyData = rally;
  Set(object, false);
}

void PopupFieldMarch::SetHelp(const Ref<FieldObject>& object) {
  isHelp = true;
  Set(object, false);
}

void PopupFieldMarch::Set(const Ref<FieldObject>& object, bool rally) {
  isRally = rally;
  frame = Find<UIPage>();
  if (frame) frame->SetVisible(false);
  Turn(object->FromMap());
  SetVisible(panelRally, false);
  SetVisible(panelSupport, false);
  ShowPanel(panelCarry);
  RenderTitle();
  PlaySound();
  if (obj->level > 0) return AskServer();
  // The first lesson's monster lives here alone: fifty spearmen are ready for it.
  auto told = Json::Object();
  told.Set("result", true)
      .Set("tutorial", true)
      .Set("fo", Write(obj))
      .Set("marchType", March::attack_monster)
      .Set("distance", 1)
      .Set("numMaxTroops", -1);
  OnMarchInfo(told);
}

void PopupFieldMarch::Turn(const Ref<FieldObject>& target) {
  obj = target;
  obj->Focus();
  SetVisible(panelCharm, obj->IsCharm());
  SetVisible(panelMonster, obj->IsMonster());
  SetVisible(panelResource, IsField(*obj));
  panelLocation->Set(obj);
}

void PopupFieldMarch::AskServer() {
  auto question = [this] {
    APIService::MarchInfo(DataManager::instance->kingdom->fieldObjectId, obj->loc,
                          rallyData ? std::optional(rallyData->_id) : std::nullopt);
  };
  Ask(march["result"].Bool() ? nullptr : panelTroop, question, &PopupFieldMarch::OnMarchInfo);
}

void PopupFieldMarch::PlaySound() const {
  if (obj->IsMonster()) return Core::sound()->Effect("osv_effect_monster_click");
  static const char* const kFields[] = {"fieldfarm",     "fieldlumbermil", "fieldqurry",
                                        "fieldgoldmine", "crystalmine",    "crystalmine"};
  for (int first : {Fo::mine_food, Fo::bf_mine_food, Fo::cvc_mine_food})
    if (int kind = obj->code - first; obj->IsResource() && kind >= 0 && kind < 6)
      Core::sound()->Effect(std::string("osv_effect_") + kFields[kind] + "_click");
}

void PopupFieldMarch::Start() {
  Listen("/field/march/save", &PopupFieldMarch::OnMarchSave);
  Listen("s/task/update", &PopupFieldMarch::OnTaskUpdate);
  for (const char* news : {"s/task/new", "/kingdom/task/all"})
    Listen(news, &PopupFieldMarch::CloseIfGone);
  Listen("s/actionPoint/update", &PopupFieldMarch::Render);
  Listen("s/alliance/own", &PopupFieldMarch::AskServer);
  AddClick(btnBack, [this] { Close(); });
  for (int i = 0; i < objTopTab.Count(); i++)
    AddClick(objTopTab[i], [this, i] { SelectTopTab(i); });
  for (int i = 0; i < objTabText.Count(); i++)
    AddClick(objTabText[i], [this, i] { SelectPage(i); });
  AddClick(btnSave, [this] { APIService::MarchSave(tabIdx, datas); });
  AddClick(btnMinMax, &PopupFieldMarch::ToggleMinMax);
  AddClick(btnMarch, &PopupFieldMarch::MarchStart);
  AddClick(btnRally, &PopupFieldMarch::OnClickRally);
  AddClick(btnRallyTime, &PopupFieldMarch::OnClickRallyTime);
  lstDrago->SetHandler(Handler(this, &PopupFieldMarch::ChooseDrago));
  lstTroopsAmount->SetHandler(Handler(this, [this] {
    lstTroops->Renew(datas);
    Render();
  }));
  for (int i = 0; i < objSelectTab.Count(); i++) SetVisible(objSelectTab[i], i == mSelectTabIdx);
  SetVisible(panelTroop, true);
  SetVisible(panelDrago, false);
  SetVisible(btnSave, false);
  Render();
}

void PopupFieldMarch::Hide() {
  if (node()->destroyed()) return;
  if (question) question->Hide();  // what it asks about is over
  if (frame) frame->SetVisible(true);
  if (obj) obj->Unfocus();
  MainPopup::Hide();
}

// --- what the server says

bool PopupFieldMarch::IsGone(const JSONObject& json) {
  const std::string refused = json["err"]["code"].Str();
  return refused == "cant_find" || refused == "not_exist_fo";
}

void PopupFieldMarch::OnMarchInfo(const JSONObject& json) {
  if (IsGone(json)) return Close();
  auto told = Read<FieldObject>(json["fo"]);
  if (!json["result"].Bool() || !told) {
    if (march["result"].Bool()) return;
    TellRefusal(json);
    return Close();  // there is nothing to choose from
  }
  if (isHelp && json["marchType"].Int() == March::battle) {
    Core::ui()->AddErrorToast("no_friend");  // one of the two has left the alliance
    return Close();
  }
  auto target = told->FromMap();
  if (target == told && told->_id == obj->_id && told->loc == obj->loc)
    obj->Update(told);  // too far away for the map to know
  else if (target != obj)
    Turn(target);
  march = json;
  if (marchType == -1) marchType = json["marchType"].Int();
  saveTroops = ReadList<List<Ref<TroopsData>>>(json["saveTroops"]);
  numMarch = json["numMarch"].Int() + 1;
  numMarchLimit = int(std::floor(DataManager::instance->ApplyBoost(Ability::march_limit, 0)));
  maxMarchSize = CalcMaxMarchSize();
  const int most = json.Has("numMaxTroops") ? json["numMaxTroops"].Int() : -1;
  const bool garrison = marchType == March::support && IsSite(*obj);
  if (most >= 0 && !garrison) maxMarchSize = std::min(maxMarchSize, most);
  distance = json["distance"].Int();
  ShowCapacity(json);

  auto home = ReadList<Ref<TroopsData>>(json["troops"]);
  if (json["tutorial"].Bool()) home = {Make<TroopsData>(Consts::TroopCode::militia, 50)};
  List<Ref<TroopsData>> rows;
  for (auto& troop : home) {
    if (!troop || troop->amount < 1) continue;
    troop->UpdateSeq();
    for (auto& before : datas)
      if (before->code == troop->code) troop->select = std::min(before->select, troop->amount);
    rows.Add(troop);
  }
  datas = rows;
  SortTroops();
  LimitTroops();
  if (selectDrago) AddDrago(selectDrago->data);
  Fill(false);
  RenderMonster(json);
  Render();
  RenderTitle();
}

void PopupFieldMarch::ShowCapacity(const JSONObject& json) {
  const int64_t now = json["currentTroops"].Long(), most = json["maxTroops"].Long();
  const float share = most > 0 ? std::min(1.f, float(now) / float(most)) : 0;
  const std::string text = Common::ConvertCommaNumber(now) + "/" + Common::ConvertCommaNumber(most);
  SetVisible(panelRally, marchType == March::rally_join);
  SetVisible(panelSupport, marchType == March::support);
  const bool rally = marchType == March::rally_join;
  SetText(rally ? txtRallyTroops : txtSupportTroops, text);
  SetGauge(rally ? barRallyTroops : barSupportTroops, share);
}

void PopupFieldMarch::OnTaskUpdate(const std::string&, const JSONObject& json) {
  // Somebody came home, and can go again.
  if (json["code"].Int() == Consts::TaskCode::march_return && obj && obj->level > 0) AskServer();
}

// --- what the chosen troops can do

Ref<DragoData> PopupFieldMarch::Drago() const { return selectDrago ? selectDrago->data : nullptr; }
std::string PopupFieldMarch::DragoId() const { return Drago() ? Drago()->_id : ""; }

float PopupFieldMarch::Boosted(const List<int>& abilities, float base, bool withDrago) const {
  List<Ref<DragoData>> dragos;
  if (withDrago && Drago()) dragos.Add(Drago());
  return DataManager::instance->ApplyBoost(abilities, base, dragos);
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

bool PopupFieldMarch::JoinsHunt() const {
  return rallyData && rallyData->marchType == March::attack_monster;
}

int PopupFieldMarch::CalcMaxMarchSize() {
  List<int> abilities{Ability::march_size};
  if (JoinsHunt() || obj->IsMonster()) abilities.Add(Ability::troops_size_when_monster);
  const int size = int(std::floor(Boosted(abilities, 0)));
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
  const auto& own = DataManager::instance->kingdom->allianceId;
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
    AddOwn(abilities, Ability::infantry_speed, type);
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
  return slowest > 0 ? int(std::floor(float(distance) / (slowest / 100))) : 0;
}

int PopupFieldMarch::ComputeCarry() const {
  float sum = 0;
  for (auto& troop : datas) {
    auto row = troop->select > 0 ? Table::GetTroopByCode(troop->code) : nullptr;
    if (!row) continue;
    List<int> abilities{Ability::troops_storage};
    AddOwn(abilities, Ability::infantry_storage, row->type);
    sum += Boosted(abilities, row->carry) * float(troop->select);
  }
  return int(std::floor(sum));
}

// --- choosing troops

// The weakest carry as much as the best: they gather. Everywhere else the best come first.
void PopupFieldMarch::SortTroops() {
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

// A field needs only as many as can carry what is there. The rest stays at home, unless the player
// wants all of them to go.
void PopupFieldMarch::Fill(bool forceMax) {
  constexpr int kSpare = 50;
  if (!forceMax && isInitFill) return;
  isInitFill = isInitFill || !datas.empty();  // whoever opened it too early sees them come home
  const bool measures = !forceMax && obj->IsResource() && marchType == March::gather;
  int need = measures ? int(std::ceil(obj->param["value"].Float())) + kSpare : 0;
  int total = 0;
  for (auto& troop : datas) {
    int chosen = std::max(0, std::min(troop->amount, maxMarchSize - total));
    if (measures) {
      if (need <= 0) continue;
      auto row = Table::GetTroopByCode(troop->code);
      List<int> abilities{Ability::troops_storage};
      AddOwn(abilities, Ability::infantry_storage, row ? row->type : 0);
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

// When fewer can go than before, the last ones stay at home.
void PopupFieldMarch::LimitTroops() {
  int over = GetTroopsSelect() - std::max(0, maxMarchSize);
  for (int i = datas.Count() - 1; i >= 0 && over > 0; i--) {
    const int stay = std::min(over, datas[i]->select);
    datas[i]->select -= stay;
    over -= stay;
  }
  ShowTroops();
}

void PopupFieldMarch::SelectPage(int index) {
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
  SortTroops();
  ShowTroops();
  Render();
  SetVisible(objTab[tabIdx], true);
}

void PopupFieldMarch::OnMarchSave(const std::string&, const JSONObject& json) {
  if (json["result"].Bool()) saveTroops = ReadList<List<Ref<TroopsData>>>(json["saveTroops"]);
}

// --- the dragon

void PopupFieldMarch::SelectTopTab(int index) {
  if (index == mSelectTabIdx) return;
  mSelectTabPreIdx = std::exchange(mSelectTabIdx, index);
  SetVisible(objSelectTab[mSelectTabPreIdx], false);
  SetVisible(objSelectTab[mSelectTabIdx], true);
  const bool drago = index == 1;
  SetVisible(panelTroop, !drago);
  SetVisible(panelDrago, drago);
  if (!drago) return;
  Ask(
      panelDrago, [] { APIService::GetDragoLairList(); }, &PopupFieldMarch::OnDragoList);
}

void PopupFieldMarch::OnDragoList(const JSONObject& json) {
  if (!json["result"].Bool()) return;
  dragos = ReadList<Ref<DragoData>>(json["dragos"]);
  List<Ref<DragoData>> ready;
  for (auto& drago : dragos)
    if (drago->lair && drago->lair->status == Consts::DragoLairStatus::joined) ready.Add(drago);
  lstDrago->Renew(ready);
}

void PopupFieldMarch::ChooseDrago() {
  auto drago = lstDrago->selectedItem ? lstDrago->selectedItem->GetData<DragoData>() : nullptr;
  if (!drago) return;
  drago->_id == DragoId() ? RemoveDrago(drago) : AddDrago(drago);
}

void PopupFieldMarch::AddDrago(const Ref<DragoData>& drago) {
  TakeOffDrago();
  selectDrago = Core::res()->Instant<NodeDrago>(traContent);
  selectDrago->SetData(drago);
  selectDrago->node()->SetSiblingIndex(0);
  selectDrago->SetCancelCallback(
      Callback<Ref<DragoData>>(this, [this](Ref<DragoData> gone) { RemoveDrago(gone); }));
  maxMarchSize = CalcMaxMarchSize();
  LimitTroops();
  Render();
}

void PopupFieldMarch::RemoveDrago(const Ref<DragoData>& drago) {
  auto row = dynamic_cast<NodeDrago*>(lstDrago->selectedItem.get());
  const bool other = row && row->data && drago && row->data->_id != drago->_id;
  TakeOffDrago();
  if (!other) lstDrago->Unselect();
  maxMarchSize = CalcMaxMarchSize();
  LimitTroops();
  Render();
}

void PopupFieldMarch::TakeOffDrago() {
  if (selectDrago) selectDrago->node()->Destroy();
  selectDrago = nullptr;
}

// --- drawing

bool PopupFieldMarch::IsFriendly() const {
  auto me = DataManager::instance->kingdom;
  auto same = [](const std::string& a, const std::string& b) { return !a.empty() && a == b; };
  if (IsSite(*obj)) {
    const Json siege = obj->param["siege"];
    if (!siege) return false;
    return obj->IsBFShrine() || obj->IsCVCBuilding() ? siege["worldId"].Int() == me->worldId
                                                     : same(siege["_id"].Str(), me->allianceId);
  }
  if (obj->IsBFBuilding()) return obj->GetSiegeWorld() != 0 && obj->GetSiegeWorld() == me->worldId;
  return obj->occupied && same(obj->occupied->allianceId, me->allianceId);
}

void PopupFieldMarch::RenderTitle() {
  std::string key;
  if (obj->IsMonster()) {
    key = "MONSTER_ATTACK";
  } else if (IsField(*obj) || obj->IsCharm()) {
    key = obj->IsResource() && marchType == March::battle ? "ATTACK" : "GATHERING";
  } else if (obj->IsKingdom() || IsSite(*obj) || obj->IsAllianceBuilding() || obj->IsBFBuilding()) {
    key = isRally ? "RALLY" : "ATTACK";
    if (IsFriendly() || isHelp) key = obj->IsKingdom() && JoinsHunt() ? "RALLY" : "Support";
  }
  if (!key.empty()) SetText(txtTitle, Common::GetI2Text(key));
}

void PopupFieldMarch::Render() {
  if (!obj) return;
  RenderTarget();
  const int chosen = GetTroopsSelect();
  const std::string marches = std::to_string(numMarch);
  SetText(txtMarch, (numMarch > numMarchLimit ? Red(marches) : marches) + " / " +
                        std::to_string(numMarchLimit));
  SetText(txtCarry, ComputeCarry());
  SetText(txtTime, Common::ConvertSecToTimeString(ComputeTime()));
  SetText(txtTroops, Common::ConvertCommaNumber(chosen) + " / <color=#ffffff>" +
                         Common::ConvertCommaNumber(maxMarchSize) + "</color>");
  SetText(txtMinMax, Common::GetI2Text(chosen > 0 && IsFull() ? "empty" : "MAX"));
}

void PopupFieldMarch::RenderTarget() {
  bool rallies = isRally;
  if (obj->IsMonster()) {
    panelMonster->Set(obj);
    rallies = obj->IsMagdar() ? isRally : obj->IsRareMonster();
    ShowActionPoints(obj->code, obj->level);
  } else if (IsField(*obj)) {
    panelResource->Set(obj);
    auto points = DataManager::instance->kingdom->dragoActionPoint;
    const bool spring = obj->code == Fo::mine_dsa && points;
    ShowPanel(spring ? panelDragoAP : panelCarry);
    if (spring) SetText(txtDragoAp, points->value);
    rallies = false;
  } else if (obj->IsCharm()) {
    panelCharm->Set(obj);
    rallies = false;
  } else if (IsFriendly()) {
    if (obj->IsKingdom() && JoinsHunt() && rallyData->targetMonster)
      ShowActionPoints(rallyData->targetMonster->code, rallyData->targetMonster->level);
    rallies = false;
  }
  SetRallyMode(rallies);
}

void PopupFieldMarch::SetRallyMode(bool on) {
  SetText(txtRallyTime, Common::GetI2Text("Rally Time", rallyTime));
  SetVisible(btnRally, on);
  SetVisible(btnRallyTime, on);
  SetVisible(btnMarch, !on);
  SetVisible(panelInput, on);
  const bool fights = marchType == March::attack_monster || marchType == March::battle;
  btnAmount->SetImage(fights ? "red" : "green");
  SetText(txtBtnMarch, Common::GetI2Text(fights ? "ATTACK" : "START_MARCH"));
}

// One of three: what they can carry, or what the march costs.
void PopupFieldMarch::ShowPanel(const Ptr<Node>& panel) {
  for (auto& each : {panelCarry, panelAP, panelDragoAP}) SetVisible(each, each == panel);
}

void PopupFieldMarch::ShowActionPoints(int code, int level) {
  ShowPanel(panelAP);
  auto data = DataManager::instance;
  auto row = Table::GetMonsterByCode(code, level);
  const int cost =
      row ? int(std::ceil(data->ApplyBoost(Ability::ap_reduce, float(row->action_point)))) : 0;
  const int points = data->GetActionPoint();
  SetText(txtAP,
          Common::ConvertCommaNumber(cost) + " / " +
              (points < cost ? Red(std::to_string(points)) : Common::ConvertCommaNumber(points)));
}

void PopupFieldMarch::RenderMonster(const JSONObject& json) {
  if (!obj->IsMonster()) return;
  panelMonster->Set(obj);
  auto row = Table::GetMonsterByCode(obj->code, obj->level);
  List<Ref<ItemData>> rewards;
  auto add = [&](int code, int amount) {
    if (code == 0) return;
    auto item = Make<ItemData>();
    item->code = code;
    item->amount = amount;
    rewards.Add(item);
  };
  if (obj->level <= 0 || !row) {
    const bool known = !Table::monsters().empty();
    return panelMonster->SetInfo(known ? Table::monsters()[0]->hp : 0, rewards);
  }
  add(row->alliance_gift_1, row->alliance_gift_count_1);
  for (int i = 1; i <= 10; i++)
    add((*row)["item_" + std::to_string(i)].Int(), (*row)["count_" + std::to_string(i)].Int());
  panelMonster->SetInfo(json["fo"]["param"]["value"].Int(), rewards);
}

// --- sending

void PopupFieldMarch::Confirm(const std::string& text, Handler yes) {
  question = Core::ui()->Popup<PopupMessage>();
  if (question) question->Confirm("", Common::GetI2Text(text), std::move(yes));
}

// An attack on people ends one's own peace.
void PopupFieldMarch::AskAndSend(int kind, Handler send) {
  auto data = DataManager::instance;
  if (kind != March::battle || data->IsInBF() || data->HaveBuff(Ability::ban_shield)) return send();
  Confirm("confirm_ban_shield", Handler(this, [this, send, shield = data->IsShield()] {
            shield ? Confirm("confirm_attack_in_shield", send) : send();
          }));
}

void PopupFieldMarch::MarchStart() {
  if (GetTroopsSelect() == 0) return Core::ui()->AddErrorCode("no_troops");
  if (numMarch > numMarchLimit) return Core::ui()->AddErrorCode("full_task");
  if (obj->level <= 0) {
    if (auto lesson = InLesson<TutorialControl>()) lesson->ProcessMarch(obj);
    return Close();
  }
  AskAndSend(rallyData ? rallyData->marchType : marchType, Handler(this, [this] {
               Send([this] {
                 auto drago = Drago() ? std::optional(DragoId()) : std::nullopt;
                 if (rallyData)
                   APIService::RallyJoin(datas, rallyData->_id, drago);
                 else
                   APIService::MarchStart(DataManager::instance->kingdom->fieldObjectId, marchType,
                                          obj->loc, datas, drago);
               });
             }));
}

void PopupFieldMarch::OnClickRally() {
  if (!DataManager::instance->kingdom->alliance)
    return Core::ui()->AddErrorToast("not_in_alliance");
  if (GetTroopsSelect() == 0) return Core::ui()->AddErrorCode("no_troops");
  AskAndSend(marchType, Handler(this, [this] {
               Send([this] {
                 APIService::RallyStart(DataManager::instance->kingdom->fieldObjectId, marchType,
                                        obj->loc, datas, rallyTime, GetText(txtMessage),
                                        Drago() ? std::optional(DragoId()) : std::nullopt);
               });
             }));
}

void PopupFieldMarch::OnClickRallyTime() {
  if (!DataManager::instance->kingdom->alliance)
    return Core::ui()->AddErrorToast("not_in_alliance");
  if (auto popup = Core::ui()->Popup<PopupRally>())
    popup->SetInfo(rallyTime, Callback<int>(this, [this](int time) {
                     rallyTime = time;
                     SetText(txtRallyTime, Common::GetI2Text("Rally Time", rallyTime));
                   }));
}

namespace {

List<std::string> Marches() {
  List<std::string> all;
  for (auto& task : DataManager::instance->fieldTasks) {
    const std::string march = task->param["moId"].Str();
    all.Add(march.empty() ? task->param["rallyMoId"].Str() : march);
  }
  return all;
}

}  // namespace

void PopupFieldMarch::Send(const std::function<void()>& order) {
  isSent = true;
  marchesBefore = Marches();
  Act(order, &PopupFieldMarch::OnSent);
}

void PopupFieldMarch::OnSent(const JSONObject& json) {
  if (json["result"].Bool() || IsGone(json)) return Close();
  if (json["noAnswer"].Bool()) {  // it may have been a yes
    APIService::TaskAll();
    return AskServer();
  }
  isSent = false;
  // What is missing is offered to the player; anything else means that something changed out there.
  const std::string code = json["err"]["code"].Str();
  if (!code.empty() && code != "insufficient_actionpoint") AskServer();
}

// They have set out, whatever became of the answer.
void PopupFieldMarch::CloseIfGone() {
  if (!isSent) return;
  for (auto& march : Marches())
    if (!march.empty() && !marchesBefore.Contains(march)) return Close();
}

// --- how long a rally waits

namespace {
using Wait = Consts::RallyTime;
const List<int> kTimes{Wait::min_5, Wait::min_10, Wait::min_15, Wait::min_30};
}  // namespace

void PopupRally::SetInfo(int time, OKCallback callback) {
  if (int index = kTimes.IndexOf(time); index >= 0) selected = index;
  rallyTime = time;
  cbOK = std::move(callback);
}

void PopupRally::Start() {
  for (int i = 0; i < btnCheckBoxes.Count(); i++)
    AddClick(btnCheckBoxes[i]->node(), [this, i] { OnSelect(i); });
  AddClick(btnOK, &PopupRally::OnClickOK);
  OnSelect(selected);
}

void PopupRally::OnSelect(int index) {
  selected = index;
  for (int i = 0; i < btnCheckBoxes.Count(); i++) {
    SetVisible(goCheckBtns[i], i == index);
    SetImage(btnCheckBoxes[i], i == index ? "Image/bg/bg_color_06" : "Image/bg/bg_color_05");
  }
  rallyTime = kTimes.Get(index);
}

void PopupRally::OnClickOK() {
  cbOK(rallyTime);
  Hide();
}

}  // namespace ostravel
