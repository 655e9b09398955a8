// Pages of events, with incomplete and late replies.
#include "contest/cvc_rows.h"
#include "contest/panel_quest_cvc.h"
#include "quest/node_event_target.h"
#include "quest/panel_quest_daily.h"
#include "quest/panel_quest_event.h"
#include "quest/panel_quest_main.h"
#include "quest/popup_bonus_reward.h"
#include "quest/popup_event_personal_ranking.h"
#include "quest/popup_quest.h"
#include "quest/quests.h"
#include "services/common.h"
#include "shop/popup_items_gain.h"
#include "state/contest_records.h"
#include "state/contest_state.h"
#include "state/quest_codes.h"
#include "state/quest_state.h"
#include "ui/obj_spine_ani.h"
#include "ui/tabs.h"

namespace ostravel {
namespace {

struct Events : QuestStage {
  Events() {
    Rules(R"({"item": [{"code": 10100005}, {"code": 10104136}, {"code": 10103002}],
      "quest": [{"code": 1, "type": 115, "value": 5}],
      "daily_quest_reward": [{"level": 1, "min": 1, "max": 30, "point": 100, "asset": "icon_box01"},
                             {"level": 2, "min": 1, "max": 30, "point": 300, "asset": "icon_box02"},
                             {"level": 3, "min": 1, "max": 30, "point": 600, "asset": "icon_box03"}],
      "events": [{"code": 1, "type": 108, "value": 5, "asset": "601003"},
                 {"code": 2, "type": 108, "value": 9, "asset": "601003"},
                 {"code": 3, "type": 108, "value": 12, "asset": "601003"},
                 {"code": 4, "type": 148, "value": 2, "limit": 20, "asset": "601003"}],
      "cvc_point_reward": [{"level": 1, "point": 1000, "asset": "icon_box01"},
                           {"level": 2, "point": 2000, "asset": "icon_box01"},
                           {"level": 3, "point": 4000, "asset": "icon_box02"}],
      "cvc_point_alliance_reward": [{"level": 1, "point": 900, "asset": "icon_box01"}],
      "cvc_point_continent_reward": [{"level": 1, "point": 9000, "asset": "icon_box01"}],
      "cvc_personal_ranking": [{"rank": 1}, {"rank": 2}, {"rank": 3}],
      "cvc_personal_ranking_total": [{"rank": 1}],
      "cvc_personal_ranking_total_minor": [{"rank": 1}, {"rank": 2}]})");
    Data()->reddots = {0};
  }
  Ptr<PopupQuest> Open(int tab) {
    auto quests = Core::ui()->Popup<PopupQuest>();
    quests->selectedTabIndex = tab;
    Pass(0.3);
    return quests;
  }
  static std::string Stage(const char* name, int type, int code, const char* targets) {
    return std::string("\"") + name + R"(": {"_id": "s", "rootEventId": "e", "status": 1,
      "endDate": "2026-03-12T00:00:00Z", "startDate": "2026-03-09T00:00:00Z", "time": 9,
      "eventType": )" +
           std::to_string(type) + R"(, "mastCode": )" + std::to_string(code) + ", \"events\": [" +
           targets + "]}, ";
  }
  void Offer(const char* path, int code) {
    Reply(path, R"({"result": true, "events": [{"_id": "e", "time": 9, "mastCode": )" +
                    std::to_string(code) + "}]}");
    Pass(0.3);
  }
  // Taps the event on the open page, and sends the server's reply.
  static void Info(int type, int code, const char* targets, const std::string& done) {
    for (auto& page : FindAllActive<EventPage>())
      if (page->ActiveAndEnabled()) page->OnSelect();
    Reply("/event/info", "{\"result\": true, " + Stage("rootEvent", type, code, "") +
                             Stage("event", type, code, targets) + done + "}");
  }
};

}  // namespace

