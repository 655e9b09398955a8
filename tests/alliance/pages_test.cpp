// Alliance pages, without a server.
#include "alliance/node_ally_history.h"
#include "alliance/panel_ally_battle.h"
#include "alliance/panel_ally_distribution.h"
#include "alliance/panel_ally_gift.h"
#include "alliance/panel_ally_info.h"
#include "alliance/panel_ally_list.h"
#include "alliance/panel_ally_member.h"
#include "alliance/panel_ally_poll.h"
#include "alliance/panel_ally_ranking.h"
#include "alliance/panel_ally_setting.h"
#include "alliance/panel_ally_tech.h"
#include "alliance/popup_alliance.h"
#include "alliance/popup_ally_tech_info.h"
#include "cards/node_profile_img.h"
#include "engine/core/settings.h"
#include "engine/data/mapper.h"
#include "engine/data/text.h"
#include "engine/draw/screen.h"
#include "harness/answers.h"
#include "harness/stage.h"
#include "net/network.h"
#include "services/common.h"
#include "social/popup_mail_write.h"
#include "state/alliance_records.h"
#include "state/alliance_state.h"
#include "state/contest_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/popup_message.h"
#include "ui/popup_toast.h"

namespace ostravel {
namespace {

struct AlliancePages : Stage {
  std::shared_ptr<harness::SilentServer> server = std::make_shared<harness::SilentServer>();

