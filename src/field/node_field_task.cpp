#include "field/node_field_task.h"

#include <algorithm>

#include "engine/data/mapper.h"
#include "field/field_control.h"
#include "field/field_menu.h"
#include "field/grid.h"
#include "field/world_change.h"
#include "kingdom/hospital.h"
#include "kingdom/popup_boost.h"
#include "net/api_city.h"
#include "net/api_march.h"
#include "net/api_skills.h"
#include "services/common.h"
#include "state/ability_codes.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_codes.h"
#include "state/field_object.h"
#include "state/item_codes.h"
#include "state/march_codes.h"
#include "state/march_object.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/flying.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeFieldTask, Item, btnFocus, btnSpeedUp, btnSpeedUpBySkill, btnReturn, btnHealing, bgQueue,
       imgGauge, imgIcon, imgResource, imgdrago, txtLocation, txtTime, txtHealingCount, txtQueue)

using Task = Consts::TaskCode;
using March = Consts::MarchType;

namespace {

constexpr int kHurry = 100;  // crystals
const std::string kIcon = "Image/Icon/icon100_march_";

// With 0 crystals, the lord's skill is used.
Handler SpeedUpOnYes(int crystals, const std::string& moId) {
  return Handler::Detached([=] { APIService::MarchBoost(moId).AddShownPrice(crystals); });
}

// Seconds for all these troops together.
float HealTime(const NeedsItems& troops) {
  auto row = Table::GetTroopByCode(troops.code);
  float faster = Data()->ApplyBoost(Consts::AbilityCode::healing_time_reduced, 1);
  return row && faster > 0 ? row->heal_time * float(troops.amount) / faster : 0;
}

bool IsRunningTaskOfKind(const std::string& taskId, int code) {
  for (auto& one : Data()->fieldTasks)
    if (one->_id == taskId) return one->code == code;
  return false;
}

}  // namespace

void NodeFieldTask::Start() {
  ListenSuccess("/kingdom/hospital/recover", &NodeFieldTask::OnRecover);
  AddClick(btnFocus, &NodeFieldTask::OnClickFocus);
  AddClick(imgIcon->node(), &NodeFieldTask::OnClickFocus);
  AddClick(btnSpeedUp, &NodeFieldTask::OnClickSpeedUp);
  AddClick(btnSpeedUpBySkill, &NodeFieldTask::OnClickSpeedUpBySkill);
  AddClick(btnReturn, &NodeFieldTask::OnClickReturn);
  AddClick(btnHealing, &NodeFieldTask::OnClickHealing);
  EveryFixedFrame(Handler(this, &NodeFieldTask::UpdateTime));
}

void NodeFieldTask::SetData(const Ref<Record>& record) {
  data = record.As<TaskData>();
  totalTaskTime = data->IsBuildAllianceBuilding() ? float(data->time)
                                                  : float(data->expectedEnded - data->started);
  ShowQueueNumber("");
  Render();
}

void NodeFieldTask::ShowQueueNumber(const std::string& text) {
  SetText(txtQueue, text);
  SetVisible(bgQueue, !text.empty());
}

std::string NodeFieldTask::MoId(const char* key) const { return data->param[key].Str(); }

Ref<MarchObject> NodeFieldTask::GetMarchObject() const {
  const std::string id = MoId("rallyMoId").empty() ? MoId() : MoId("rallyMoId");
  auto march = Grid::marchIdMap.find(id);
  return march == Grid::marchIdMap.end() ? nullptr : march->second;
}

// --- drawing

void NodeFieldTask::Render() {
  if (!data) return;
  const int code = data->code;
  const bool heals = code == Task::heal;
  for (auto& button : {btnSpeedUp, btnSpeedUpBySkill, btnReturn, btnHealing})
    SetVisible(button, false);
  SetVisible(imgResource, false);
  SetVisible(txtHealingCount, heals);
  SetVisible(txtLocation, !heals);
  SetVisible(imgGauge, code != Task::support);
  RenderIcon();

  const bool stays =
      code == Task::gather || code == Task::support || data->IsBuildAllianceBuilding();
  const char* place = stays ? "foLoc" : code == Task::rally_joined ? "fromLoc" : "toLoc";
  const Json loc = data->param[place];
  SetText(txtLocation, "X:" + loc[1].Str() + " Y:" + loc[2].Str());
  SetVisible(btnReturn, stays);
  if (code == Task::march || code == Task::march_return) ShowSpeedUp(true);
  // troops wait before a contested site until it opens
  const bool waits = data->param["marchType"].Int() == March::battle;
  const char* state = code == Task::support             ? (waits ? "reserved" : "supporting")
                      : data->IsBuildAllianceBuilding() ? "build alliance building"
                      : code == Task::rally_joined      ? "Rally Joined"
                                                        : "";
  SetText(txtTime, Common::GetI2Text(state));
  UpdateTime();
}

