// How leaders, officers and members run an alliance and its rallies.
#include "alliance/over_recommend_alliance.h"
#include "alliance/panel_ally_battle.h"
#include "alliance/panel_ally_distribution.h"
#include "alliance/panel_ally_member.h"
#include "alliance/panel_ally_poll.h"
#include "alliance/popup_alliance.h"
#include "end_to_end/in_city.h"
#include "end_to_end/tour.h"
#include "engine/data/mapper.h"
#include "engine/host/host.h"
#include "harness/screen.h"
#include "march/popup_ally_battle_info.h"
#include "march/popup_field_march.h"
#include "net/api_alliance.h"
#include "profile/popup_kingdom_profile.h"
#include "services/core.h"
#include "services/time_manager.h"
#include "social/popup_chat.h"
#include "social/popup_mail_write.h"
#include "state/alliance_records.h"
#include "state/contest_records.h"
#include "state/data_manager.h"
#include "ui/reddot.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

struct AllianceCouncil : InCity {
  // Joins an alliance with this rank. One that isn't `full` has no history yet.
  void Sit(int rank, bool full = true) {
    auto seat = Json::Object();
    play.Tell("alliance", seat.Set("rank", rank).Set("full", full));
    ASSERT_TRUE(play.Until([] { return bool(Data()->kingdom->alliance); }));
    window = Core::ui()->Open<PopupAlliance>();
    ASSERT_TRUE(play.Until([&] { return window->lstSide->GetCount() > 3; }));
  }
  void Choose(const char* entry, const char* page, const char* picture = "") {
    window->lstSide->Select(window->MENU_LIST[window->lstTab->selectedIndex].IndexOf(entry));
    ASSERT_TRUE(play.Until([&] { return play.Sees(page); })) << entry;
    play.For(1);
    if (*picture) play.Picture(picture);
  }
  void Members() {
    window->lstTab->Select(1);
    ASSERT_TRUE(play.Until([&] { return play.Sees("NodeAllyMemberRank"); }));
    play.For(0.5);
  }
  // Opens the menu of the first member with a rank.
  void Touch(int rank) {
    auto page = Core::ui()->Get<PanelAllyMember>();
    auto group = page->lstRank->Get<NodeAllyMemberRank>(4 - rank);
    group->extended = true;
    group->UpdateExtends();
    play.For(0.3);
    page->ShowMenu(group->lstMember->Get<NodeAllyMemberInfo>(0));
    play.For(0.3);
  }

  Ptr<PopupAlliance> window;
};