TEST_F(Events, ListClaimableRewardsFirst) {
  Open(2);
  auto page = Core::ui()->Get<PanelQuestEvent>();
  Offer("/event/list", 601003);
  constexpr const char* kTargets =
      R"({"_id": "a", "code": 1}, {"_id": "b", "code": 2}, {"_id": "c", "code": 3})";
  Info(1, 601003, kTargets, R"("eventKingdom": {"events": [
      {"_id": "a", "status": 3}, {"_id": "b", "status": 1}, {"_id": "c", "status": 2}]})");
  auto order = [&] {
    std::string order;
    for (auto& row : page->lstEventTargets->datas) order += row.As<EventTargetRow>()->target->_id;
    return order;
  };
  EXPECT_EQ(order(), "cba");
  Info(1, 601003, kTargets, R"("eventKingdom": {"events": [{"_id": "a", "status": 3}]})");
  EXPECT_EQ(order(), "bca") << "nothing is known of two";
  Info(1, 601003, "", "\"idx\": 0");
  EXPECT_EQ(order(), "");
  EXPECT_EQ(page->imgEvent->sprite()->name, "event_601003") << "it keeps its picture";
}

// The story and the side quests end.
TEST_F(Events, ShowAMessageAtTheStorysEnd) {
  Open(0);
  Reply("/quest/list", R"({"result": true, "mainQuests": [], "sideQuests": []})");
  Pass(0.5);
  Picture("story_told");
  auto page = Core::ui()->Get<PanelQuestMain>();
  EXPECT_TRUE(page->goTold->ActiveInTree());
  EXPECT_TRUE(page->lstSideQuests->none->ActiveInTree());
  page->Enabled();  // opens the tab again
  Reply("/quest/list", R"({"result": true, "mainQuests": [{"code": 1}], "sideQuests": []})");
  EXPECT_FALSE(page->goTold->active());
}

// Seven don't fit on the page.
TEST_F(Events, ScrollToAllSideQuests) {
  Open(0);
  std::string quests;
  for (int i = 0; i < 7; i++)
    quests += (i ? "," : "") + Format(R"({"_id": "{0}", "code": 1, "status": 1})", i);
  Reply("/quest/list",
        R"({"result": true, "mainQuests": [{"code": 1}], "sideQuests": [)" + quests + "]}");
  Pass(0.5);
  Picture("side_quests");
  auto list = Core::ui()->Get<PanelQuestMain>()->lstSideQuests;
  auto page = list->GetScrollRect();
  auto shows = [&](int row) {
    const Rect all = page->node()->WorldRect(), one = list->GetItem(row)->node()->WorldRect();
    return one.min().y >= all.min().y - 1 && one.top() <= all.top() + 1;
  };
  EXPECT_TRUE(shows(0));
  EXPECT_FALSE(shows(6));
  page->SetVertical(0);
  Pass(0.5);
  Picture("side_quests_end");
  EXPECT_TRUE(shows(6));
}

// Each tap uses up pieces at once, so that quick taps can't use more than the player has.
TEST_F(Events, TradeAsFastAsOneTaps) {
  Open(2);
  Offer("/event/list", 604);
  Data()->items = {A<ItemData>(R"({"code": 10104136, "amount": 40})")};
  auto done = [](int count, int each = 2) {
    return R"("eventKingdom": {"events": [{"_id": "a", "status": 1, "targetCode": 10104136,
        "questType": 148, "targetValue": )" +
           std::to_string(each) + ", \"count\": " + std::to_string(count) + "}]}";
  };
  auto held = [] { return Data()->GetNumItem(10104136); };
  constexpr const char* kTrade = R"({"_id": "a", "code": 4, "questType": 148})";
  Info(7, 604, kTrade, done(0));
  Pass(1.1);
  for (int count = 1; count <= 3; count++) {
    Tap(Core::ui()->Get<NodeEventTarget>()->btnClaim);
    EXPECT_TRUE(Asked("event/claim")) << count;
    EXPECT_EQ(held(), 40 - 2 * count);
    Reply("/event/claim", R"({"result": true, )" + done(count) + "}");
    Frames(2);
  }
  Info(7, 604, kTrade, done(18, 1));
  Tap(Core::ui()->Get<NodeEventTarget>()->objBtnMultiUse);
  EXPECT_EQ(held(), 32) << "only two are left";
}