  AlliancePages() {
    SetHttp(server);
    Network::otherProfile = "{\"api\":\"http://127.0.0.1\"}";
    Node::Create("Network")->Add<Network>();
    Data()->kingdom = Read<KingdomData>(
        Json::Parse(R"({"_id": "me", "name": "Aldric", "allianceId": "oak", "loc": [1, 10, 10]})"));
  }
  ~AlliancePages() override { SetHttp(nullptr); }
  // Adds the page to an alliance window.
  template <class T>
  Ptr<T> Page(const std::string& name) {
    auto page = Show("<Node w=\"1450\" h=\"830\"><Template of=\"" + name + "\"/></Node>");
    Frames(2);
    return page->AllHereOrBelow<T>()[0];
  }
};

TEST_F(AlliancePages, FilterBattlesByKind) {
  auto page = Page<PanelAllyBattle>("PanelAllyBattle");
  auto& battles = SessionState<AllianceState>()->allianceBattles;
  const std::string ours = R"("fromAlliance": {"_id": "oak"})",
                    enemy = R"("fromAlliance": {"_id": "elm"})";
  const struct {
    const char* id;
    std::string record;
  } wars[] = {
      {"hunt",
       ours +
           R"(, "isRally": true, "marchType": 5, "state": 4, "targetMonster": {"code": 20200201})"},
      {"back",
       ours +
           R"(, "isRally": true, "marchType": 2, "state": 2, "targetKingdom": {"_id": "bo", "allianceId": "elm"})"},
      {"mine",
       ours +
           R"(, "marchType": 2, "state": 1, "leaderKingdom": {"_id": "me", "allianceId": "oak"}, "targetKingdom": {"_id": "bo"})"},
      {"led",
       ours + R"(, "isRally": true, "marchType": 2, "state": 4, "leaderKingdom": {"_id": "me"})"},
      {"joined",
       ours +
           R"(, "isRally": true, "isJoined": true, "marchType": 2, "state": 4, "leaderKingdom": {"_id": "ada"})"},
      {"raid",
       enemy +
           R"(, "marchType": 2, "state": 1, "targetKingdom": {"_id": "ada", "allianceId": "oak"})"},
      {"tower",
       enemy +
           R"(, "isRally": true, "marchType": 2, "state": 1, "targetBuilding": {"code": 20600102})"},
      {"shrine",
       enemy +
           R"(, "isRally": true, "marchType": 2, "state": 4, "targetShrine": {"code": 302, "fo": {"code": 20400301}})"},
      {"spy",
       enemy +
           R"(, "marchType": 6, "state": 1, "targetKingdom": {"_id": "me", "allianceId": "oak"})"},
      {"wave",
       R"("marchType": 9, "state": 1, "targetKingdom": {"_id": "ada", "allianceId": "oak"})"}};
  battles.clear();
  for (auto& war : wars) {
    battles.Add(Read<AllianceBattleData>(
        Json::Parse("{\"_id\": \"" + std::string(war.id) + "\", " + war.record + "}")));
    battles.back()->endTime = Data()->GetServerTime() + 100;
  }
  auto shown = [&](const std::set<int>& filters) {
    for (int i = 0; i < 5; i++)
      settings::SetInt("AllyBattle_Check" + std::to_string(i), int(filters.count(i)));
    page->Render();
    std::string all;
    for (auto& battle : page->filterData) all += battle->_id + " ";
    return all;
  };
  EXPECT_EQ(shown({0, 1, 2, 3, 4}), "hunt back mine led joined raid tower shrine spy wave ");
  EXPECT_EQ(shown({0}), "hunt mine led joined ");
  EXPECT_EQ(shown({1}), "mine led joined spy ");
  EXPECT_EQ(shown({2}), "mine raid tower spy wave ");
  EXPECT_EQ(shown({3}), "shrine ");
  EXPECT_EQ(shown({4}), "spy ");
  EXPECT_EQ(shown({3, 4}), "shrine spy ");
  EXPECT_EQ(shown({}), "");
  EXPECT_TRUE(page->objText->active());
  EXPECT_EQ(page->objText->AllHereOrBelow<Text>()[0]->text(), "No such battles at the moment.");
  battles[0]->endTime = Data()->GetServerTime() + -5;
  page->OnUpdateBattleList();
  EXPECT_EQ(battles.Count(), 9);  // battles that have ended are removed from the state, too
}

// The rally is cancelled in the window above the page.
TEST_F(AlliancePages, RemoveCancelledRallies) {
  const char* const path = "/alliance/battle/list/v2";
  auto page = Page<PanelAllyBattle>("PanelAllyBattle");
  harness::Reply(path, Json::Parse(R"({"result": true, "battles": []})"));
  server->Asked();
  harness::Reply("/field/rally/cancel", Json::Parse(R"({"result": true})"));
  Frames(2);
  EXPECT_NE(server->Asked().find(path), std::string::npos);
}

// Happens when a search finds no alliance.
TEST_F(AlliancePages, AreEmptyWithoutASelectedAlliance) {
  for (const char* name : {"PanelAllyList", "PanelAllyJoin"}) {
    auto page = Page<PanelAllyList>(name);
    EXPECT_FALSE(page->txtPower->node()->ActiveInTree()) << name;
    page->data = Make<AllianceData>();
    page->Render();
    EXPECT_TRUE(page->txtPower->node()->ActiveInTree()) << name;
  }
}

TEST_F(AlliancePages, ClearTheSelectionWithTheSearchResults) {
  auto page = Page<PanelAllyList>("PanelAllyList");
  harness::Reply("/alliance/search",
                 Json::Parse(R"({"result": true, "alliances": [{"_id": "elm"}]})"));
  EXPECT_TRUE(page->goChosen->active());
  page->Search(1);
  harness::Reply("/alliance/search", Json::Parse(R"({"result": true, "alliances": []})"));
  harness::Reply("/alliance/info",
                 Json::Parse(R"({"result": true, "alliance": {"_id": "elm"}})"));  // a late reply
  EXPECT_FALSE(page->goChosen->active());
}

TEST_F(AlliancePages, DontOfferMailToOneself) {
  auto page = Page<PanelAllyList>("PanelAllyList");
  page->data = Make<AllianceData>();
  auto leader = page->data->leaderKingdom = Make<KingdomData>();
  for (const char* id : {"me", "Bo"}) {
    leader->_id = id;
    page->Render();
    Pass(0.6);
    Tap(page->btnMail);
    Frames(2);
    EXPECT_EQ(!Core::ui()->Get<PopupMailWrite>(), leader->_id == "me");
  }
  auto own = SessionState<AllianceState>()->allianceInfo = Make<AllianceInfoData>();
  own->my = Make<AllianceMembersData>();
  own->my->rank = 99;
  auto info = Page<PanelAllyInfo>("PanelAllyInfo");
  for (int members : {1, 2}) {
    own->numMembers = members;
    info->Render();
    EXPECT_EQ(info->btnMail->active(), members > 1) << "whoever is alone writes to nobody";
  }
}

TEST_F(AlliancePages, DontOfferTheCurrentRank) {
  auto window = Core::ui()->Open<PopupAllyMemberAppoint>();
  auto own = SessionState<AllianceState>()->myAllianceInfo = Make<AllianceInfoData>();
  own->my = Make<AllianceMembersData>();
  own->my->rank = 99;
  auto member = Make<AllianceMembersData>();
  member->rank = 3;
  member->name = "Bo";
  window->Set(member);
  for (const bool asks : {false, true}) {
    Pass(0.6);
    Tap(window->btnOK);
    Frames(2);
    EXPECT_EQ(bool(Core::ui()->Get<PopupMessage>()), asks);
    Tap(window->buttons[3]);  // rank 2
  }
  EXPECT_EQ(Core::ui()->Get<PopupMessage>()->txtContent->text(), "Make Bo Rank 2?");
}

// Impossible actions are refused before the player is asked to confirm.
TEST_F(AlliancePages, ConfirmOnlyPossibleActions) {
  auto own = SessionState<AllianceState>()->myAllianceInfo = Make<AllianceInfoData>();
  own->my = Make<AllianceMembersData>();
  own->my->rank = 99;
  auto asks = [&](const Ptr<Node>& button) {
    Pass(0.6);
    Tap(button);
    Frames(2);
    auto question = Core::ui()->Get<PopupMessage>();
    if (question) question->Hide();
    return bool(question);
  };
  auto setting = Page<PanelAllySetting>("PanelAllySetting");
  own->numMembers = 2;
  own->my->rank = 4;
  EXPECT_FALSE(asks(setting->btnDisband));
  EXPECT_EQ(Find<PopupError>()->txtMessage->text(), Common::GetI2Text("error_no_alliance_auth"));
  auto opens = [&](const Ptr<Node>& button) {
    Pass(0.6);
    Tap(button);
    Frames(2);
    auto* editor = Find<BackPopup>();
    if (editor) editor->Hide();
    Pass(0.6);
    return bool(editor);
  };
  EXPECT_FALSE(opens(setting->btnMark)) << "only who leads chooses a flag";
  EXPECT_FALSE(opens(setting->btnName));
  EXPECT_TRUE(opens(setting->btnDesc));
  EXPECT_TRUE(opens(setting->btnEditWelcome));
  own->my->rank = 3;
  EXPECT_FALSE(opens(setting->btnEditWelcome)) << "he would write in vain";
  own->my->rank = 99;
  EXPECT_TRUE(opens(setting->btnMark));
  EXPECT_FALSE(asks(setting->btnDisband)) << "others still belong to it";
  own->numMembers = 1;
  EXPECT_TRUE(asks(setting->btnDisband));

  auto page = Page<PanelAllyMember>("PanelAllyMember");
  auto officers = Make<AllianceRankMembersData>();
  officers->_id = 4;
  for (int i = 0; i < 8; i++) officers->members.Add(Make<AllianceMembersData>());
  page->list = Make<AllianceMembersList>();
  page->list->members.Add(officers);
  auto window = Core::ui()->Open<PopupAllyMemberAppoint>();
  auto member = Make<AllianceMembersData>();
  member->rank = 3;
  window->Set(member);
  Pass(0.6);
  Tap(window->buttons[1]);  // rank 4
  EXPECT_FALSE(asks(window->btnOK)) << "there are eight";
  officers->members.pop_back();
  EXPECT_TRUE(asks(window->btnOK));
}

TEST_F(AlliancePages, CloseTheMenuFirstOnBackKey) {
  auto window = Core::ui()->Open<PopupAlliance>();
  Pass(0.3);
  auto page = Page<PanelAllyMember>("PanelAllyMember");
  page->nodeLeader->data = Make<AllianceMembersData>();
  page->ShowMenu(page->nodeLeader);
  for (bool stays : {true, false}) {
    Back();
    Pass(0.3);
    EXPECT_EQ(bool(window), stays);
  }
}

TEST_F(AlliancePages, RejectIncompletePolls) {
  const std::string fifty(50, 'x');
  const struct {
    std::string subject;
    std::vector<std::string> options;
    bool taken;
  } cases[] = {{"So", {"yes", "no!"}, false},
               {fifty + "x", {"yes", "no!"}, false},
               {"Why?", {"yes"}, false},
               {"Why?", {"yes", "no"}, false},
               {"Why?", {"yes", "no!", "", std::string(31, 'x')}, false},
               {"🐉?", {"yes", "no!"}, true},  // the emoji counts as two characters
               {fifty, {"yes", "", "", std::string(30, 'x')}, true}};
  for (auto& c : cases) {
    SCOPED_TRACE(c.subject + std::to_string(c.options.size()));
    auto form = Core::ui()->Open<PopupCreatePoll>();
    Frames(3);
    form->ifSubject->SetText(c.subject);
    for (int i = 0; i < form->ifOptions.Count(); i++)
      form->ifOptions[i]->SetText(i < int(c.options.size()) ? c.options[i] : "");
    Pass(0.5);
    Tap(form->btnCreate);
    Frames(2);
    EXPECT_EQ(bool(Core::ui()->Get<PopupMessage>()), !c.taken);
    EXPECT_EQ(server->Asked().find("/alliance/poll/create") != std::string::npos, c.taken);
    Pass(0.5);
    Core::ui()->ClearPopups();
    Pass(0.5);
  }
}

// All windows close when the connection is lost.
TEST_F(AlliancePages, KeepDraftsWhenAllWindowsClose) {
  auto leave = [this] {
    Core::ui()->ClearPopups();
    Pass(0.5);
  };
  auto welcome = [this] {
    auto editor = Core::ui()->Open<PopupEditWelcome>();
    Pass(0.5);
    harness::Reply("/alliance/welcome", Json::Parse(R"({"result": true, "welcome": "Hello!"})"));
    return editor;
  };
  auto editor = welcome();
  editor->txtContent->SetText("Help each other.");
  leave();
  editor = welcome();
  EXPECT_EQ(editor->txtContent->text(), "Help each other.");
  editor->Hide();  // closing it on purpose discards the draft
  Pass(0.5);
  EXPECT_EQ(welcome()->txtContent->text(), "Hello!");
  leave();

  auto poll = [this] {
    auto form = Core::ui()->Open<PopupCreatePoll>();
    Pass(0.5);
    return form;
  };
  auto form = poll();
  form->ifSubject->SetText("Who guards the bridge?");
  form->ifOptions[1]->SetText("The archers");
  form->selectedTimeIdx = 2;
  leave();
  form = poll();
  EXPECT_EQ(form->ifSubject->text(), "Who guards the bridge?");
  EXPECT_EQ(form->ifOptions[1]->text(), "The archers");
  EXPECT_EQ(form->selectedTimeIdx, 2) << "how long it lasts";
  leave();
  // The poll was created, but the reply was lost.
  auto page = Page<PanelAllyPoll>("PanelAllyPoll");
  page->data = {Read<AlliancePollData>(Json::Parse(R"({"subject": "Who guards the bridge?"})"))};
  page->Render();
  form = poll();
  EXPECT_EQ(form->ifSubject->text(), "");
  form->ifOptions[0]->SetText("The riders");
  leave();
  EXPECT_EQ(poll()->ifOptions[0]->text(), "The riders") << "who begins with the answers";
}

TEST_F(AlliancePages, RefetchPollsWhenOneEnds) {
  const char* const path = "/alliance/poll/list";
  auto clock = Data();
  clock->InitServerTime("2026-05-01T12:00:00Z");
  auto page = Page<PanelAllyPoll>("PanelAllyPoll");
  harness::Reply(path, Json::Parse(R"({"result": true, "polls": [
      {"_id": "p", "status": 1, "postExpired": "2026-05-01T13:00:00Z"}]})"));
  server->Asked();
  for (const bool asks : {false, true, false}) {
    Pass(0.5);
    EXPECT_EQ(server->Asked().find(path) != std::string::npos, asks);
    clock->InitServerTime("2026-05-01T13:00:01Z");
  }
}

TEST_F(AlliancePages, CountVotesOfADissolvedAlliance) {
  auto popup = Core::ui()->Open<PopupPollViewResult>();
  Frames(2);
  popup->data = Read<AlliancePollData>(Json::Parse(R"({"subject": "Why?", "options": [
      {"idx": 1, "content": "yes", "numVote": 1}, {"idx": 2, "content": "no!", "numVote": 2}]})"));
  popup->Render();
  EXPECT_EQ(popup->txtVoteRates[0]->text(), "0.0%");
  popup->numMembers = 8;
  popup->Render();
  EXPECT_EQ(popup->txtContents[0]->text() + popup->txtVoteRates[0]->text(), "2. no!25.0%");
  EXPECT_EQ(popup->txtUnvote->text() + " " + popup->txtUnvoteRate->text(), "5 / 8 62.5%");
  EXPECT_EQ(popup->data->options[0]->idx, 1);  // votes refer to this index
}

