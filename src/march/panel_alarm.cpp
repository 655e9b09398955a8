#include "march/panel_alarm.h"

#include "march/answers.h"
#include "march/popup_warning.h"
#include "net/api_service.h"
#include "services/common.h"
#include "services/sound_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/obj_spine_ani.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelAlarm, UI, btnWarning, btnSupport, goWarningAni, goWarningFrame)

// --- the warning

void PanelAlarm::Start() {
  Listen("s/alarm/update", &PanelAlarm::OnAlarmUpdate);
  AddPopup<PopupWarning>(btnWarning);
  AddPopup<PopupWarning>(btnSupport);
  Render();
}

void PanelAlarm::Enabled() {
  flashing = false;
  Render();
}

void PanelAlarm::OnAlarmUpdate() {
  Core::sound()->CheckBgm(0);
  Render();
}

void PanelAlarm::SetMode(const std::string& type) {
  const bool hostile = type == "attack" || type == "spy";
  SetVisible(btnWarning, hostile);
  SetVisible(btnSupport, !hostile);
}

void PanelAlarm::Render() {
  SetVisible(btnWarning, false);
  SetVisible(btnSupport, false);
  SetVisible(goWarningFrame, false);
  SetVisible(goWarningAni, false);
  const auto& alarms = DataManager::instance->alarms;
  if (!alarms) return;
  const Json &count = alarms->count, &beep = alarms->beep;
  const int hostile = count["attack"].Int() + count["spy"].Int();
  if (hostile + count["support"].Int() <= 0) return;
  const bool attack = beep["attack"].Bool();
  SetVisible(goWarningAni, attack);
  SetVisible(goWarningFrame, attack);
  if (attack) {
    goWarningAni->PlayAnimation("fx_notice_attack", true);
    if (!std::exchange(flashing, true)) Run(Flash());
  } else if (std::exchange(flashing, false)) {
    StopSequences();
    StopAnimation(goWarningFrame);
  }
  const bool sounds = attack || beep["spy"].Bool();
  SetMode(sounds || (!beep["support"].Bool() && hostile > 0) ? "attack" : "support");
}

Sequence PanelAlarm::Flash() {
  while (true) {
    PlayAnimation(goWarningFrame, "Warning", "Animations/");
    co_await Seconds(0.9f);
  }
}

// --- a row

}  // namespace ostravel
