#include "quest/popup_quest.h"

#include "quest/panel_quest_event.h"
#include "services/common.h"
#include "ui/tabs.h"

namespace ostravel {

FIELDS(PopupQuest, MainPopup, tab, goTabs)

void PopupQuest::Start() {
  if (auto* over = goTabs[4]->Get<PanelQuestEvent>()) over->kind = PanelQuestEvent::kClosed;
  tab->Init(Common::GetI2Text("QUEST"),
            {"QUEST_MAIN", "QUEST_DAILY", "QUEST_EVENT", "QUEST_CVC", "CLOSED EVENT"});
  tab->lstTab->SetHandler(Handler(this, &PopupQuest::OnTab));
  tab->lstTab->Select(selectedTabIndex);
  MainPopup::Start();
}

void PopupQuest::OnTab() {
  selectedTabIndex = tab->lstTab->selectedIndex;
  for (int i = 0; i < goTabs.Count(); i++) SetVisible(goTabs[i], i == selectedTabIndex);
}

}  // namespace ostravel