TEST_F(AlliancePages, LimitMedalsToThoseAvailable) {
  auto page = Page<PanelAllyDistribution>("PanelAllyDistribution");
  harness::Reply("/alliance/medal/list",
                 Json::Parse(R"({"result": true, "medal": 10, "rank": 99, "members": [{"_id": 3,
      "members": [{"kingdomId": "Bo", "name": "Bo"}, {"kingdomId": "Ada", "name": "Ada"},
                  {"kingdomId": "Cyr", "name": "Cyr"}]}]})"));
  auto& members = page->rankList[1]->members;
  const struct {
    const char* typed;
    int left;
  } cases[] = {{"1500000000", 10}, {"4", 10}, {"2", 4}, {"1", 1}};
  for (auto& [typed, left] : cases) {
    Pass(0.6);
    Tap(page->lstRank->Get<NodeAllyDistributionMemberRank>(1)->btnDistribution);
    Pass(0.6);
    auto window = Core::ui()->Get<PopupDistribution>();
    harness::Type(*window->inputField, typed);
    Tap(window->btnDitribution);
    Pass(0.6);
    EXPECT_EQ(page->totalMedal, left) << typed;
    EXPECT_EQ(bool(window), left == 10) << typed;  // nobody can have seen the new amount yet
    if (!window) continue;
    EXPECT_EQ(window->inputField->text(), "3");
    window->Close();
  }
  // A member joins while the player types the amount for each.
  auto each = page->lstRank->Get<NodeAllyDistributionMemberRank>(1)->btnDistribution;
  EXPECT_FALSE(each->Get<Group>()->touchable()) << "one is too few for three";
  page->totalMedal = 9;
  page->Render();
  Tap(page->lstRank->Get<NodeAllyDistributionMemberRank>(1)->btnDistribution);
  Pass(0.6);
  auto window = Core::ui()->Get<PopupDistribution>();
  harness::Type(*window->inputField, "3");
  const auto dan = Make<AllianceMembersData>();
  members.Add(dan);
  page->Render();
  EXPECT_EQ(window->mDistributionValue, 2);
  window->Close();
  members.Remove(dan);
  // The list was refetched while the player typed.
  page->totalMedal = 1;
  page->SetDistribution(Make<AllianceMembersData>(*members[0]), 1);
  EXPECT_EQ(page->totalMedal, 0);
  EXPECT_EQ(members[0]->name + std::to_string(members[0]->delta), "Ada4");
  EXPECT_FALSE(page->objLeader->active());
}

