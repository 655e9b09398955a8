#include "march/node_field_task.h"

#include "hud/panel_top.h"
#include "kingdom/hospital.h"
#include "kingdom/popup_boost.h"
#include "net/api_service.h"
#include "services/common.h"
#include "state/city_records.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeFieldTask, Item, btnFocus, btnSpeedUp, btnHealing, imgGauge, imgIcon, txtTime,
       txtHealingCount)

namespace {

// How long a troop of the hospital takes, in seconds.
float HealTime(const NeedsItems& troop) {
  auto row = Table::GetTroopByCode(troop.code);
  float faster = DataManager::instance->ApplyBoost(Consts::AbilityCode::healing_time_reduced, 1);
  return row && faster > 0 ? row->heal_time * float(troop.amount) / faster : 0;
}

}  // namespace

void NodeFieldTask::Start() {
  Listen("/kingdom/hospital/recover", &NodeFieldTask::OnRecover);
  AddClick(btnFocus, &NodeFieldTask::OnClickFocus);
  AddClick(btnSpeedUp, &NodeFieldTask::OnClickSpeedUp);
  AddClick(btnHealing, &NodeFieldTask::OnClickHealing);
  EveryFixedFrame(Handler(this, &NodeFieldTask::SetHeal));
}

void NodeFieldTask::SetData(const Ref<Record>& record) {
  data = record.As<TaskData>();
  totalTaskTime = float(data->expectedEnded - data->started);
  Render();
}

void NodeFieldTask::Render() {
  if (!data) return;
  SetImage(imgIcon, "Image/Icon/icon100_march_recovery");
  int64_t troops = 0;
  for (auto* groups : {&data->wounded, &data->cured})
    for (auto& group : *groups)
      for (auto& troop : group) troops += troop->amount;
  SetText(txtHealingCount, Common::GetI2Text("desc_task_heal", Common::ConvertCommaNumber(troops)));
  SetHeal();
}

// Ten times a second. The first who are well can leave while the others still heal.
void NodeFieldTask::SetHeal() {
  if (!data) return;
  auto since = float(DataManager::instance->GetElapseSec(data->started));
  SetGauge(imgGauge, totalTaskTime > 0 ? since / totalTaskTime : 1);
  SetText(txtTime, since > totalTaskTime
                       ? Common::GetI2Text("complete")
                       : Common::ConvertSecToTimeString(
                             DataManager::instance->GetRemainSec(data->expectedEnded)));
  float first = 0;
  if (!data->wounded.empty())
    for (auto& troop : data->wounded[0]) first += HealTime(*troop);
  bool well = !data->cured.empty() || first < since;
  SetVisible(btnHealing, well);
  SetVisible(btnSpeedUp, !well);
}

void NodeFieldTask::OnClickFocus() { Core::ui()->Open<PopupRecovery>(); }

void NodeFieldTask::OnClickSpeedUp() {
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
}

void NodeFieldTask::OnClickHealing() { APIService::HospitalRecover(); }

void NodeFieldTask::OnRecover(const std::string&, const JSONObject& json) {
  if (!json["result"].Bool()) return;
  if (auto top = Core::ui()->top) top->AddMovingLightEffect(btnFocus->WorldPosition());
}

}  // namespace ostravel
