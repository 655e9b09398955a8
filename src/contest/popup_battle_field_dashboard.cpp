#include "contest/popup_battle_field_dashboard.h"

#include "contest/battle_field_event.h"
#include "contest/cvc_rows.h"
#include "contest/popup_battle_field_enter.h"
#include "engine/data/mapper.h"
#include "field/world_change.h"
#include "net/api_war.h"
#include "services/common.h"
#include "services/core.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/worlds.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupBattleFieldDashboard, BackPopup, lstTab, btnDesc, txtTimeStatus, slTime, txtTime,
       lstDashboard)
FIELDS(PanelBattleFieldDashboard, Item, imgBg, imgTitleBg, txtTitle, txtTime, txtRemainTime,
       nodeContinent, btnDashboard, btnVisit, btnEnter)

namespace {

constexpr int kDay = 24 * 3600;

int OwnWorld() { return Data()->kingdom->worldId; }

// The older continents have four days, the others three.
struct Days {
  List<std::string> tabs{"DAY1", "DAY2", "DAY3"};
  List<int> untilEnd{4 * kDay, 3 * kDay};  // remaining time on each day but the last

  explicit Days(int world) {
    constexpr int kOlder = 8;
    if (world > kOlder) return;
    tabs.Add("DAY4");
    untilEnd = {5 * kDay, 4 * kDay, 2 * kDay};
  }
  int Today(Time end) const {
    const int64_t left = Data()->GetRemainSec(end);
    int day = 0;
    while (day < untilEnd.Count() && left <= untilEnd[day]) ++day;
    return day;
  }
};

int DayOf(int bfWorldId) { return bfWorldId / 100 % 10; }

struct Round {
  const char *title, *flag;
};
const Round* RoundOf(int bfWorldId) {
  static const std::map<int, Round> kRounds{
      {10101, {"bf_round1", "magic"}},   {10102, {"bf_round1", "magic"}},
      {11101, {"bf_round1", "magic"}},   {11102, {"bf_round1", "magic"}},
      {10201, {"bf_round2", "magic"}},   {10202, {"bf_round2", "magic"}},
      {11201, {"bf_round2", "magic"}},   {11202, {"bf_round2", "magic"}},
      {10203, {"bf_7th_8th", "normal"}}, {10301, {"bf_round3", "epic"}},
      {10302, {"bf_round3", "epic"}},    {10303, {"bf_5th_6th", "normal"}},
      {11203, {"bf_5th_6th", "normal"}}, {10401, {"bf_final", "legend"}},
      {11301, {"bf_final", "legend"}},   {10402, {"bf_3th_4th", "normal"}},
      {11302, {"bf_3th_4th", "normal"}},
  };
  auto round = kRounds.find(bfWorldId);
  return round == kRounds.end() ? nullptr : &round->second;
}

}  // namespace

void PopupBattleFieldDashboard::Start() {
  home = WorldChange::Home();
  AddPopup<PopupBattleFieldInfo>(btnDesc);
  Load();
  EveryFixedFrame(Handler(this, &PopupBattleFieldDashboard::RenderTime));
}

void PopupBattleFieldDashboard::Load() {
  Query(lstDashboard->node(), APIService::GetBFDashboard,
        &PopupBattleFieldDashboard::OnBFDashboard);
}

void PopupBattleFieldDashboard::OnBFDashboard(const JSONObject& json) {
  data = Read<BFDashboard>(json["dashboard"]);
  bfEventOpenData = Read<BFEventOpenData>(json["bfEventOpenData"]);
  ending.IgnorePastEnds();
  if (lstTab->selectedIndex >= 0) return Render();  // keeps the selected day
  const Days days(OwnWorld());
  lstTab->Set(TabsOf(days.tabs));
  lstTab->SetHandler(Handler(this, &PopupBattleFieldDashboard::Render));
  lstTab->Select(bfEventOpenData ? days.Today(bfEventOpenData->endDate) : 0);
}

