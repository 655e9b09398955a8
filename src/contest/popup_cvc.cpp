#include "contest/popup_cvc.h"

#include "net/api_war.h"
#include "services/common.h"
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
  Ask(
      Ptr<Node>(node()), [] { return APIService::CVCDashboard(); }, &PopupCVC::OnDashboard, 1);
}

void PopupCVC::OnTab() {
  selectedTabIndex = tab->lstTab->selectedIndex;
  for (int i = 0; i < goTabs.Count(); i++) SetVisible(goTabs[i], i == selectedTabIndex);
}

}  // namespace ostravel
