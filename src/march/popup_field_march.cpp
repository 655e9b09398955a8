#include "march/popup_field_march.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

#include "cards/node_drago.h"
#include "engine/data/mapper.h"
#include "engine/ui/double_tap.h"
#include "field/grid.h"
#include "field/panel_area.h"
#include "field/panel_target_info.h"
#include "march/node_march_troop.h"
#include "march/panel_resource_info.h"
#include "net/api_alliance_work.h"
#include "net/api_march.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/ability_codes.h"
#include "state/alliance_records.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/data_manager.h"
#include "state/field_codes.h"
#include "state/field_object.h"
#include "state/march_codes.h"
#include "state/march_limit.h"
#include "state/profile_records.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/session_state.h"
#include "state/table.h"
#include "state/troop_codes.h"
#include "ui/controls.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupFieldMarch, MainPopup, objTopTab, objSelectTab, panelResource, panelLocation,
       panelMonster, panelCharm, panelRally, panelSupport, panelTroop, panelDrago, lstDrago,
       traContent, txtRallyTroops, txtRallyLeaves, txtSupportTroops, txtTitle, barRallyTroops,
       barSupportTroops, btnSave, objTabText, objTab, lstTroops, lstTroopsAmount, btnAmount,
       txtTime, txtRallyTime, txtMinMax, txtBtnMarch, txtAP, btnMinMax, btnMarch, btnRally,
       btnRallyTime, panelCarry, panelAP, panelDragoAP, panelInput, txtMessage, txtMarch, txtCarry,
       txtTroops, txtDragoAp)

using March = Consts::MarchType;
using Ability = Consts::AbilityCode;
using Fo = Consts::FoCode;

namespace {

bool IsField(const FieldObject& fo) { return fo.IsResource() || fo.IsAllianceResource(); }
bool IsSite(const FieldObject& fo) {
  return fo.IsShrine() || fo.IsParliament() || fo.IsCVCBuilding();
}
std::string InRed(const std::string& text) { return "<color=#ff9a80>" + text + "</color>"; }

// The selected troops, restored for the same target when all windows were closed, as after a lost
// connection.
struct Choice : Record {
  std::string target, message;
  std::map<int, int> troops;
  Ref<DragoData> drago;
  int rallyTime = 0;
};

void StoreSelectionForTarget(const PopupFieldMarch& window) {
  const auto choice = RetainedState<Choice>();
  choice->target = window.obj->_id;
  choice->message = UI::GetText(window.txtMessage);
  choice->rallyTime = window.rallyTime;
  choice->drago = window.selectDrago ? window.selectDrago->data : nullptr;
  choice->troops.clear();
  for (const auto& troop : window.datas) choice->troops[troop->code] = troop->select;
}

bool RestoreSelectionForTarget(PopupFieldMarch& window) {
  const auto choice = RetainedState<Choice>();
  if (std::exchange(choice->target, "") != window.obj->_id) return false;
  for (auto& troop : window.datas)
    troop->select = std::min(choice->troops[troop->code], troop->amount);
  UI::SetText(window.txtMessage, choice->message);
  window.rallyTime = choice->rallyTime;
  if (choice->drago) window.AddDrago(choice->drago);
  return true;
}

}  // namespace

// --- opening

void PopupFieldMarch::SetRallyJoin(const Ref<FieldObject>& object,
                                   const Ref<AllianceBattleData>& rally) {
  rallyData = rally;
  Set(object, false);
  Run(PollRally());
  EveryFixedFrame(Handler(this, &PopupFieldMarch::RenderTimeEverySecond));
}

// Polls the rally: there is no push when its leader cancels or starts it.
Sequence PopupFieldMarch::PollRally() {
  while (true) {
    co_await Seconds(3);
    Query(
        nullptr, [this] { return APIService::AllianceBattleInfo(rallyData->_id); },
        &PopupFieldMarch::RenderRallyOrClose, &PopupFieldMarch::CloseIfMarchImpossible);
  }
}

void PopupFieldMarch::CloseIfMarchImpossible(const JSONObject& json) {
  if (IsImpossibleMarchError(json)) Close();
}

void PopupFieldMarch::RenderRallyOrClose(const JSONObject& json) {
  auto rally = Read<AllianceBattleData>(json["battle"]);
  if (!rally) return;
  rallyData = rally;
  if (rally->state == Consts::MarchState::rally) {
    if (rally->numTroops != march["currentTroops"].Long())
      FetchMarchInfo();  // others have joined or left
    return Render();
  }
  Core::ui()->AddErrorToast("rally_left");
  Close();
}