// An exchange appears under the finger that has just claimed a reward. The second tap must not use
// it.
TEST_F(Events, DropASecondTapOnAnExchange) {
  Open(2);
  Offer("/event/list", 604);
  Data()->items = {A<ItemData>(R"({"code": 10104136, "amount": 40})")};
  auto done = [](int status) {
    return R"("eventKingdom": {"events": [{"_id": "a", "status": )" + std::to_string(status) +
           R"(}, {"_id": "b", "status": 1, "targetCode": 10104136, "targetValue": 2}]})";
  };
  Info(7, 604, R"({"_id": "a", "code": 1}, {"_id": "b", "code": 4, "questType": 148})", done(2));
  Pass(1.1);
  auto first = [] {
    auto& rows = Core::ui()->Get<PanelQuestEvent>()->lstEventTargets->items;
    return dynamic_cast<NodeEventTarget*>(rows[0].get());
  };
  Tap(first()->btnClaim);
  Reply("/event/claim", R"({"result": true, )" + done(3) + "}");
  Frames(6);
  server->Asked();
  Tap(first()->btnClaim);
  EXPECT_FALSE(Asked("event/claim"));
  EXPECT_EQ(Data()->GetNumItem(10104136), 40);
}

// The next event replaces it, though the list has another order.
TEST_F(Events, OpenTheNextEventAfterTheEnd) {
  Open(2);
  auto list = [](const char* ids) {
    std::string events;
    for (const char* id = ids; *id; id++)
      events += std::string(id == ids ? "" : ", ") + R"({"_id": ")" + *id + R"(", "mastCode": )" +
                std::to_string(*id == 'x'   ? 605
                               : *id == 'y' ? 604
                                            : 602) +
                "}";
    Reply("/event/list", R"({"result": true, "events": [)" + events + "]}");
  };
  list("xa");
  auto page = Core::ui()->Get<PanelQuestEvent>();
  page->lstEvents->Select(1);
  Info(4, 602, "", R"("idx": 0)");
  server->Asked();
  Data()->InitServerTime("2026-03-12T00:00:02.000Z");
  Pass(0.3);
  const std::string asked = Asked();
  EXPECT_NE(asked.find("event/list"), std::string::npos);
  EXPECT_EQ(asked.find("event/list"), asked.rfind("event/list")) << "once";
  list("bx");
  EXPECT_EQ(page->events[page->selectedEventIdx]->_id, "b");
  // Without a next event, the record that takes its index must not be used.
  list("xy");
  page->lstEvents->Select(1);
  list("xa");
  EXPECT_EQ(page->events[page->selectedEventIdx]->_id, "x");
}

TEST_F(Events, UpdateWithTheirList) {
  Open(2);
  auto list = [this] {
    Reply("/event/list", R"({"result": true, "events": [{"_id": "a", "mastCode": 602},
        {"_id": "b", "mastCode": 604, "endDate": "2026-03-11T00:00:00.000Z"}]})");
    Info(4, 602, "", R"("idx": 0)");
    server->Asked();
  };
  list();
  EventManager::TriggerEvent("s/alliance/own", "/alliance/own");
  Frames(2);
  EXPECT_NE(Asked().find("event/list"), std::string::npos) << "some are for members";
  list();
  Data()->InitServerTime("2026-03-11T00:00:02.000Z");
  Pass(0.3);
  EXPECT_NE(Asked().find("event/list"), std::string::npos);
}

TEST_F(Events, ShowAllTheirStages) {
  Open(2);
  Offer("/event/list", 605);
  auto stages = [](const std::string& told) {
    Info(4, 605, "", R"("idx": 0, "events": [)" + told + "]");
    int shown = 0;
    for (auto& stage : Core::ui()->Get<PanelQuestEvent>()->eventStages)
      shown += stage->node()->active();
    return shown;
  };
  EXPECT_EQ(stages(""), 7);
  EXPECT_EQ(stages(R"({"eventType": 4}, {}, {}, {}, {}, {})"), 6);
}

// The list of running events isn't shown on the tab of finished ones.
TEST_F(Events, IgnoreTheOtherTabsList) {
  auto quests = Open(4);
  auto over = quests->goTabs[4]->Get<PanelQuestEvent>();
  EXPECT_TRUE(Asked("event/list/closed"));
  Offer("/event/list", 602);
  EXPECT_TRUE(over->events.empty());
  Offer("/event/list/closed", 601003);
  EXPECT_EQ(over->events.Count(), 1);
}

