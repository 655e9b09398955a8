#include "contest/popup_cvc.h"

#include <algorithm>

#include "net/api_war.h"
#include "services/common.h"
#include "state/contest_records.h"
#include "state/contest_state.h"
#include "ui/tabs.h"

namespace ostravel {

FIELDS(PopupCVC, BackPopup, tab, goTabs)

void PopupCVC::Start() {
  const int first = selectedTabIndex;
  tab->lstTab->SetHandler(Handler(this, &PopupCVC::OnTab));
  tab->Init(Common::GetI2Text("title_ancient_battlefield"),
            {"title_rule", "title_schedule", "title_reward"});
  if (first) tab->lstTab->Select(first);
  EveryFixedFrame(Handler(this, &PopupCVC::RefetchIfPhaseEnded));
  Load(Ptr<Node>(node()));
}

void PopupCVC::Load(const Ptr<Node>& area) {
  ending.IgnorePastEnds();
  Query(
      area, [] { return APIService::CVCDashboard(); }, nullptr, 1);
}

// Refetches at times without a push: when the war or its next day begins, when a site closes during
// the day, and when the next war has a date.
void PopupCVC::RefetchIfPhaseEnded() {
  auto board = SessionState<ContestState>()->cvcDashboard;
  if (!board || !board->cvc) return;
  const auto& war = *board->cvc;
  const int halves = 2 * std::max(1, board->schedule.Count());
  for (int half = 0; half <= halves; half++)
    if (ending.FiresOnce(war.started + (war.ended - war.started) * half / halves))
      return Load(nullptr);
}

void PopupCVC::OnTab() {
  selectedTabIndex = tab->lstTab->selectedIndex;
  for (int i = 0; i < goTabs.Count(); i++) SetVisible(goTabs[i], i == selectedTabIndex);
}

}  // namespace ostravel