void PopupBattleFieldDashboard::Render() {
  List<Ref<BFDashboardFixtureData>> battles;
  if (data)
    for (auto& one : data->fixtures)
      if (one && DayOf(one->bfWorldId) == lstTab->selectedIndex + 1) battles.Add(one);
  lstDashboard->Set(battles);
  RenderTime();
}

void PopupBattleFieldDashboard::RenderTime() {
  if (data)  // the winners meet again on the next day
    for (auto& one : data->fixtures)
      if (one && ending.FiresOnce(one->ended)) return Load();
  if (!bfEventOpenData) return;
  BattleFieldEvent::ShowTimeToStartOrEnd(*bfEventOpenData, txtTime, slTime);
  if (!bfEventOpenData->isOpen) return;
  static const char* const kStages[] = {"time_status_1", "time_status_2", "time_status_3"};
  SetText(txtTimeStatus, Common::GetI2Text(kStages[bfEventOpenData->GetStage()]));
}

void PopupBattleFieldDashboard::EnterBF(int worldId) {
  BattleFieldEvent::ConfirmEnteringIfTroopsAreHome(Handler(
      this, [this, worldId] { Mutate([worldId] { return APIService::EnterBF(worldId); }); }));
}

void PopupBattleFieldDashboard::VisitBattlefieldAndClose(int worldId) {
  WorldChange::VisitWorld(worldId, Handler(this, &PopupBattleFieldDashboard::Hide));
}

// --- a battle

void PanelBattleFieldDashboard::Start() {
  AddClick(btnDashboard, &PanelBattleFieldDashboard::SwitchToBattleWindow);
  AddClick(btnVisit, [this] {
    if (auto* dashboard = Find<PopupBattleFieldDashboard>())
      dashboard->VisitBattlefieldAndClose(data->bfWorldId);
  });
  AddClick(btnEnter, [this] {
    if (auto* dashboard = Find<PopupBattleFieldDashboard>()) dashboard->EnterBF(data->bfWorldId);
  });
  EveryFixedFrame(Handler(this, &PanelBattleFieldDashboard::RenderTime));
}

void PanelBattleFieldDashboard::Render() {
  if (!data) return;
  if (auto* round = RoundOf(data->bfWorldId)) {
    SetText(txtTitle, Common::GetI2Text(round->title));
    SetImage(imgTitleBg, std::string("Image/bg/bg_flag_") + round->flag);
  }
  const int winner = data->result ? data->result->winner : -1;
  for (int side = 0; side < nodeContinent.Count(); ++side)
    nodeContinent[side]->SetData(side, side < data->worlds.Count() ? data->worlds[side] : -1,
                                 winner);
  RenderTime();
}

void PanelBattleFieldDashboard::RenderTime() {
  if (!data) return;
  const int64_t toStart = Data()->GetRemainSec(data->started);
  const bool begun = toStart < 0, runs = begun && Data()->GetRemainSec(data->ended) > 0;
  SetImage(imgBg, runs ? "Image/bg/bg_color_06" : "Image/bg/bg_color_07");
  SetVisible(txtTime, begun);
  SetVisible(txtRemainTime, !begun);
  if (begun)
    SetText(txtTime, Common::GetI2Text(runs ? "battlefield_processing" : "battlefield_finished"));
  else
    SetText(txtRemainTime,
            Common::GetI2Text("battlefield_remain_time", Common::ConvertSecToTimeString(toStart)));
  SetVisible(btnDashboard, begun);
  SetVisible(btnVisit, runs);
  SetVisible(btnEnter, runs && !Worlds::IsCastleOut() && data->worlds.IndexOf(OwnWorld()) >= 0);
}

void PanelBattleFieldDashboard::SwitchToBattleWindow() {
  auto popup = Core::ui()->Open<PopupBattleFieldEnter>();
  if (!popup) return;
  popup->SetBFworldId(data->bfWorldId);
  popup->SetReturnDashboard(true);
  if (auto* dashboard = Find<PopupBattleFieldDashboard>()) dashboard->Close();
}

}  // namespace ostravel
