// The war's tab in the quest window: points, chests and rankings.
#include "contest/cvc_rows.h"
#include "contest/panel_quest_cvc.h"
#include "contest/popup_cvc_ranking.h"
#include "end_to_end/in_city.h"
#include "engine/ui/widgets.h"
#include "quest/popup_event_personal_ranking.h"
#include "quest/popup_quest.h"
#include "services/core.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/quest_codes.h"
#include "state/shop_records.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

struct WarPoints : InCity {
  Ptr<PanelQuestCVC> page;

  void Choose(int mastCode) {
    for (int i = 0; i < page->events.Count(); i++)
      if (page->events[i]->mastCode == mastCode) page->lstEvents->Select(i);
    ASSERT_TRUE(play.Until(
        [&] { return page->eventInfoData && page->eventInfoData->mastCode == mastCode; }));
    play.For(0.5);
  }
};

TEST_F(WarPoints, AreEarnedAndOpenChests) {
  constexpr int kSeason = 601078, kPoints = 601079, kSupplies = 601083;
  State(R"({"items": {"10101014": 30}})");
  play.Tell("war", Json::Parse(R"({"phase": "begun", "fast": 1})"));
  auto quests = Core::ui()->Popup<PopupQuest>();
  quests->selectedTabIndex = 3;
  ASSERT_TRUE(play.Until([&] {
    page = Find<PanelQuestCVC>();
    return page && !page->events.empty();
  }));
  Choose(kSeason);
  page->lstEventTargets->ScrollToBottom();
  Choose(kSupplies);
  EXPECT_GT(page->lstEventTargets->GetScrollRect()->Position().y, 0.99) << "begins at its top";
  ASSERT_TRUE(play.Tap("NodeEventTarget/objBtnMultiUse"));
  ASSERT_TRUE(play.Until([] { return Data()->GetNumItem(10101014) == 10; }));

  Choose(kPoints);
  EXPECT_EQ(page->eventKingdomData->cvcPoint, 1000);
  play.Picture("WarPoints_chests");
  play.Answer("/event/claim/cvc/point/reward", "unheard", true);
  ASSERT_TRUE(play.Tap("lstPointRewards/NodeCvCPointRewardBox"));
  ASSERT_TRUE(play.Tap("PopupItemsGain/btnYes"));
  EXPECT_TRUE(play.Until([&] { return page->eventKingdomData->cvcRewardClaimed.Contains(1); }))
      << "the lost answer had opened it";

  Choose(Consts::EventMastCode::cvc_personal_ranking);
  ASSERT_TRUE(play.Tap("goTabs[3]/btnRanking"));
  ASSERT_TRUE(
      play.Until([] { return Find<PopupCVCRanking>() && Find<PopupCVCRanking>()->myRanking; }));
  play.For(0.5);
  play.Picture("WarPoints_ranking");
  auto ranking = Find<PopupCVCRanking>();
  EXPECT_GT(ranking->myRanking->rank, 0);
  EXPECT_FALSE(ranking->myRanking->rewards.empty());
}

}  // namespace
}  // namespace ostravel