void NodeFieldTask::RenderIcon() {
  onMap = bool(GetMarchObject());
  bool spring = false;
  if (data->code == Task::gather) {
    SetImage(imgIcon, kIcon + "gathering");
    const Json kind = data->param["gatherType"];
    if (kind) ShowResourceIcon(kind.Int());
    spring = kind && kind.Int() == 5;
  } else if (data->code == Task::march || data->code == Task::march_return ||
             data->code == Task::rally_march) {
    RenderMarchIcon();
  } else {
    SetImage(imgIcon, kIcon + (data->code == Task::rally_joined ? "rally"
                               : data->code == Task::support    ? "support"
                               : data->code == Task::heal       ? "recovery"
                                                                : "build"));
  }
  const bool drago = data->param["drago"].Bool() && !spring;
  SetVisible(imgdrago, drago);
  if (drago) SetVisible(imgResource, false);
}

void NodeFieldTask::RenderMarchIcon() {
  auto march = GetMarchObject();
  if (data->code == Task::march_return || (march && march->state == Consts::MarchState::returning))
    return SetImage(imgIcon, kIcon + "return");
  // The map may show another place, and know neither the march nor its target.
  int target = data->param["targetCode"].Int();
  if (!target && march) target = Grid::GetMap(march->toLoc.Get(1), march->toLoc.Get(2))->code;
  switch (march ? march->marchType : data->param["marchType"].Int()) {
    case March::gather:
      SetImage(imgIcon, kIcon + "transport_empty");
      if (target >= Consts::FoCode::mine_food && target <= Consts::FoCode::mine_dsa)
        ShowResourceIcon(target - Consts::FoCode::mine_food);
      break;
    case March::gathering:
      return SetImage(imgIcon, kIcon + "gathering");
    case March::attack_monster:
      return SetImage(imgIcon, kIcon + (target ? std::to_string(target) : "attack"));
    case March::spy:
      return SetImage(imgIcon, kIcon + "spy");
    case March::support:
    case March::rally_join:
      return SetImage(imgIcon, kIcon + "support");
    default:
      return SetImage(imgIcon, kIcon + "attack");
  }
}

void NodeFieldTask::ShowResourceIcon(int kind) {
  static const char* const kKinds[] = {"food", "tree", "stone", "gold", "crystal", "dsa"};
  SetVisible(imgResource, true);
  if (kind >= 0 && kind < 6)
    SetImage(imgResource, std::string("Image/btn/btn_field_") + kKinds[kind]);
}

// With the right treasure, a skill speeds up marches.
void NodeFieldTask::ShowSpeedUp(bool show) {
  auto treasure = Data()->GetItemData(Consts::ItemCode::heartseeker);
  const bool skill = treasure && treasure->level >= 2;
  SetVisible(btnSpeedUp, show && !skill);
  SetVisible(btnSpeedUpBySkill, show && skill);
}

// --- updated ten times a second

void NodeFieldTask::UpdateProgressBar() {
  const float since = Data()->GetFlowMs(data->started);
  SetGauge(imgGauge, totalTaskTime > 0 ? std::clamp(since / totalTaskTime, 0.f, 1.f) : 0);
}

void NodeFieldTask::UpdateTime() {
  if (!data || data->code == Task::support) return;
  // The push about a march comes later than the one about the task, and determines the row's
  // picture.
  if (!onMap && GetMarchObject()) RenderIcon();
  if (data->code == Task::heal) return SetHeal();
  const int64_t left = Data()->GetRemainSec(data->expectedEnded);
  if (data->IsBuildAllianceBuilding()) {
    const float done = std::max(0.f, totalTaskTime - float(left));
    return SetGauge(imgGauge, totalTaskTime > 0 ? std::min(1.f, done / totalTaskTime) : 0);
  }
  UpdateProgressBar();
  if (data->code != Task::rally_joined)
    SetText(txtTime, Common::ConvertSecToTimeString(std::max<int64_t>(0, left)));
}

bool NodeFieldTask::AreAllTroopsHealed() const {
  return float(Data()->GetElapseSec(data->started)) > totalTaskTime;
}

// Shows the hospital's progress. Healed troops can be called while others are still healing.
void NodeFieldTask::SetHeal() {
  auto since = float(Data()->GetElapseSec(data->started));
  SetGauge(imgGauge, totalTaskTime > 0 ? since / totalTaskTime : 1);
  SetText(txtTime, AreAllTroopsHealed()
                       ? Common::GetI2Text("complete")
                       : Common::ConvertSecToTimeString(Data()->GetRemainSec(data->expectedEnded)));
  float first = 0;
  if (!data->wounded.empty())
    for (auto& troop : data->wounded[0]) first += HealTime(*troop);
  bool well = !data->cured.empty() || first < since;
  SetVisible(btnHealing, well);
  SetVisible(btnSpeedUp, !well);
  int64_t troops = 0;
  for (auto* groups : {&data->wounded, &data->cured})
    for (auto& group : *groups)
      for (auto& troop : group) troops += troop->amount;
  SetText(txtHealingCount, Common::GetI2Text(well ? "num_support_troops" : "desc_task_heal",
                                             Common::ConvertCommaNumber(troops)));
}

