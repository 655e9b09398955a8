#include "contest/panel_cvc_schedule.h"

#include "engine/ui/template.h"
#include "services/common.h"
#include "state/contest_records.h"
#include "state/contest_state.h"

namespace ostravel {

FIELDS(NodeCVCScheduleDay, UI, imgBg, imgBuilding, imgDesc, txtDay, txtDesc, objState)
FIELDS(NodeCVCScheduleWeek, UI, imgBg)
FIELDS(PanelCVCSchedule, UI, lstWeek, panelDays, lstDays)
OPTIONAL(NodeCVCScheduleDay, imgBuilding)

namespace {

constexpr int kToCome = 0, kToday = 1, kOver = 2;
constexpr int kWeek = 7;

bool SetState(const Ptr<Image>& ground, int type) {
  if (type < kToCome || type > kOver) return false;
  UI::SetImage(ground, "Image/bg/bg_color_0" + std::to_string(5 + type));
  return true;
}

}  // namespace

void NodeCVCScheduleDay::SetIdx(int nIdx, int state) {
  idx = nIdx;
  type = state;
  Render();
}

void NodeCVCScheduleDay::Render() {
  constexpr int kWhite = 0xFFFFFF, kFresh = 0xD3FA00, kFaint = 0x4C5973;
  SetText(txtDay, Common::GetI2Text("war_day", idx + 1));
  if (!SetState(imgBg, type)) return;
  SetTextColor(txtDesc, type == kToday ? kFresh : kWhite);
  SetColor(imgDesc, type == kToCome ? kFresh : type == kToday ? kWhite : kFaint);
}

void NodeCVCScheduleWeek::SetType(int state) {
  type = state;
  Render();
}
void NodeCVCScheduleWeek::Render() { SetState(imgBg, type); }

void PanelCVCSchedule::Start() {
  ListenSuccess("/event/cvc/dashboard", &PanelCVCSchedule::Render);
  lstDays = panelDays->AllHereOrBelow<NodeCVCScheduleDay>(true);
  Render();
}

// A war may have fewer days than there are rows.
void PanelCVCSchedule::Render() {
  auto board = SessionState<ContestState>()->cvcDashboard;
  if (!board || board->schedule.empty()) return;
  const List<int>& days = board->schedule;
  for (int i = 0; i < lstDays.Count(); i++) {
    SetVisible(lstDays[i], i < days.Count());
    if (i < days.Count()) lstDays[i]->SetIdx(i, days[i]);
  }
  for (int i = 0; i < lstWeek.Count(); i++) {
    bool today = false, toCome = false;
    for (int day = kWeek * i; day < std::min(kWeek * (i + 1), days.Count()); day++) {
      today |= days[day] == kToday;
      toCome |= days[day] == kToCome;
    }
    SetVisible(lstWeek[i], kWeek * i < days.Count());
    lstWeek[i]->SetType(today ? kToday : toCome ? kToCome : kOver);
  }
}

}  // namespace ostravel