// The page is destroyed when the connection is lost, and when the leader opens another one.
TEST_F(AlliancePages, KeepPlannedMedalsUntilTheyAreSent) {
  const auto open = [this] {
    auto page = Page<PanelAllyDistribution>("PanelAllyDistribution");
    harness::Reply("/alliance/medal/list",
                   Json::Parse(R"({"result": true, "medal": 10, "rank": 99, "members": [{"_id": 3,
        "members": [{"kingdomId": "Ada", "name": "Ada"}]}]})"));
    return page;
  };
  const auto leave = [this](auto& page) {
    page->node()->Destroy();
    Frames(2);
  };
  auto page = open();
  page->SetDistribution(page->rankList[1]->members[0], 4);
  leave(page);
  page = open();
  EXPECT_EQ(page->rankList[1]->members[0]->delta, 4);
  EXPECT_EQ(page->totalMedal, 6);
  Pass(0.6);
  Tap(page->btnDistribute);
  Pass(0.6);
  Tap(Core::ui()->Get<PopupMessage>()->btnYes);
  leave(page);
  EXPECT_EQ(open()->totalMedal, 10) << "the list knows whether they were given";
}

TEST_F(AlliancePages, ShowNoWinnersOfAnEmptyWeek) {
  auto page = Page<PanelAllyRanking>("PanelAllyRanking");
  auto first = [&](const std::string& point) {
    harness::Reply("/alliance/ranking/dashboard",
                   Json::Parse(R"({"result": true, "dashboard": [{"type": "help", "kingdom":
                                {"_id": "me", "name": "Aldric", "faceCode": 1, "point": )" +
                               point + "}}]}"));
    Pass(1.5);  // the week ends, so the list is refetched
    return page->lstRanking->Get<NodeAllyRanking>(0);
  };
  EXPECT_EQ(first("7")->txtName->text(), "Aldric");
  auto card = first("0");
  EXPECT_EQ(card->txtName->text(), "Nobody yet") << "he led last week";
  EXPECT_FALSE(card->nodeProfileImg->imgFace->node()->active());
  Picture("nobody_leads");

  auto window = Core::ui()->Open<PopupAllyRanking>();
  window->SetData("help");
  Pass(0.5);
  harness::Reply("/alliance/ranking/list", Json::Parse(R"({"result": true, "ranking": [
                     {"_id": "ada", "name": "Ada", "faceCode": 1, "point": 7},
                     {"_id": "me", "name": "Aldric", "faceCode": 1, "point": 0}]})"));
  Pass(0.5);
  std::string places;
  for (auto& row : window->node()->AllHereOrBelow<NodeAllyMemberRanking>())
    places += row->txtRank->text() + (row->imgRank->node()->active() ? " medal, " : ", ");
  EXPECT_EQ(places, "1 medal, -, ");
  Picture("ranking_of_nobody");
}