void PopupFieldMarch::SetHelp(const Ref<FieldObject>& object) {
  isHelp = true;
  Set(object, false);
  Run(PollFreePlaces());
}

// Polls the free places at the target: there is no push when others take them.
Sequence PopupFieldMarch::PollFreePlaces() {
  while (true) {
    co_await Seconds(3);
    FetchMarchInfo();
  }
}

void PopupFieldMarch::Set(const Ref<FieldObject>& object, bool rally) {
  isRally = rally;
  frame = Find<UIPage>();
  if (frame) frame->SetVisible(false);
  SetTargetAndFocusMap(object->FromMap());
  SetVisible(panelRally, false);
  SetVisible(panelSupport, false);
  ShowPanel(panelCarry);
  RenderTitle();
  PlaySound();
  if (obj->level > 0) return FetchMarchInfo();
  // Reply for the first lesson's monster, which exists only in this client: fifty spearmen are
  // ready.
  auto told = Json::Object();
  told.Set("result", true)
      .Set("tutorial", true)
      .Set("fo", WriteNonEmptyFields(obj))
      .Set("marchType", March::attack_monster)
      .Set("distance", 1)
      .Set("numMaxTroops", -1);
  OnMarchInfo(told);
}

void PopupFieldMarch::SetTargetAndFocusMap(const Ref<FieldObject>& target) {
  obj = target;
  wasOnMap = Grid::HasMap(obj);
  obj->Focus();
  SetVisible(panelCharm, obj->IsCharm());
  SetVisible(panelMonster, obj->IsMonster());
  SetVisible(panelResource, IsField(*obj));
  panelLocation->Set(obj);
}

void PopupFieldMarch::FetchMarchInfo() {
  if (!obj || obj->level <= 0) return;  // the first lesson's monster exists only in this client
  auto about = [this] {
    return APIService::MarchInfo(Data()->kingdom->fieldObjectId, obj->loc,
                                 rallyData ? std::optional(rallyData->_id) : std::nullopt);
  };
  Query(march["result"].Bool() ? nullptr : panelTroop, about, &PopupFieldMarch::OnMarchInfo,
        &PopupFieldMarch::CloseIfMarchImpossibleOrNotLoaded);
}