TEST_F(AllianceCouncil, CreatesAndAnswersPolls) {
  Sit(4);
  Choose("GOVERNANCE", "NodeAllyPoll/btnVote", "ally_poll");
  ASSERT_TRUE(play.Tap("NodeAllyPoll/btnVote"));
  EXPECT_TRUE(play.Sees("PopupMessage"));  // no answer was selected
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  play.For(0.5);
  ASSERT_TRUE(play.Tap("NodeAllyPoll/txtSubject"));
  EXPECT_EQ(play.TextOf("PopupTextTooltip/txtTitle"),
            "Alliance");  // the whole question is visible
  Core::ui()->ClosePopup();
  play.For(0.5);
  ASSERT_TRUE(play.Tap("NodeAllyPoll/txtOptions[1]"));
  ASSERT_TRUE(play.Tap("NodeAllyPoll/btnVote"));
  auto page = Core::ui()->Get<PanelAllyPoll>();
  ASSERT_TRUE(play.Until([&] { return page->data[0]->selectedOption == 1; }));
  play.For(0.5);
  play.Picture("ally_poll_voted");
  ASSERT_TRUE(play.Tap("NodeAllyPoll/btnViewResult"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("NodePollResultDetail"); }));
  play.For(0.5);
  play.Picture("ally_poll_result");
  ASSERT_TRUE(play.Tap("PopupPollViewResult/NodeAllyVoter"));
  EXPECT_TRUE(play.Until([&] { return play.Sees("PopupKingdomProfile"); }));
  Core::ui()->ClosePopup<PopupKingdomProfile>();
  Core::ui()->ClosePopup<PopupPollViewResult>();
  play.For(0.5);

  Core::ui()->Open<PopupCreatePoll>();
  play.For(0.5);
  auto form = Core::ui()->Get<PopupCreatePoll>();
  form->ifSubject->SetText("Who guards the bridge?");
  form->ifOptions[0]->SetText("The riders");
  ASSERT_TRUE(play.Tap("PopupCreatePoll/btnCreate"));
  EXPECT_TRUE(play.Sees("PopupMessage"));  // a poll needs two answers
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  form->ifOptions[3]->SetText("The archers");
  play.For(0.5);
  play.Picture("create_poll");
  // the form closes after the list was refetched
  play.Answer("/alliance/poll/create", "unheard", true);
  ASSERT_TRUE(play.Tap("PopupCreatePoll/btnCreate"));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupCreatePoll"); }));
  ASSERT_TRUE(play.Until([&] { return page->data[0]->subject == "Who guards the bridge?"; }));
  EXPECT_EQ(page->data[0]->options.Count(), 2);
  EXPECT_EQ(page->data[0]->options[1]->content, "The archers");

  // The form closes though the server asked for a captcha first.
  Core::ui()->Open<PopupCreatePoll>();
  play.For(0.5);
  form = Core::ui()->Get<PopupCreatePoll>();
  form->ifSubject->SetText("Who mans the tower?");
  for (int i : {0, 1}) form->ifOptions[i]->SetText(i ? "Everybody" : "Nobody");
  dynamic_cast<DesktopHost&>(TheHost()).Script("system.show", "a person", 0.5);
  play.Answer("/alliance/poll/create", "refuse", Json::Object().Set("code", "need_recaptcha"));
  ASSERT_TRUE(play.Tap("PopupCreatePoll/btnCreate"));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupCreatePoll"); }));
  EXPECT_TRUE(play.Until([&] { return page->data[0]->subject == "Who mans the tower?"; }));
  // the page with the rights of each rank
  const int rights = window->MENU_LIST[0].IndexOf("GOVERNANCE_SUB2");
  EXPECT_GE(window->lstSide->items[rights]->node()->WorldRect().y,
            window->lstSide->node()->WorldRect().y);  // the list scrolls to it
  window->lstSide->Select(rights);
  play.For(1);
  play.Picture("ally_rights");
  EXPECT_TRUE(play.Sees("PanelAllyPoll/NodeAllyMemberAuth"));
}

TEST_F(AllianceCouncil, ShowsThePollsResultToEverybody) {
  Sit(1);
  Choose("GOVERNANCE", "NodeAllyPoll/btnVote");
  auto list = Core::ui()->Get<PanelAllyPoll>()->lstPolls;
  auto over = [&] { return list->Get<NodeAllyPoll>(2); };
  EXPECT_EQ(over()->data->selectedOption, -1);
  EXPECT_TRUE(over()->btnViewResult->active());
  EXPECT_FALSE(over()->btnVote->active());
}

