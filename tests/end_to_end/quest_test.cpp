// Quests and events as players see them: what to do next, and what it pays.
#include "end_to_end/in_city.h"
#include "end_to_end/tour.h"
#include "quest/panel_quest_event.h"
#include "quest/popup_bonus_reward.h"
#include "quest/popup_event_personal_ranking.h"
#include "quest/popup_quest.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/shop_records.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

const Stop quests{"PopupQuest", [] { Core::ui()->Popup<PopupQuest>(); }};

struct Quests : InCity {
  Ptr<PopupQuest> OpenAt(int tab) {
    auto quests = Core::ui()->Popup<PopupQuest>();
    quests->selectedTabIndex = tab;
    play.For(1.5);
    return quests;
  }
};

}  // namespace

TEST_F(Quests, PayAtOnce) {
  State(R"({"buildings": {"101": [40100202, 2], "102": [40100201, 3], "3": 4, "10": 2}})");
  auto quests = OpenAt(0);
  play.Picture("quest_main");
  ASSERT_TRUE(play.Tap("objPanel/btnClaim"));
  play.For(0.35);
  play.Picture("quest_claimed");
  play.For(1.5);
  play.Picture("quest_next");
  for (int tab : {1, 2, 3, 4}) {
    quests->tab->lstTab->Select(tab);
    play.For(1.5);
    play.Picture("quest_tab" + std::to_string(tab));
  }
}

TEST_F(Quests, ShowEveryKindOfEvent) {
  OpenAt(2);
  auto page = Core::ui()->Get<PanelQuestEvent>();
  for (int i = 0; i < page->events.Count(); i++) {
    page->lstEvents->Select(i);
    play.For(1);
    play.Picture("event_" + std::to_string(page->events[i]->mastCode));
  }
  page->lstEvents->Select(0);
  play.For(1);
  play.Picture("event_again");
}

}  // namespace ostravel