// Without an alliance, nobody can be called.
void PopupFieldMarch::OnAllianceChange() {
  const bool alone = Data()->kingdom->allianceId.empty();
  if (isRally && alone) return Hide();
  FetchMarchInfo();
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
  Listen("s/task/update", &PopupFieldMarch::OnTaskUpdate);
  for (const char* news : {"s/task/new", "/kingdom/task/all"})
    Listen(news, &PopupFieldMarch::CloseIfSent);
  for (const char* news : {"s/actionPoint/update", "s/dragoActionPoint/update"})
    Listen(news, &PopupFieldMarch::Render);
  // Bonuses that change: number and speed of the troops.
  for (const char* news : {"s/troop/update", "s/boost/update"})
    Listen(news, &PopupFieldMarch::FetchMarchInfo);
  Listen("s/alliance/own", &PopupFieldMarch::OnAllianceChange);
  for (const char* news : {"s/field/object/update", "s/field/object/remove"})
    Listen(news, &PopupFieldMarch::CheckTarget);
  ListenSuccess("/drago/lair/list", &PopupFieldMarch::OnDragoList);
  for (int i = 0; i < objTopTab.Count(); i++)
    AddClick(objTopTab[i], [this, i] { ShowTroopsOrDragosTab(i); });
  for (int i = 0; i < objTabText.Count(); i++)
    AddClick(objTabText[i], [this, i] { TogglePreset(i); });
  AddClick(btnSave, &PopupFieldMarch::SavePreset);
  AddClick(btnMinMax, &PopupFieldMarch::ToggleMinMax);
  AddClick(btnMarch, &PopupFieldMarch::MarchStart);
  AddClick(btnRally, &PopupFieldMarch::OnClickRally);
  AddClick(btnRallyTime, &PopupFieldMarch::OnClickRallyTime);
  lstDrago->SetHandler(Handler(this, &PopupFieldMarch::ToggleDrago));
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

void PopupFieldMarch::NoAniHide() {
  if (isInitFill) StoreSelectionForTarget(*this);
  MainPopup::NoAniHide();
}

void PopupFieldMarch::Hide() {
  if (node()->destroyed()) return;
  if (question) question->Hide();  // the dialog belongs to this window
  if (frame) frame->SetVisible(true);
  if (obj) obj->Unfocus();
  MainPopup::Hide();
}

// --- replies

// Before the first reply, there is nothing to choose from.
void PopupFieldMarch::CloseIfMarchImpossibleOrNotLoaded(const JSONObject& json) {
  if (IsImpossibleMarchError(json) || !march["result"].Bool()) Close();
}

void PopupFieldMarch::OnMarchInfo(const JSONObject& json) {
  auto told = Read<FieldObject>(json["fo"]);
  if (!told) {
    if (march["result"].Bool()) return;
    Core::ui()->AddErrorToast("unknown");
    return Close();
  }
  if (isHelp && json["marchType"].Int() == March::battle) {
    Core::ui()->AddErrorToast("no_friend");  // one of the two has left the alliance
    return Close();
  }
  auto target = told->FromMap();
  if (target == told && told->_id == obj->_id && told->loc == obj->loc)
    obj->Update(told);  // the map doesn't know distant objects
  else if (target != obj)
    SetTargetAndFocusMap(target);
  march = json;
  wasFriendly = IsTargetFriendly();
  // The current holder decides whether to help or to attack. A gathering march never becomes an
  // attack by mistake.
  if (marchType == -1 || !IsField(*obj)) marchType = json["marchType"].Int();
  saveTroops = ReadList<List<Ref<TroopsData>>>(json["saveTroops"]);
  numMarch = json["numMarch"].Int() + 1;
  numMarchLimit = MarchLimit();
  const bool garrison = marchType == March::support && IsSite(*obj);
  roomThere = json.Has("numMaxTroops") && !garrison ? json["numMaxTroops"].Int() : -1;
  maxMarchSize = CalcMaxMarchSize();
  distance = json["distance"].Int();
  ShowTroopCountAtTarget(json);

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
  const int before = GetTroopsSelect();
  datas = rows;
  if (!isInitFill) isInitFill = RestoreSelectionForTarget(*this);
  SortTroopsForMarchType();
  LimitTroops();
  if (selectDrago) AddDrago(selectDrago->data);
  Fill(false);
  // a tap was meant for the old selection
  if (GetTroopsSelect() != before) pointer::MarkChanged(node());
  RenderMonster(json);
  Render();
  RenderTitle();
}

void PopupFieldMarch::ShowTroopCountAtTarget(const JSONObject& json) {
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
  // Troops have come home, and can march again.
  if (json["code"].Int() == Consts::TaskCode::march_return) FetchMarchInfo();
}

// Closes the window if somebody has taken the field or the target has a shield now. Refetches if
// the target may be gone.
void PopupFieldMarch::CheckTarget() {
  if (isSent || closing) return;
  const bool taken = marchType == March::gather && IsField(*obj) && obj->IsOccupied();
  const bool shielded = marchType == March::battle && obj->occupied && obj->occupied->shield;
  if (taken || shielded) {
    const bool own = obj->occupied->id == Data()->kingdom->_id;
    Core::ui()->AddErrorToast(!taken ? "in_shield" : own ? "own_field" : "already_occupied");
    return Close();
  }
  // The target's owner has joined or left the player's alliance.
  const bool turned = IsTargetFriendly() != wasFriendly;
  // The target may be gone, or only out of view.
  if (turned || (wasOnMap && !Grid::HasMap(obj))) FetchMarchInfo();
}

// --- drawing

bool PopupFieldMarch::IsTargetFriendly() const {
  auto me = Data()->kingdom;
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
    if (IsTargetFriendly() || isHelp)
      key = obj->IsKingdom() && IsJoiningHunt() ? "RALLY" : "Support";
  }
  if (!key.empty()) SetText(txtTitle, Common::GetI2Text(key));
}

void PopupFieldMarch::Render() {
  if (!obj) return;
  RenderTarget();
  // Disabled until the server has sent the troops at home.
  const bool known = march["result"].Bool();
  for (auto& button : objTabText) SetButtonInteractive(button, known);
  for (auto& button : {btnMinMax, btnMarch, btnRally}) SetButtonInteractive(button, known);
  SetGrayscale(btnAmount->imgBg->node(), !known);
  for (auto& value : {txtMarch, txtCarry, txtTime, txtTroops}) SetVisible(value, known);
  const int chosen = GetTroopsSelect();
  const std::string marches = std::to_string(numMarch);
  SetText(txtMarch, (numMarch > numMarchLimit ? InRed(marches) : marches) + " / " +
                        std::to_string(numMarchLimit));
  SetText(txtCarry, ComputeCarry());
  RenderTime();
  SetText(txtTroops, Common::ConvertCommaNumber(chosen) + " / <color=#ffffff>" +
                         Common::ConvertCommaNumber(maxMarchSize) + "</color>");
  SetText(txtMinMax, Common::GetI2Text(chosen > 0 && IsFull() ? "empty" : "MAX"));
}