TEST_F(AllianceCouncil, PromotesAndRemovesMembers) {
  Sit(99);
  Members();
  play.Picture("ally_member_leader");
  ASSERT_TRUE(play.Tap("nodeLeader"));  // the player's own entry
  play.For(0.3);
  EXPECT_TRUE(play.Sees("menuMember/buttons[0]"));
  EXPECT_FALSE(play.Sees("menuMember/buttons[3]")) << "nobody reinforces himself";
  play.Picture("ally_member_self");
  Touch(2);
  play.Picture("ally_member_menu");
  auto page = Core::ui()->Get<PanelAllyMember>();
  const std::string id = page->menuMember->data->kingdomId;
  ASSERT_TRUE(play.Tap("menuMember/buttons[4]"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupAllyMemberAppoint"); }));
  play.For(0.5);
  play.Picture("ally_appoint");
  ASSERT_TRUE(play.Tap("PopupAllyMemberAppoint/buttons[2]"));
  ASSERT_TRUE(play.Tap("PopupAllyMemberAppoint/btnOK"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  auto rankOf = [&](const std::string& kingdom) {
    for (auto& group : page->list->members)
      for (auto& member : group->members)
        if (member->kingdomId == kingdom) return group->_id;
    return 0;
  };
  ASSERT_TRUE(play.Until([&] { return rankOf(id) == 3; }));
  play.For(0.5);
  Touch(1);
  const std::string gone = page->menuMember->data->kingdomId;
  ASSERT_TRUE(play.Tap("menuMember/buttons[5]"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  ASSERT_TRUE(play.Until([&] { return rankOf(gone) == 0; }));
  play.For(0.5);
  play.Picture("ally_member_gone");

  // Reinforces a member.
  Touch(2);
  ASSERT_TRUE(play.Tap("menuMember/buttons[3]"));
  ASSERT_TRUE(play.Until([] { return bool(Find<PopupFieldMarch>()); }));
  EXPECT_FALSE(Find<PopupAlliance>());
  play.For(1);
  play.Picture("ally_support");
  Core::ui()->ClearPopups();
  play.For(0.5);
  window = Core::ui()->Open<PopupAlliance>();
  ASSERT_TRUE(play.Until([&] { return window->lstTab->GetCount() > 1; }));
  window->lstTab->Select(2);
  play.For(0.5);
  ASSERT_TRUE(play.Tap("PopupAlliance/btnLeave"));
  EXPECT_FALSE(play.Sees("PopupMessage")) << "a leader names another one first";
  Members();
  page = Core::ui()->Get<PanelAllyMember>();

  // Makes another member the leader. The leader's buttons disappear.
  APIService::AllianceMemberRank(id, 99, 0);
  ASSERT_TRUE(play.Until([&] { return rankOf(id) == 99; }));
  window->lstTab->Select(0);
  Choose("ALLIANCE_DISTRIBUTION", "NodeAllyDistributionMemberRank", "ally_distribution_member");
  EXPECT_FALSE(play.Sees("PanelAllyDistribution/btnDistribute"));
}

// Each name opens a chat or a letter.
TEST_F(AllianceCouncil, OpensChatsAndLettersFromNames) {
  Sit(4);
  Members();
  Touch(2);
  const auto friendly = Core::ui()->Get<PanelAllyMember>()->menuMember->data;
  auto letter = [&] { return Core::ui()->Get<PopupMailWrite>(); };
  auto talks = [&] {
    return play.Until([&] {
      auto chat = Core::ui()->Get<PopupChat>();
      return chat && chat->currentChannel && chat->currentChannel->kingdomId == friendly->kingdomId;
    });
  };
  ASSERT_TRUE(play.Tap("menuMember/buttons[2]"));
  ASSERT_TRUE(play.Until([&] { return letter() && letter()->receivers.Count() == 1; }));
  EXPECT_EQ(letter()->receivers[0]->name, friendly->name);
  letter()->Close();
  play.For(0.5);
  Touch(2);
  ASSERT_TRUE(play.Tap("menuMember/buttons[1]"));
  EXPECT_TRUE(talks());
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupAlliance"); }));
  Core::ui()->ClearPopups();
  play.For(0.5);

  Core::ui()->Open<PopupKingdomProfile>()->SetOtherProfile(friendly->kingdomId);
  ASSERT_TRUE(play.Until([&] { return play.Sees("panelKingdom/btnMail"); }));
  play.For(0.5);
  ASSERT_TRUE(play.Tap("panelKingdom/btnMail"));
  ASSERT_TRUE(play.Until([&] { return bool(letter()); }));
  EXPECT_EQ(letter()->receiverName, friendly->name);
  letter()->Close();
  play.For(0.5);
  ASSERT_TRUE(play.Tap("panelKingdom/btnChat"));
  EXPECT_TRUE(talks());
  Core::ui()->ClearPopups();
  play.For(0.5);

  window = Core::ui()->Open<PopupAlliance>();
  ASSERT_TRUE(play.Until([&] { return play.Sees("PanelAllyInfo/btnMail"); }));
  play.For(0.5);
  ASSERT_TRUE(play.Tap("PanelAllyInfo/btnMail"));
  ASSERT_TRUE(
      play.Until([&] { return letter() && letter()->mode == PopupMailWrite::Mode::alliance; }));
}

TEST_F(AllianceCouncil, DistributesMedals) {
  Sit(99);
  Choose("ALLIANCE_DISTRIBUTION", "NodeAllyDistributionMemberRank", "ally_distribution");
  auto page = Core::ui()->Get<PanelAllyDistribution>();
  const int all = page->totalMedal;
  ASSERT_TRUE(play.Tap("nodeLeader/btnDistribution"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupDistribution"); }));
  play.For(0.5);
  harness::Type(*Core::ui()->Get<PopupDistribution>()->inputField, "7");
  play.Picture("distribution");
  ASSERT_TRUE(play.Tap("PopupDistribution/btnDitribution"));
  EXPECT_TRUE(play.Until([&] { return page->totalMedal == all - 7; }));
  const int friends = page->rankList[0]->members.Count();
  page->SetRankDistribution(0, all);  // more than available
  EXPECT_EQ(page->totalMedal, all - 7);
  page->SetRankDistribution(0, 2);
  EXPECT_EQ(page->totalMedal, all - 7 - 2 * friends);
  play.For(0.5);
  ASSERT_TRUE(play.Tap("NodeAllyDistributionMemberRank/imgBg"));
  play.For(0.5);
  play.Picture("ally_distribution_plan");
  ASSERT_TRUE(play.Tap("PanelAllyDistribution/btnDistribute"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  ASSERT_TRUE(play.Until([&] { return page->rankLeader->delta == 0; }));
  EXPECT_EQ(page->totalMedal, all - 7 - 2 * friends);
  EXPECT_EQ(page->rankLeader->medal, 7);
  play.For(0.5);
  ASSERT_TRUE(play.Tap("PanelAllyDistribution/btnHistory"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMedalHistory/NodeMedalHistory"); }));
  play.For(0.5);
  play.Picture("medal_history");
}

TEST_F(AllianceCouncil, JoinsARally) {
  State(R"({"troops": {"50100103": 500}})");
  Sit(1);
  Choose("ALLIANCE_BATTLE", "PanelAllyBattle");
  auto page = Core::ui()->Get<PanelAllyBattle>();
  // neighbours start marching when a player is online
  ASSERT_TRUE(play.Until([&] { return !page->filterData.empty(); }));
  play.For(0.5);
  play.Picture("ally_battle");
  const int all = page->filterData.Count();
  for (int filter : {0, 1, 2, 3}) page->OnClickCheckBox(filter);
  play.For(0.3);
  play.Picture("ally_battle_scouts");
  EXPECT_GT(page->filterData.Count(), 0);
  EXPECT_LT(page->filterData.Count(), all);
  EXPECT_EQ(UI::GetText(window->lstSide->Get<NodeAllianceMenu>(1)->wgReddot->txtCount),
            std::to_string(page->filterData.Count()));
  for (int filter : {0, 1, 2, 3}) page->OnClickCheckBox(filter);
  EXPECT_EQ(page->filterData.Count(), all);
  for (int i = 2; i < all; i += 3) {
    page->lstBattle->scrollRect->SetPosition({0, 1 - float(i) / float(all - 1)});
    play.For(0.3);
    play.Picture("ally_battle_" + std::to_string(i));
  }
  page->lstBattle->ScrollToTop();
  play.For(0.3);
  ASSERT_TRUE(play.Tap("NodeAllyBattle/txtNumTroops"));
  ASSERT_TRUE(play.Until([] {
    auto* info = Find<PopupAllyBattleInfo>();
    return info && info->data;
  }));
  play.For(0.7);
  play.Picture("ally_battle_info");
  ASSERT_TRUE(play.Tap("PopupAllyBattleInfo/btnJoin"));
  ASSERT_TRUE(play.Until([] {
    auto* march = Find<PopupFieldMarch>();
    return march && !march->datas.empty();
  }));
  play.For(1);
  play.Picture("ally_battle_join");
}

// The pages of an alliance without history, and the end of the membership.
TEST_F(AllianceCouncil, ShowsEmptyPagesAndClosesAfterRemoval) {
  Sit(2, false);
  Choose("ALLIANCE_BATTLE", "PanelAllyBattle/objText", "empty_battle");
  const Json list = Json::Object().Set("path", "/alliance/battle/list/v2");
  const int asked = play.Tell("requests", list).Count();
  play.Tell("push", Json::Parse(R"({"event": "/alliance/rally/update", "data": {}})"));
  EXPECT_TRUE(play.Until([&] { return play.Tell("requests", list).Count() > asked; }));
  play.Tell("visit", Json::Parse(R"({"marchType": 2})"));  // a neighbour attacks alone
  EXPECT_TRUE(play.Until([&] { return play.Sees("NodeAllyBattle"); }));
  Choose("GOVERNANCE", "NodeAllyPoll/btnCreate", "empty_poll");
  Choose("ALLIANCE_DISTRIBUTION", "NodeAllyDistributionMemberRank", "empty_distribution");
  Members();
  play.Picture("empty_members");
  // The player is removed while the window is open, and learns it from the next reply.
  play.Tell("alliance", Json::Object().Set("rank", 0));
  window->lstTab->Select(0);
  Choose("ALLIANCE_HELP", "PanelAllyStart");
  EXPECT_FALSE(Data()->kingdom->alliance);
  play.Picture("sent_away");
}

// Opens a page of the window when the player's rank is known.
void Turn(int tab, const char* entry) {
  auto window = Core::ui()->Get<PopupAlliance>();
  if (!window || window->MENU_LIST.empty())
    return Core::time()->Invoke(Handler::Detached([tab, entry] { Turn(tab, entry); }), 0.2f);
  window->lstTab->Select(tab);
  if (*entry) window->lstSide->Select(window->MENU_LIST[tab].IndexOf(entry));
}
Stop Page(int tab, const char* entry, const char* page) {
  return {page, [tab, entry] {
            Core::ui()->Popup<PopupAlliance>();
            Turn(tab, entry);
          }};
}
const Stop alliance{"PopupAlliance", [] { Core::ui()->Popup<PopupAlliance>(); }};
const Stop pages[] = {Page(0, "ALLIANCE_BATTLE", "PanelAllyBattle"),
                      Page(0, "ALLIANCE_GIFT", "PanelAllyGift"),
                      Page(0, "ALLIANCE_HELP", "PanelAllyHelp"),
                      Page(0, "GOVERNANCE", "PanelAllyPoll"),
                      Page(0, "ALLIANCE_DISTRIBUTION", "PanelAllyDistribution"),
                      Page(1, "", "PanelAllyMember"),
                      Page(2, "ALLIANCE_LIST", "PanelAllyList"),
                      Page(2, "ALLIANCE_RANKING", "PanelAllyRanking"),
                      Page(2, "ALLIANCE_APPLICATION_LIST", "PanelAllyApply"),
                      Page(2, "ALLIANCE_INVITE", "PanelAllyInvite"),
                      Page(2, "ALLIANCE_SETTING", "PanelAllySetting")};
const Stop offer{
    "OverRecommendAlliance", [] {
      auto alliance = Read<AllianceData>(
          Json::Parse(R"({"_id": "a", "tag": "OAK", "leaderKingdom": {"name": "Bo Longbridge"}})"));
      Core::ui()->Popup<OverRecommendAlliance>()->SetInfo(alliance);
    }};
const Stop poll{"PopupCreatePoll", [] { Core::ui()->Popup<PopupCreatePoll>(); }};
const Stop medals{"PopupMedalHistory", [] { Core::ui()->Popup<PopupMedalHistory>(); }};
const Stop rights{"PopupAllyMemberAuth", [] { Core::ui()->Popup<PopupAllyMemberAuth>(); }};

}  // namespace
}  // namespace ostravel
