#include "kingdom/panel_alarm.h"

#include "engine/draw/screen.h"
#include "march/popup_warning.h"
#include "net/api_mail.h"
#include "net/is_reply_to.h"
#include "services/common.h"
#include "services/sound_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/obj_spine_ani.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelAlarm, UI, btnWarning, btnSupport, goWarningAni, goWarningFrame)
FIELDS(WarningItem, Item, imgIcon, txtTitle, txtInfo, txtTime, btnIgnor, btnAllow)

// --- the warning

Ptr<PanelAlarm> PanelAlarm::instance;

float PanelAlarm::TopEdgeBelowAlarm(float left, float right) {
  constexpr float kGap = 8;
  float edge = Screen::Units().y / 2;
  if (!instance) return edge;
  for (auto& button : {instance->btnWarning, instance->btnSupport}) {
    const Rect area = button->WorldRect();
    if (button->ActiveInTree() && right > area.x && left < area.right())
      edge = std::min(edge, area.y - kGap);
  }
  return edge;
}

void PanelAlarm::Start() {
  instance = this;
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
  const auto& alarms = Data()->alarms;
  if (!alarms) return;
  const Json &count = alarms->count, &beep = alarms->beep;
  const int64_t hostile = int64_t(count["attack"].Int()) + count["spy"].Int();
  if (hostile + count["support"].Int() <= 0) return;
  const bool attack = beep["attack"].Bool();
  SetVisible(goWarningAni, attack);
  SetVisible(goWarningFrame, attack);
  if (attack) {
    goWarningAni->PlayAnimation("fx_notice_attack", true);
    if (!std::exchange(flashing, true)) Run(FlashFrame());
  } else if (std::exchange(flashing, false)) {
    StopSequences();
    StopAnimation(goWarningFrame);
  }
  const bool sounds = attack || beep["spy"].Bool();
  SetMode(sounds || (!beep["support"].Bool() && hostile > 0) ? "attack" : "support");
}

Sequence PanelAlarm::FlashFrame() {
  while (true) {
    PlayAnimation(goWarningFrame, "Warning", "Animations/");
    co_await Seconds(0.9f);
  }
}

// --- a row

void WarningItem::Start() {
  ListenSuccess("/alarm/ignore", &WarningItem::OnAlarmIgnore);
  ListenSuccess("/alarm/ignore/all", &WarningItem::OnAlarmIgnoreAll);
  AddClick(btnIgnor, &WarningItem::ToggleIgnore);
  AddClick(btnAllow, &WarningItem::ToggleIgnore);
  EveryFixedFrame(Handler(this, &WarningItem::UpdateCountdownOrHide));
}

void WarningItem::SetData(const Ref<Record>& record) {
  data = record.As<AlarmData>();
  endTime = data ? data->mo["endTime"].Str() : "";
  SetActive(bool(data));
  Render();
}

void WarningItem::UpdateCountdownOrHide() {
  if (!data) return;
  const int64_t left = Data()->GetRemainSec(endTime);
  if (left > 0) return SetText(txtTime, Common::ConvertSecToTimeString(left));
  data = nullptr;
  SetActive(false);
}

void WarningItem::Render() {
  if (!data) return;
  static const char* const kIcons[] = {"", "attack", "spy", "support"};
  if (data->type >= 1 && data->type <= 3)
    SetImage(imgIcon, std::string("Image/btn/btn150_") + kIcons[data->type]);
  SetText(txtTitle, data->GetTitle());
  SetText(txtInfo, data->GetInfo());
  SetVisible(btnIgnor, !data->ignore);
  SetVisible(btnAllow, data->ignore);
}

void WarningItem::ToggleIgnore() {
  if (data) APIService::AlarmIgnore(data->_id);
}

void WarningItem::OnAlarmIgnore(const JSONObject& json, const Ref<cRequest>& request) {
  if (!data || !IsReplyTo(request, "alarmId", data->_id)) return;
  data->ignore = json["ignore"].Bool();
  Render();
}

void WarningItem::OnAlarmIgnoreAll() {
  if (data) data->ignore = true;
  Render();
}

}  // namespace ostravel