// Troops that were early enough for a rally may be too late after a while.
void PopupFieldMarch::RenderTimeEverySecond() {
  if (obj && Data()->GetRemainSec(rallyData->endTime) != secondsLeft) RenderTime();
}

void PopupFieldMarch::RenderTime() {
  const bool late = ArrivesTooLate();
  auto shown = [late](const std::string& text) { return late ? InRed(text) : text; };
  SetText(txtTime, shown(Common::ConvertSecToTimeString(ComputeTime())));
  SetVisible(txtRallyLeaves, rallyData && rallyData->endTime);
  if (!rallyData) return;
  secondsLeft = Data()->GetRemainSec(rallyData->endTime);
  const std::string left = Common::ConvertSecToTimeString(std::max<int64_t>(0, secondsLeft));
  SetText(txtRallyLeaves, shown(Common::GetI2Text("rally_leaves_in", left)));
}

// Whether this march is a rally: great monsters are always hunted together.
bool PopupFieldMarch::IsStartingRally() const {
  if (obj->IsMonster()) return obj->IsMagdar() ? isRally : obj->IsRareMonster();
  return isRally && !IsField(*obj) && !obj->IsCharm() && !IsTargetFriendly();
}

void PopupFieldMarch::RenderTarget() {
  if (obj->IsMonster()) {
    panelMonster->Set(obj);
    ShowActionPoints(obj->code, obj->level);
  } else if (IsField(*obj)) {
    panelResource->Set(obj);
    auto points = Data()->kingdom->dragoActionPoint;
    const bool spring = obj->code == Fo::mine_dsa && points;
    ShowPanel(spring ? panelDragoAP : panelCarry);
    if (spring) SetText(txtDragoAp, points->value);
  } else if (obj->IsCharm()) {
    panelCharm->Set(obj);
  } else if (IsTargetFriendly() && obj->IsKingdom() && IsJoiningHunt() &&
             rallyData->targetMonster) {
    ShowActionPoints(rallyData->targetMonster->code, rallyData->targetMonster->level);
  }
  ShowRallyOrMarchControls(IsStartingRally());
}

// Without an alliance, a text says so in place of the message field.
void PopupFieldMarch::ShowRallyOrMarchControls(bool startingRally) {
  const bool alone = Data()->kingdom->allianceId.empty();
  SetText(txtMessage->placeholder,
          Common::GetI2Text(alone ? "error_not_in_alliance" : "RALLY_MESSAGE"));
  SetText(txtRallyTime, Common::GetI2Text("Rally Time", rallyTime));
  SetVisible(btnRally, startingRally);
  SetVisible(btnRallyTime, startingRally);
  SetVisible(btnMarch, !startingRally);
  SetVisible(panelInput, startingRally);
  const bool fights = marchType == March::attack_monster || marchType == March::battle;
  btnAmount->SetImage(fights ? "red" : "green");
  SetText(txtBtnMarch, Common::GetI2Text(fights ? "ATTACK" : "START_MARCH"));
}

// Shows one of three panels, such as the troops' capacity or the needed action points.
void PopupFieldMarch::ShowPanel(const Ptr<Node>& panel) {
  for (auto& each : {panelCarry, panelAP, panelDragoAP}) SetVisible(each, each == panel);
}

void PopupFieldMarch::ShowActionPoints(int code, int level) {
  ShowPanel(panelAP);
  auto data = Data();
  auto row = Table::GetMonsterByCode(code, level);
  const int cost =
      row ? int(std::ceil(data->ApplyBoost(Ability::ap_reduce, float(row->action_point)))) : 0;
  const int points = data->GetActionPoint();
  SetText(txtAP,
          Common::ConvertCommaNumber(cost) + " / " +
              (points < cost ? InRed(std::to_string(points)) : Common::ConvertCommaNumber(points)));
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
    add((*row)["item_" + std::to_string(i)].IntOrThrow(),
        (*row)["count_" + std::to_string(i)].IntOrThrow());
  panelMonster->SetInfo(json["fo"]["param"]["value"].Int(), rewards);
}

}  // namespace ostravel