// --- taps

void NodeFieldTask::OnClickFocus() {
  if (FieldMenu::instance) FieldMenu::instance->Hide();
  switch (data->code) {
    case Task::heal:
      // the window would only say that nobody is wounded
      if (AreAllTroopsHealed()) return OnClickHealing();
      Core::ui()->Open<PopupRecovery>();
      return;
    case Task::march:
    case Task::march_return:
      Run(ShowMarchMenu(MoId()));
      return;
    case Task::rally_march:
      Run(ShowMarchMenu(MoId("rallyMoId")));
      return;
    default:
      WorldChange::Show(
          ReadList<int>(data->param[data->code == Task::rally_joined ? "fromLoc" : "foLoc"]));
  }
}

Sequence NodeFieldTask::ShowMarchMenu(std::string moId) {
  auto found = Grid::marchIdMap.find(moId);
  if (found == Grid::marchIdMap.end()) {
    // The march is outside the loaded zones: shows its target.
    WorldChange::Show(ReadList<int>(data->param["toLoc"]));
    co_return;
  }
  const Ref<MarchObject> march = found->second;
  auto map = FieldControl::instance;
  if (!map) co_return;
  map->LookAt(march->GetPos());
  if (!march->AreFiguresShown()) {
    co_await NextFrame();
    co_await NextFrame();
  }
  map->ShowMarchMenu(march);
}

// Closes a dialog when the march has reached its next stage: it must not be called back, or sped
// up, after that.
void NodeFieldTask::CloseWhenTaskMovesOn(const Ptr<PopupMessage>& question) {
  KeepOpenWhile(question,
                [id = data->_id, code = data->code] { return IsRunningTaskOfKind(id, code); });
}

void NodeFieldTask::OnClickSpeedUp() {
  if (data->code == Task::heal) {
    List<List<Ref<HospitalData>>> queue;
    for (auto& group : data->wounded) {
      List<Ref<HospitalData>> batch;
      for (auto& troop : group) {
        auto one = Make<HospitalData>();
        one->code = troop->code;
        one->amount = troop->amount;
        one->time = HealTime(*troop);
        batch.Add(one);
      }
      queue.Add(batch);
    }
    if (auto popup = Core::ui()->Popup<PopupBoost>()) popup->SetHospitalInfo(queue, data->started);
    return;
  }
  auto popup = Core::ui()->Popup<PopupMessage_Img>();
  if (!popup) return;
  popup->Confirm(Common::GetI2Text("speedup_march"), Common::GetI2Text("confirm_speedup_march"),
                 "Image/img/img_acceleration", SpeedUpOnYes(kHurry, MoId()), kHurry);
  CloseWhenTaskMovesOn(popup);
}

void NodeFieldTask::OnClickSpeedUpBySkill() {
  asked = MoId();
  Query(
      btnSpeedUpBySkill, [] { return APIService::SkillCheck(Consts::A_SkillCode::marchSpeedUp); },
      &NodeFieldTask::OnSkillCheck, &NodeFieldTask::OnSkillCheck, 1);
}

void NodeFieldTask::OnSkillCheck(const JSONObject& json) {
  const std::string id = std::exchange(asked, "");
  if (id.empty() || id != MoId()) return;  // the row has another task now
  // the reply took long, and the player has opened a window
  if (!FindAllActive<Popup>().empty()) return;
  if (!json["result"].Bool()) return OnClickSpeedUp();
  const std::string title = Common::GetI2Text("speedup_march");
  if (const Json skill = json["skill"]) {
    const std::string rested = skill["nextSkillTime"].Str();
    const int64_t minutes = (Data()->GetRemainSec(rested) + 59) / 60;
    CloseWhenTaskMovesOn(AskPlayer(title,
                                   Common::GetI2Text("confirm_use_crystal_without_skill", minutes),
                                   SpeedUpOnYes(kHurry, id), kHurry));
  } else {
    CloseWhenTaskMovesOn(AskPlayer(title, Common::GetI2Text("confirm_use_marchspeedup"),
                                   SpeedUpOnYes(0, id), 0, Common::GetI2Text("use_skill")));
  }
}

void NodeFieldTask::OnClickReturn() {
  CloseWhenTaskMovesOn(
      AskPlayer(Common::GetI2Text("return_march"), Common::GetI2Text("confirm_return_march"),
                Handler::Detached([id = MoId()] { APIService::MarchReturn(id); })));
}

void NodeFieldTask::OnClickHealing() { APIService::HospitalRecover(); }

void NodeFieldTask::OnRecover() {
  if (!data || data->code != Task::heal) return;
  On<PowerWon>::Publish({btnFocus->WorldPosition()});
}

}  // namespace ostravel