// The frame of the running research must not hide the mark.
TEST_F(AlliancePages, MarkTheRecommendedResearchWhileItRuns) {
  auto table = Make<Table>();
  ReadInto(R"({"alliance_research": [
               {"code": 30201001, "group": 1, "level": 1, "horizontal": 1, "vertical": 2}]})",
           ClassOf<Table>(), table.get());
  Table::Init(table);
  Core::res()->SetPool("NodeResearch", 0);
  auto page = Page<PanelAllyTech>("PanelAllyTech");
  auto sign = [&](const std::string& task) {
    page->Refetch();
    harness::Reply("/alliance/research/list",
                   Json::Parse(R"({"result": true, "recommendResearch": 30201001)" + task + "}"));
    Pass(0.5);
    EXPECT_TRUE(page->objRecommend->ActiveInTree());
    Screen::SetUnseen(false);
    Screen::Paint();
    const Rect at = page->objRecommend->WorldRect();
    std::vector<Color> pixels;
    for (float y = at.y + 4; y < at.top() - 4; y++) {
      const Vec2 pixel = Screen::ToPixels({at.center().x, y});
      pixels.push_back(Screen::PixelAt(int(pixel.x), int(Screen::Size().y - pixel.y)));
    }
    Screen::SetUnseen(true);
    return pixels;
  };
  const auto waits = sign("");
  const auto cell = page->node()->AllHereOrBelow<NodeResearch>()[0];
  const auto runs = sign(R"(, "task": {"param": {"current": {"code": 30201001}}})");
  EXPECT_TRUE(cell->imgSelect->active());
  EXPECT_EQ(page->objRecommend->WorldRect().center().x, cell->objResearch->WorldRect().center().x);
  EXPECT_TRUE(runs == waits) << "the frame lies over the sign";
  Picture("recommended");
}