TEST_F(Events, OpenOnTheRequestedEvent) {
  auto quests = Core::ui()->Popup<PopupQuest>();
  quests->SetEventCode(605);
  Pass(0.3);
  std::string others;
  for (char id = 'd'; id < 'm'; ++id)
    others += std::string(R"(, {"_id": ")") + id + R"(", "mastCode": 602, "order": 1})";
  Reply("/event/list", R"({"result": true, "events": [{"_id": "c", "mastCode": 605, "order": 9},
      {"_id": "b", "mastCode": 605, "order": 2})" +
                           others + "]}");
  Frames(2);
  auto list = Core::ui()->Get<PanelQuestEvent>()->lstEvents;
  EXPECT_EQ(list->selectedIndex, 9);
  EXPECT_GE(list->GetItem(9)->node()->WorldRect().y, list->GetScrollRect()->node()->WorldRect().y)
      << "below the others, but in view";
  EXPECT_EQ(quests->eventCode, 0) << "only once";
}

TEST_F(Events, OfTheWarCountPoints) {
  Open(3);
  auto war = Core::ui()->Get<PanelQuestCVC>();
  Reply("/event/list/cvc", R"({"result": true, "events": []})");
  EXPECT_TRUE(war->goBFNoQuest->active());
  war->Enabled();  // opens the tab again
  Offer("/event/list/cvc", 601078);
  EXPECT_FALSE(war->goBFNoQuest->active());
  Info(19, 601078, "", R"("eventKingdom": {"cvcEventId": "w", "cvcPoint": 2500,
      "cvcAlliancePoint": 900, "cvcContinentPoint": 4500, "cvcRewardClaimed": [1]})");
  Pass(0.5);
  Picture("war_points");
  EXPECT_NEAR(war->slPointRewards->value(), 0.225, 1e-5);
  EXPECT_EQ(war->slPointAllianceRewards->value(), 1);
  std::string states;
  for (auto& box : war->lstPointRewards->datas)
    states += std::to_string(box.As<CvCPointRewardData>()->status);
  EXPECT_EQ(states, "321");
  EXPECT_EQ(war->imgEvent->sprite()->name, "event_601078");
  // Common rewards are available only to players with enough points of their own.
  auto allies = war->lstPointAllianceRewards->Get<NodeCvCPointRewardBox>(0);
  EXPECT_TRUE(allies->spineShining->node()->active());
  SessionState<ContestState>()->cvcPoint = 499;
  allies->Render();
  EXPECT_FALSE(allies->spineShining->node()->active());
  // The row of the chest may be redrawn while its content is shown.
  auto chest = war->lstPointRewards->Get<NodeCvCPointRewardBox>(1);
  chest->OnClickBox();
  war->Render();
  auto gains = Core::ui()->Get<PopupItemsGain>();
  for (int tap = 0; tap < 2; tap++) gains->OnConfirm();  // the first tap shows all items at once
  Reply("/event/claim/cvc/point/reward", R"({"result": true, "type": 0, "level": 2})");
  EXPECT_EQ(war->eventKingdomData->cvcRewardClaimed, (List<int>{1, 2}));
  // Each week shows how to earn points. After the war, the button is hidden.
  EXPECT_TRUE(war->btnPointInfo[0]->active());
  war->eventKingdomData->cvcPeriod = 4;
  war->Render();
  EXPECT_FALSE(war->btnPointInfo[0]->active());
}

TEST_F(Events, OfTheWarRankByWeekAndSeason) {
  Open(3);
  auto war = Core::ui()->Get<PanelQuestCVC>();
  Offer("/event/list/cvc", 601080);
  Info(20, 601080, "", R"("idx": 0, "eventKingdoms": [{"cvcPeriod": 0, "rank": 3, "point": 70},
      {"cvcPeriod": 1}, {"cvcPeriod": 2}, {"cvcPeriod": 3}, {"cvcPeriod": 4, "rank": 0}])");
  Pass(0.5);
  Picture("war_ranking");
  EXPECT_TRUE(Table::cvcPersonalRanking()[2]->mine);
  EXPECT_EQ(war->lstCvCPersonalRanking->datas.Count(), 3);
  war->OnClickWeek(4);
  EXPECT_EQ(war->lstCvCPersonalRanking->datas.Count(), 2) << "no league yet";
  Data()->league = 5;
  war->Render();
  EXPECT_EQ(war->lstCvCPersonalRanking->datas.Count(), 1);
}

