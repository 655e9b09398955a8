// Finding, founding and leading an alliance.
#include "alliance/panel_ally_create.h"
#include "alliance/panel_ally_list.h"
#include "alliance/panel_ally_member.h"
#include "alliance/popup_alliance.h"
#include "end_to_end/in_city.h"
#include "engine/ui/pointer.h"
#include "net/api_alliance.h"
#include "services/core.h"
#include "state/alliance_records.h"
#include "state/alliance_state.h"
#include "state/data_manager.h"
#include "ui/popup_text_input.h"
#include "ui/popup_toast.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

using Mode = PopupAlliance::Mode;

struct Alliances : InCity {
  Ptr<PopupAlliance> Open() {
    auto window = Core::ui()->Open<PopupAlliance>();
    play.Until([&] { return play.Sees("PanelAllyInfo") || play.Sees("PanelAllyStart"); });
    play.For(0.5);
    return window;
  }
  static Ref<KingdomData> Me() { return Data()->kingdom; }
};

TEST_F(Alliances, AcceptANewPlayerAfterTwoTaps) {
  auto window = Open();
  play.Picture("ally_start");
  ASSERT_TRUE(play.Tap("PanelAllyStart/btnJoin"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PanelAllyJoin/NodeAllyJoin"); }));
  play.For(1);
  play.Picture("ally_join");
  play.Answer("/alliance/join", "refuse", Json::Parse(R"({"code": "full_alliance"})"));
  ASSERT_TRUE(play.Tap("PanelAllyJoin/btnJoin"));
  play.For(1);
  EXPECT_FALSE(Me()->alliance);
  ASSERT_TRUE(play.Tap("PanelAllyJoin/btnJoin"));  // still works after a refusal
  play.For(1);
  ASSERT_TRUE(play.Until([&] { return play.Sees("PanelAllyInfo"); }));
  EXPECT_EQ(window->mode, Mode::member);
  play.For(1);
  play.Picture("ally_info");
  window->lstSide->Select(1);
  ASSERT_TRUE(play.Until([&] { return play.Sees("PanelAllyBattle"); }));
  play.For(0.5);
  ASSERT_TRUE(play.Tap("NodeAllianceMenu/txtTitle"));  // the label works like the icon
  ASSERT_TRUE(play.Until([&] { return play.Sees("PanelAllyInfo"); }));
  window->lstTab->Select(1);
  ASSERT_TRUE(play.Until([&] { return play.Sees("NodeAllyMemberRank"); }));
  play.For(0.5);
  auto page = Core::ui()->Get<PanelAllyMember>();
  ASSERT_TRUE(page);
  ASSERT_TRUE(play.Tap("NodeAllyMemberRank/imgBg"));
  play.For(0.5);
  page->ShowMenu(page->nodeLeader);
  play.For(0.3);
  play.Picture("ally_members");
  window->lstTab->Select(2);
  play.For(1.5);
  play.Picture("ally_manage");
  ASSERT_TRUE(play.Tap("PopupAlliance/btnLeave"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  ASSERT_TRUE(play.Until([&] { return !play.Sees("PopupAlliance"); }));
  EXPECT_FALSE(Me()->alliance);
}

// An invitation opens by itself. A player who accepts it sees the alliance, and can return to the
// city.
TEST_F(Alliances, InviteNewPlayers) {
  APIService::AllianceRecommend();
  ASSERT_TRUE(play.Until([&] { return play.Sees("OverRecommendAlliance/txtName"); }));
  play.For(0.5);
  ASSERT_TRUE(play.Tap("OverRecommendAlliance/btnJoin"));
  ASSERT_TRUE(play.Until([] { return bool(Me()->alliance); }));
  // Other toasts may come first.
  EXPECT_TRUE(play.Until([] {
    const auto toasts = FindAllActive<PopupToast>();
    return std::any_of(toasts.begin(), toasts.end(), [](const Ptr<PopupToast>& toast) {
      return UI::GetText(toast->txtMessage).find(Me()->alliance->name) != std::string::npos;
    });
  }));
  EXPECT_FALSE(play.Sees("OverRecommendAlliance"));
  Open();
  ASSERT_TRUE(play.Tap("PopupAlliance/btnBack"));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupAlliance"); }));
}

// The application may be accepted much later, and on a bad connection.
TEST_F(Alliances, OpenWhenAnApplicationIsAccepted) {
  auto window = Open();
  ASSERT_TRUE(play.Tap("PanelAllyStart/btnJoin"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PanelAllyJoin/NodeAllyJoin"); }));
  play.Answer("/alliance/info/my", "lost", true);
  State(R"({"alliance": true})");
  EXPECT_TRUE(play.Until([&] { return play.Sees("PanelAllyInfo"); }));
  EXPECT_EQ(window->mode, Mode::member);
}

// The page scrolls to the recommended research, unless the player has selected another one by then.
TEST_F(Alliances, KeepTheLastSelectedResearch) {
  play.Tell("alliance", Json::Parse(R"({"rank": 1, "full": true})"));
  auto window = Open();
  play.Answer("/alliance/research/list", "held", true, 2);
  const int research = window->MENU_LIST[0].IndexOf("ALLIANCE_TECH"), home = research + 2;
  for (int entry : {research, home}) {
    window->lstSide->Select(entry);
    play.For(0.5);
  }
  play.Tell("calm");
  ASSERT_TRUE(play.Until([&] { return play.Sees("PanelAllyTech/NodeResearch"); }));
  play.For(0.5);
  EXPECT_EQ(window->lstSide->selectedIndex, home);
}

TEST_F(Alliances, AreFoundedAndLed) {
  auto window = Open();
  const Vec2 at = Screen::ToPixels(play.Find("PanelAllyStart/btnCreate")->WorldRect().center());
  ASSERT_TRUE(play.Tap("PanelAllyStart/btnCreate"));
  pointer::QueuePress(0, at);  // the second tap of a double tap must not hit the page that opened
  play.For(0.05);
  pointer::QueueRelease(0, at);
  play.For(0.5);
  EXPECT_FALSE(play.Sees("PopupTextArea"));
  ASSERT_TRUE(play.Tap("PanelAllyCreate/btnCreate"));
  EXPECT_TRUE(play.Sees("PopupMessage"));  // no tag was entered
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  play.For(0.5);
  ASSERT_TRUE(play.Tap("PanelAllyCreate/btnName"));
  Core::ui()->Get<PopupTextInput>()->Set("ZigZaggers");
  play.For(0.5);
  ASSERT_TRUE(play.Tap("PopupTextInput/btnConfirm"));
  Core::ui()->Get<PanelAllyCreate>()->flag->backShape = 3;
  Core::ui()->ClearPopups();  // a lost connection closes all windows
  play.For(1);
  window = Open();
  ASSERT_TRUE(play.Tap("PanelAllyStart/btnCreate"));
  play.For(0.5);
  auto page = Core::ui()->Get<PanelAllyCreate>();
  ASSERT_TRUE(page);
  EXPECT_EQ(UI::GetText(page->txtName), "ZigZaggers") << "what was written is still there";
  EXPECT_EQ(page->flag->backShape, 3) << "and what was chosen";
  UI::SetText(page->txtTag, "ZIGZ");
  play.Picture("ally_create");
  play.Answer("/alliance/create", "unheard", true);  // founded, but the reply is lost
  ASSERT_TRUE(play.Tap("PanelAllyCreate/btnCreate"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PanelAllyInfo"); }));
  EXPECT_EQ(window->mode, Mode::admin);
  EXPECT_EQ(Me()->alliance->tag, "ZIGZ");
  Core::ui()->ClearPopups();
  ASSERT_TRUE(play.Tap("PanelBottom/imgChannel"));
  play.For(0.5);
  play.Picture("ally_silent");
  EXPECT_TRUE(play.Sees("panelChat/none")) << "an invitation to speak, where nobody has yet";
}

// A member helps others and opens gifts. The leader of a new alliance accepts and invites people.
TEST_F(Alliances, HelpDonateAndGrow) {
  State(R"({"alliance": true, "crystal": 900})");
  auto window = Open();
  auto choose = [&](const char* entry, const char* page) {
    window->lstSide->Select(window->MENU_LIST[window->lstTab->selectedIndex].IndexOf(entry));
    ASSERT_TRUE(play.Until([&] { return play.Sees(page); })) << entry;
    play.For(1);
    play.Picture(entry);
  };
  choose("ALLIANCE_HELP", "PanelAllyHelp/NodeHelpItem");
  ASSERT_TRUE(play.Tap("PanelAllyHelp/btnHelpAll"));
  EXPECT_TRUE(play.Until([&] { return play.Sees("PanelAllyHelp/goNoHelp"); }));
  const Json list = Json::Parse(R"({"path": "/alliance/help/list"})");
  const int asked = play.Tell("requests", list).Count();
  play.Tell("push",
            Json::Parse(R"({"event": "/task/update", "data": {"_id": "hers", "code": 1}})"));
  EXPECT_TRUE(play.Until([&] { return play.Tell("requests", list).Count() > asked; }))
      << "a friend who helped has changed a task";
  choose("ALLIANCE_GIFT", "PanelAllyGift/NodeAllyGift");
  const std::string open = play.TextOf("PanelAllyGift/txtMGCnt");
  ASSERT_TRUE(play.Tap("NodeAllyGift/objBtnOpen"));
  EXPECT_TRUE(play.Until([&] { return play.Sees("NodeAllyGift/goOpen"); }));
  EXPECT_TRUE(play.Until([&] { return play.TextOf("PanelAllyGift/txtMGCnt") != open; }));
  play.For(0.5);
  play.Picture("ally_gift_open");
  window->lstTab->Select(2);
  choose("ALLIANCE_RANKING", "PanelAllyRanking/NodeAllyRanking");
  ASSERT_TRUE(play.Tap("NodeAllyRanking/txtRankingName"));
  EXPECT_TRUE(play.Until([&] { return play.Sees("PopupAllyRanking/NodeAllyMemberRanking"); }));
  play.For(0.5);
  play.Picture("ally_ranking_list");
  Core::ui()->ClearPopups();
  State(R"({"alliance": ""})");
  play.For(1);
  window = Open();
  ASSERT_TRUE(play.Tap("PanelAllyStart/btnCreate"));
  play.For(0.5);
  auto page = Core::ui()->Get<PanelAllyCreate>();
  UI::SetText(page->txtTag, "ZAGS");
  UI::SetText(page->txtName, "ZagZiggers");
  ASSERT_TRUE(play.Tap("PanelAllyCreate/btnCreate"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PanelAllyInfo"); }));
  window->lstTab->Select(2);
  choose("ALLIANCE_APPLICATION_LIST", "PanelAllyApply/NodeAllyMemberRequest");
  ASSERT_TRUE(play.Tap("NodeAllyMemberRequest/btnAccept"));
  play.For(0.5);
  choose("ALLIANCE_INVITE", "PanelAllyInvite/NodeAllyMemberInvite");
  ASSERT_TRUE(play.Tap("NodeAllyMemberInvite/btnInvite"));
  EXPECT_TRUE(play.Until([&] { return play.Sees("NodeAllyMemberInvite/txtInviteComplete"); }));
  choose("ALLIANCE_SETTING", "PanelAllySetting");
  APIService::AllianceChangeTag("ZOGS");
  EXPECT_TRUE(play.Until([&] { return Me()->alliance->tag == "ZOGS"; }));
  EXPECT_TRUE(SessionState<AllianceState>()->myAllianceInfo->my);  // the player is still the leader
}

// Each page is filled in the end, and a refusal doesn't block it.
TEST_F(Alliances, FillTheirPagesOnABadConnection) {
  play.Tell("quiet");  // pushes about rallies would also fill a page
  play.Tell("alliance", Json::Parse(R"({"rank": 99})"));
  ASSERT_TRUE(play.Until([] { return bool(Me()->alliance); }));
  const struct {
    int tab;
    const char *entry, *path, *row;
  } pages[] = {{0, "ALLIANCE_BATTLE", "battle/list/v2", "NodeAllyBattle"},
               {0, "ALLIANCE_BUILDING", "building/list", "NodeAllianceBuilding"},
               {0, "ALLIANCE_TECH", "research/list", "NodeResearch"},
               {0, "ALLIANCE_GIFT", "gift/list", "NodeAllyGift"},
               {0, "ALLIANCE_HELP", "help/list", "NodeHelpItem"},
               {0, "ALLIANCE_SHOP", "shop/list", "PanelAllyShop/NodeItem"},
               {0, "ALLIANCE_SHOP_SUPPLY", "shop/supply/list", "PanelAllyShopSupply/NodeItem"},
               {0, "GOVERNANCE", "poll/list", "NodeAllyPoll"},
               {0, "ALLIANCE_DISTRIBUTION", "medal/list", "NodeAllyDistributionMemberRank"},
               {2, "ALLIANCE_LIST", "search", "NodeAllyJoin"},
               {2, "ALLIANCE_RANKING", "ranking/dashboard", "NodeAllyRanking"},
               {2, "ALLIANCE_APPLICATION_LIST", "request/list", "NodeAllyMemberRequest"},
               {2, "ALLIANCE_INVITE", "invite/list", "NodeAllyMemberInvite"}};
  auto window = Open();
  auto waits = [] {
    const auto all = FindAllActive<UI>();
    return std::any_of(all.begin(), all.end(), [](auto& one) { return one->IsLoading(); });
  };
  for (auto& [tab, entry, path, row] : pages) {
    SCOPED_TRACE(entry);
    window->lstTab->Select(tab);
    play.For(0.2);
    play.Until([&] { return !waits(); });
    for (const char* how : {"refuse", "lost", "late"}) {
      SCOPED_TRACE(how);
      play.Answer("/alliance/" + std::string(path), how,
                  std::string(how) == "refuse" ? Json::Parse(R"({"code": "unknown"})") : Json(300));
      window->lstSide->Select(window->MENU_LIST[tab].IndexOf(entry));
      play.For(0.2);
      EXPECT_TRUE(waits());
      EXPECT_FALSE(play.Sees(row));
      play.Picture(std::string("line_") + how + "_" + entry);
      if (std::string(how) != "refuse") {
        EXPECT_TRUE(play.Until([&] { return play.Sees(row); }));
      }
      EXPECT_TRUE(play.Until([&] { return !waits(); }));
    }
  }
}

// Opens another alliance's window above the own one.
TEST_F(Alliances, OpenAboveEachOther) {
  State(R"({"alliance": true})");
  auto own = Open();
  auto data = Data();
  ASSERT_TRUE(SessionState<AllianceState>()->allianceInfo);
  const std::string mine = SessionState<AllianceState>()->allianceInfo->_id;
  auto other = Core::ui()->Open<PopupAlliance>();
  other->SetAllianceId("alliance1036");
  ASSERT_TRUE(play.Until([&] {
    return SessionState<AllianceState>()->allianceInfo &&
           SessionState<AllianceState>()->allianceInfo->_id != mine;
  }));
  EXPECT_EQ(other->mode, Mode::not_member);
  EXPECT_FALSE(other->btnJoin->active());
  other->Close();
  ASSERT_TRUE(play.Until([&] {
    return SessionState<AllianceState>()->allianceInfo &&
           SessionState<AllianceState>()->allianceInfo->_id == mine;
  }));
  EXPECT_EQ(SessionState<AllianceState>()->allianceIdForInfo, "");
  // A player who was removed sees the start page.
  play.Answer("/alliance/info/my", "refuse", Json::Parse(R"({"code": "not_in_alliance"})"));
  own->CheckInfo();
  EXPECT_TRUE(play.Until([&] { return play.Sees("PanelAllyStart"); }));
}

}  // namespace
}  // namespace ostravel