// Another member may have finished the research early, so the window refetches once at the end of a
// countdown.
TEST_F(AlliancePages, RefetchOnceAfterACountdown) {
  const char* const path = "/alliance/research/info";
  const struct {
    int left;
    double research, donation;  // seconds left
    bool asks;
  } cases[] = {{7, 3, 900, true}, {7, 900, 3, true}, {7, 900, 900, false}, {20, 900, 3, false}};
  auto clock = Data();
  clock->InitServerTime("2026-05-01T12:00:00Z");
  auto window = Core::ui()->Open<PopupAllyTechInfo>();
  window->SetInfo(Make<JDResearchAlly>());
  Frames(3);
  harness::Reply(path, Json::Parse(R"({"result": true, "task": {}})"));
  Time now = clock->GetServerTime();
  for (auto& [left, research, donation, asks] : cases) {
    SCOPED_TRACE(testing::Message() << left << " " << research << " " << donation);
    clock->InitServerTime(IsoTime(now = now + 3600));
    window->mData->numDonation = left;
    window->mData->lastDonationCheckTime = now + (donation - Donations::kSeconds);
    window->mData->task->expectedEnded = now + research;
    server->Asked();
    Pass(0.5);
    EXPECT_EQ(server->Asked().find(path), std::string::npos) << "too early";
    clock->InitServerTime(IsoTime(now + 5));
    for (bool expected : {asks, false}) {
      Pass(0.5);
      EXPECT_EQ(server->Asked().find(path) != std::string::npos, expected);
      harness::Reply(path, Json::Parse(R"({"result": false})"));
    }
  }
  // The price of donations for crystals starts over each day.
  window->mData->task = nullptr;
  for (const bool asks : {false, true}) {
    clock->InitServerTime(asks ? "2026-05-02T00:00:01Z" : "2026-05-01T23:59:58Z");
    Pass(0.5);
    EXPECT_EQ(server->Asked().find(path) != std::string::npos, asks);
  }
}