// The rewards of alliance and continent need 500 points of one's own.
TEST_F(Events, OfTheWarShowTheOwnShareOfCommonRewards) {
  Open(3);
  auto war = Core::ui()->Get<PanelQuestCVC>();
  const std::pair<int, bool> cases[] = {{601080, false}, {601081, true}, {601082, true}};
  for (auto& [ranking, told] : cases) {
    Offer("/event/list/cvc", ranking);
    Info(20, ranking, "", R"("eventKingdoms": [{"rank": 2, "point": 31235, "cvcPoint": 250}])");
    EXPECT_EQ(war->txtShare->node()->active(), told) << ranking;
    EXPECT_NE(UI::GetText(war->txtShare).find("250 / 500"), std::string::npos);
  }
}

TEST_F(Events, ShowTokensByLeague) {
  const std::pair<int, int64_t> cases[] = {{0, 0}, {1, 303}, {2, 202}, {3, 101}, {4, 50}, {5, 50}};
  for (auto& [league, amount] : cases) {
    Data()->league = league;
    auto line = Row<NodeEventPersonalRanking>(A<EventRankingItem>(
        R"({"rank": 21, "kingdom": {"_id": "you"}, "rewards": [{"code": 10104136, "amount": 101}]})"));
    EXPECT_EQ(line->lstRewards->GetData<ItemData>(0)->amount, amount) << league;
    EXPECT_EQ(UI::GetText(line->txtRank), "21th");
    line->SetData(nullptr);
    EXPECT_EQ(line->imgBG->sprite()->name, "bg_slot_01") << "the player, without a place";
  }
}

// In Arabic they would be beside the points otherwise.
TEST_F(Events, AlignRewardsAtTheRowsEnd) {
  auto room = [this](const char* language) {
    Font::SetLanguage(language);
    auto line = Row<NodeEventPersonalRanking>(
        A<EventRankingItem>(R"({"rank": 4, "rewards": [{"code": 10100005, "amount": 20}]})"));
    Frames(2);
    const Rect all = line->node()->WorldRect();
    const Rect prize = line->lstRewards->items[0]->node()->WorldRect();
    return std::pair{prize.x - all.x, all.right() - prize.right()};
  };
  const float arabic = room("ar").first;
  EXPECT_FLOAT_EQ(room("en").second, arabic);
}

// Otherwise, kingdoms would be listed under "Alliances".
TEST_F(Events, ClearARankingOnAnotherTab) {
  auto window = Core::ui()->Popup<PopupEventPersonalRanking>();
  window->SetInfo("e", 0, Consts::EventType::point_ranking);
  Frames(2);
  Reply("/event/ranking", R"({"result": true, "idx": 0, "ranking": [
    {"rank": 1, "rewards": [{"code": 10100005, "amount": 20}]}, {"rank": 2}]})");
  EXPECT_EQ(window->lstRanking->datas.Count(), 2);
  EXPECT_NE(UI::GetText(window->txtRewards), "");
  EXPECT_TRUE(window->myRank->node()->active());
  window->popupBase->SetSelectTabIdx(1);
  Frames(2);
  Reply("/event/ranking", R"({"result": false})");
  EXPECT_FALSE(window->myRank->node()->active()) << "he is in no alliance";
  EXPECT_EQ(window->lstRanking->datas.Count(), 0);
  EXPECT_TRUE(window->lstRanking->none->active());
  EXPECT_EQ(UI::GetText(window->txtRewards), "");
}

TEST_F(Events, ShowTheWeeksPanel) {
  SessionState<QuestState>()->weeklyQuest = A<DailyQuestData>(R"({"point": 450,
    "expired": "2026-03-15T00:00:00Z", "quests": [{"code": 1, "group": 12, "status": 1},
    {"code": 1, "status": 3}, {"code": 1, "status": 2}], "rewards": [
    {"level": 1, "point": 100, "status": 3}, {"level": 2, "point": 300, "status": 2},
    {"level": 3, "point": 600, "status": 1}]})");
  auto week = Core::res()->Instant<PanelQuestWeekly>(FindNode("View"));
  Pass(0.3);
  Picture("weekly");
  EXPECT_FLOAT_EQ(week->barRewards->value(), 0.75);
  EXPECT_EQ(week->lstWeeklyQuests->GetData<QuestData>(0)->status, 3);
  EXPECT_EQ(week->boxWeeklyLevelRewards->AllHereOrBelow<NodeDailyQuestPointReward>().Count(), 3);
}