TEST_F(AlliancePages, DontCountExpiredGifts) {
  auto clock = Data();
  clock->InitServerTime("2026-05-01T12:00:00Z");
  auto page = Page<PanelAllyGift>("PanelAllyGift");
  const char* const gifts = R"({"result": true, "gifts": [
      {"_id": "a", "item": {"code": 10105012}, "expireTime": "2026-05-01T20:00:00Z"},
      {"_id": "b", "item": {"code": 10105001}, "expireTime": "2026-05-01T12:30:00Z"}]})";
  harness::Reply("/alliance/gift/list", Json::Parse(gifts));
  EXPECT_TRUE(page->txtPGCnt->ActiveAndEnabled());
  Pass(0.3);
  Tap(page->txtPurchaseGift->node());
  EXPECT_TRUE(page->btnPurchaseGift->active()) << "also while the answer is on its way";
  EXPECT_EQ(page->lstGifts->GetData<AllienceGift>(0)->_id, "b");
  clock->InitServerTime("2026-05-01T12:30:02Z");
  Pass(0.5);
  harness::Reply("/alliance/gift/list", Json::Parse(gifts));
  EXPECT_FALSE(page->txtPGCnt->ActiveAndEnabled());
}

TEST_F(AlliancePages, ShowTheHistoryOfAShrine) {
  auto row = Show("<Node w=\"900\" h=\"104\"><Template of=\"NodeAllyHistory\" at=\"fill\"/></Node>")
                 ->AllHereOrBelow<NodeAllyHistory>()[0];
  row->SetData(Read<ShrineHistoryData>(Json::Parse(
      R"({"round": 12, "logDate": "2024-03-09T22:10:00Z", "alliance": {"_id": "elm", "tag": "ELMS", "name": "Elmwood"}})")));
  EXPECT_EQ(row->txtOrder->text() + " " + row->txtDate->text() + " " + row->txtAllyName->text(),
            "12 2024-03-09 [ELMS]Elmwood");
}

}  // namespace
}  // namespace ostravel