// Each level has an equal part of the bar.
TEST_F(Events, PlaceRewardsAlongTheBar) {
  const std::pair<int, float> cases[] = {{0, 0}, {60, 1 / 3.f}, {110, 0.5f}, {900, 1}};
  for (auto& [points, share] : cases) {
    auto gifts = Core::ui()->Popup<PopupBonusReward>();
    Frames(2);
    Reply("/event/gathering/bonusRewards",
          R"({"result": true, "maxPoint": 500, "bonusRewards": [{"level": 1, "need": 60},
          {"level": 2, "need": 160}, {"level": 3, "need": 320}], "rewardPoints": [{"level": 1,
          "point": 60, "status": 2}, {"level": 2, "status": 3}, {"level": 3}, {"level": 4}], "point": )" +
              std::to_string(points) + "}");
    EXPECT_NEAR(gifts->barProgress->value(), share, 1e-5) << points;
    EXPECT_EQ(gifts->boxRewards->AllHereOrBelow<NodeBonusRewardBox>().Count(), 4);
    gifts->boxRewards->AllHereOrBelow<NodeBonusRewardBox>()[1]->OnClickBox();
    auto content = Core::ui()->Get<PopupItemsGain>();
    ASSERT_TRUE(content);
    EXPECT_EQ(UI::GetText(content->txtTitle), Common::GetI2Text("reward_list")) << "it was claimed";
    content->Hide();
    // After a lost reply, the reward may have been claimed.
    server->Asked();
    gifts->Claim(1);
    EXPECT_TRUE(Asked("bonusRewards/claim"));
    harness::Lose("/event/gathering/bonusRewards/claim");
    EXPECT_TRUE(Asked("bonusRewards"));
    gifts->Hide();
    Frames(2);
  }
}

TEST_F(Events, ShowADotForClaimableRewards) {
  Open(2);
  Reply("/event/list",
        R"({"result": true, "events": [{"_id": "e", "mastCode": 601088, "reddot": 3}]})");
  Info(
      Consts::EventType::gathering, 601088, "",
      R"("eventKingdoms": [{"events": [{"status": 2}, {"status": 3}]}, {"events": [{"status": 2}]}])");
  EXPECT_EQ(UI::GetText(Core::ui()->Get<PanelQuestEvent>()->giftDot->txtCount), "1")
      << "beside two tasks";
  Pass(0.3);
  Picture("more_gifts");
  server->Asked();
  Reply("/event/gathering/bonusRewards/claim", R"({"result": true, "level": 1})");
  EXPECT_TRUE(Asked("event/list"));
}

TEST_F(Events, AddAnEventToTheOpenList) {
  Open(2);
  Offer("/event/list", 601088);
  Reply("/event/gathering/bonusRewards/claim", R"({"result": true, "level": 1})");
  Reply("/event/list", R"({"result": true, "events": [{"_id": "new", "order": 1, "mastCode": 605},
                                                       {"_id": "e", "order": 2, "mastCode": 601088}]})");
  auto page = Core::ui()->Get<PanelQuestEvent>();
  EXPECT_EQ(page->events.Count(), 2);
  EXPECT_EQ(page->selectedEventIdx, 1) << "the one in view stays";
}

TEST_F(Events, UpdateRewardsWithNewItems) {
  Core::ui()->Popup<PopupBonusReward>();
  Frames(2);
  Reply("/event/gathering/bonusRewards",
        R"({"result": true, "bonusRewards": [{"level": 1, "need": 60}]})");
  server->Asked();
  Data()->ItemUpdate(
      A<ItemUpdate>(R"({"delta": 3, "item": {"_id": "a", "amount": 3, "code": 10104132}})"));
  Reply("s/item/update", "{}");
  EXPECT_TRUE(Asked("bonusRewards"));
}

}  // namespace ostravel
