// Two players on one server: the other client shows what one of them does.
#include "alliance/panel_ally_apply.h"
#include "alliance/panel_ally_building.h"
#include "alliance/panel_ally_distribution.h"
#include "alliance/panel_ally_info.h"
#include "alliance/panel_ally_member.h"
#include "alliance/panel_ally_poll.h"
#include "alliance/panel_ally_shop.h"
#include "alliance/panel_ally_tech.h"
#include "alliance/popup_alliance.h"
#include "alliance/popup_alliance_building_info.h"
#include "alliance/popup_ally_tech_info.h"
#include "alliance/popup_build_alliance_building.h"
#include "chain/panel_land_detail.h"
#include "chain/popup_land_mode.h"
#include "end_to_end/on_map.h"
#include "engine/core/scenes.h"
#include "engine/data/mapper.h"
#include "field/field_control.h"
#include "field/grid.h"
#include "field/kingdom_tile.h"
#include "field/popup_world_map.h"
#include "kingdom/popup_hall_of_alliance.h"
#include "march/node_ally_troop.h"
#include "march/popup_ally_battle_info.h"
#include "march/popup_field_march.h"
#include "net/api_alliance_work.h"
#include "net/api_march.h"
#include "profile/popup_kingdom_profile.h"
#include "services/common.h"
#include "services/utilities.h"
#include "social/popup_chat.h"
#include "social/popup_mail.h"
#include "social/popup_mail_contact.h"
#include "social/popup_mail_write.h"
#include "state/alliance_records.h"
#include "state/alliance_state.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_codes.h"
#include "state/mail_codes.h"
#include "state/rows.h"
#include "state/social_records.h"
#include "state/social_state.h"
#include "state/table.h"
#include "ui/game_scene_manager.h"
#include "ui/list_view.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

struct TwoPlayers : OnMap {
  TwoPlayers() { isAlone = true; }
  // Sends a request as another player, and returns the reply.
  Json Other(const std::string& who, const std::string& path, const std::string& ask = "{}") {
    auto deed = Json::Object();
    deed.Set("who", who).Set("path", path).Set("ask", Json::Parse(ask));
    return play.Tell("other", deed);
  }
  Json Bob(const std::string& path, const std::string& ask = "{}") {
    return Other(name, path, ask);
  }
  static Ref<KingdomData> Me() { return Data()->kingdom; }
  std::string MeAsMember(int rank = 0) {
    auto me = Json::Object().Set("memberKingdomId", Me()->_id);
    if (rank) me.Set("rank", rank);
    return me.Serialize();
  }
  // Bob founds an alliance that everybody can join, and the player joins it.
  void JoinBob() {
    const std::string number = Me()->name.substr(5);  // from a name such as "Lord 7"
    // unique, as the server keeps those of other tests
    name = "Bob" + number;
    bob = Bob("/alliance/create", R"({"tag": ")" + std::to_string(1000 + std::stoi(number)) +
                                      R"(", "name": "Friends)" + number + "\"}");
    ASSERT_TRUE(bob["result"].Bool()) << bob.Serialize();
    play.Tell("state", Json::Object().Set("alliance", bob["alliance"]["_id"]));
    ASSERT_TRUE(play.Until([] { return bool(Me()->alliance); }));
  }
  std::string name;
  Json bob;
};

TEST_F(TwoPlayers, SeeChangesOfTheirAlliance) {
  JoinBob();
  auto window = Core::ui()->Open<PopupAlliance>();
  ASSERT_TRUE(play.Until([&] { return window->mode == PopupAlliance::Mode::member; }));
  auto choose = [&](int tab, const char* entry) {
    window->lstTab->Select(tab);
    window->lstSide->Select(window->MENU_LIST[tab].IndexOf(entry));
  };
  Bob("/alliance/change/desc", R"({"desc": "Friends first"})");
  EXPECT_TRUE(play.Until([&] { return play.TextOf("txtDescription") == "Friends first"; }));
  EXPECT_EQ(Me()->alliance->description, "Friends first");
  const Json info = Json::Parse(R"({"path": "/alliance/info/my"})");
  const int asked = play.Tell("requests", info).Count();
  Bob("/alliance/research/donate", R"({"code": 30201001, "method": 0})");  // to reach a new level
  EXPECT_TRUE(play.Until([&] { return play.Tell("requests", info).Count() > asked; }));
  choose(0, "GOVERNANCE");
  ASSERT_TRUE(play.Until([&] { return play.Sees("NodeAllyPoll/goNone"); }));
  Bob("/alliance/poll/create",
      R"({"subject": "Where to?", "options": ["North", "South"], "processTime": 28800})");
  EXPECT_TRUE(play.Until([&] { return play.TextOf("NodeAllyPoll/txtSubject") == "Where to?"; }));

  // A new leader sees the leader's menus, and stays on his page.
  Bob("/alliance/member/rank", MeAsMember(4));
  EXPECT_TRUE(play.Until([&] { return window->mode == PopupAlliance::Mode::admin; }));
  EXPECT_EQ(play.TextOf("NodeAllyPoll/txtSubject"), "Where to?");
  EXPECT_TRUE(window->MENU_LIST[2].Contains("ALLIANCE_APPLICATION_LIST"));

  window->lstTab->Select(1);
  auto page = [] { return Core::ui()->Get<PanelAllyMember>(); };
  ASSERT_TRUE(play.Until([&] { return page() && page()->list; }));
  EXPECT_EQ(page()->nodeLeader->data->name, name);
  play.Tell("state", Json::Object().Set("kingdom", bob["kingdom"]["_id"]).Set("crystal", 5000));
  Bob("/kingdom/profile/change/name", R"({"name": "Sir )" + name + "\"}");
  EXPECT_TRUE(play.Until([&] { return page()->nodeLeader->data->name == "Sir " + name; }));
  Bob("/alliance/member/rank", MeAsMember(99));
  EXPECT_TRUE(play.Until([&] { return page()->nodeLeader->data->name == Me()->name; }));
  Bob("/alliance/leave");
  EXPECT_TRUE(play.Until(
      [&] { return page()->lstRank->GetData<AllianceRankMembersData>(0)->members.empty(); }));
  play.For(0.5);
  play.Picture("two_members");
}

// Open windows update, and close when the player isn't concerned any more.
TEST_F(TwoPlayers, CloseOutdatedDialogs) {
  JoinBob();
  auto ui = Core::ui();
  Bob("/alliance/poll/create",
      R"({"subject": "Where to?", "options": ["North", "South"], "processTime": 28800})");
  const std::string poll = Bob("/alliance/poll/list")["polls"][0]["_id"].Str();
  ui->Open<PopupPollViewResult>()->SetInfo(poll);
  EXPECT_TRUE(play.Until([&] { return play.TextOf("txtVotes[0]") == "0 / 2"; }));
  Bob("/alliance/poll/vote", R"({"pollId": ")" + poll + R"(", "optionIdx": 1})");
  EXPECT_TRUE(play.Until([&] { return play.TextOf("txtVotes[0]") == "1 / 2"; }));

  auto tower = Make<AllianceBuildingData>();
  tower->code = Consts::FoCode::alliance_building_2;
  ui->Over<PopupBuildAllianceBuilding>()->SetInfo(tower);
  play.For(0.5);
  EXPECT_TRUE(play.Sees("PopupBuildAllianceBuilding"));
  const int x = Castle()->x(), y = Castle()->y();
  bool built = false;
  for (int away = 2; !built && away < 30; away++)
    built = Bob("/alliance/building/build",
                R"({"code": 20600102, "loc": [)" + std::to_string(Me()->worldId) + ", " +
                    std::to_string(x + away) + ", " + std::to_string(y) + "]}")["result"]
                .Bool();
  ASSERT_TRUE(built);
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupBuildAllianceBuilding"); }));

  const auto ours = Nearest([&](const FieldObject& fo) {
    return fo.code == tower->code && fo.occupied && fo.occupied->allianceId == Me()->allianceId;
  });
  ASSERT_TRUE(ours);
  auto info = ui->Open<PopupAllianceBuildingInfo>();
  info->SetInfo(ours);
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupAllianceBuildingInfo/objTab[1]"); }));
  info->popupBase->SetSelectTabIdx(1);
  Bob("/alliance/member/disband", MeAsMember());
  EXPECT_TRUE(play.Until([&] { return info->popupBase->GetSelectTabIdx() == 0; }));
  EXPECT_FALSE(play.Sees("PopupPollViewResult"));
}

TEST_F(TwoPlayers, ShowTheirAlliancesInProfiles) {
  JoinBob();
  auto ui = Core::ui();
  ui->Open<PopupKingdomProfile>()->SetMyProfile(0);
  EXPECT_TRUE(
      play.Until([&] { return play.TextOf("txtAlliance").ends_with(Me()->alliance->name); }));
  Bob("/alliance/member/disband", MeAsMember());
  EXPECT_TRUE(play.Until([&] { return play.TextOf("txtAlliance") == "-"; }));
  ui->ClearPopups();

  // Players without an alliance have no button to invite others.
  const std::string eve = "Eve" + name;
  const Json alone = Other(eve, "/kingdom/profile/my")["profile"];
  ui->Open<PopupKingdomProfile>()->SetOtherProfile(alone["_id"].Str());
  ASSERT_TRUE(play.Until([&] { return play.TextOf("panelKingdom/txtName") == eve; }));
  ASSERT_TRUE(play.Tap("panelKingdom/btnAlliance"));
  EXPECT_TRUE(play.Until([&] { return play.Sees("PopupError"); }));
  EXPECT_FALSE(play.Sees("PopupMessage"));
  ui->ClearPopups();

  // A deleted player is shown by this text only.
  Other(eve, "/auth/delete");
  ui->Open<PopupKingdomProfile>()->SetOtherProfile(alone["_id"].Str());
  EXPECT_TRUE(play.Until([&] { return play.Sees("PopupMessage"); }));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupKingdomProfile"); }));
}

TEST_F(TwoPlayers, InviteOthersWhenTheirRankAllowsIt) {
  JoinBob();
  const std::string eve = "Eve" + name;
  const Json alone = Other(eve, "/kingdom/profile/my")["profile"];
  auto rank = [] {
    auto info = SessionState<AllianceState>()->myAllianceInfo;
    return info && info->my ? info->my->rank : 0;
  };
  ASSERT_TRUE(play.Until([&] { return rank() == 1; }));
  Core::ui()->Open<PopupKingdomProfile>()->SetOtherProfile(alone["_id"].Str());
  ASSERT_TRUE(play.Until([&] { return play.TextOf("panelKingdom/txtName") == eve; }));
  ASSERT_TRUE(play.Tap("panelKingdom/btnAlliance"));
  EXPECT_TRUE(play.Until([&] { return play.Sees("PopupError"); }));
  EXPECT_FALSE(play.Sees("PopupMessage"));
  play.Answer("/alliance/info/my", "lost", true);
  Bob("/alliance/member/rank", MeAsMember(2));
  ASSERT_TRUE(play.Until([&] { return rank() == 2 && !play.Sees("PopupError"); }));
  ASSERT_TRUE(play.Tap("panelKingdom/btnAlliance"));
  EXPECT_TRUE(play.Until([&] { return play.Sees("PopupMessage"); }));
}

TEST_F(TwoPlayers, ChangeRanksAtTheSameTime) {
  JoinBob();
  Bob("/alliance/member/rank", MeAsMember(99));
  const std::string eve = "Eve" + name;
  const Json joined =
      Other(eve, "/alliance/join", R"({"allianceId": ")" + Me()->allianceId + "\"}");
  Core::ui()->Open<PopupAlliance>();
  ASSERT_TRUE(play.Until([&] { return play.Sees("PanelAllyInfo/btnMail"); }));
  Core::ui()->Get<PopupAlliance>()->lstTab->Select(1);
  auto member = Make<AllianceMembersData>();
  member->kingdomId = joined["kingdom"]["_id"].Str();
  member->rank = 1;
  auto ranks = Core::ui()->Open<PopupAllyMemberAppoint>();
  ranks->Set(member);
  play.For(1);
  auto raised = Json::Object().Set("memberKingdomId", member->kingdomId).Set("rank", 2);
  Bob("/alliance/member/rank", raised.Serialize());
  EXPECT_TRUE(play.Until([&] { return ranks->selectedRank == 2; }));
  Other(eve, "/alliance/leave");
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupAllyMemberAppoint"); }));
}

// Members join and leave while recipients are selected. The selection stays.
TEST_F(TwoPlayers, WriteToTheCurrentMembers) {
  JoinBob();
  const auto list = Core::ui()->Open<PopupMailContact>()->lstContact;
  ASSERT_TRUE(play.Until([&] { return list->GetCount() == 1; }));
  list->Get<NodeMailContact>(0)->ForceSelect();
  const std::string eve = "Eve" + name;
  Other(eve, "/alliance/join", R"({"allianceId": ")" + Me()->allianceId + "\"}");
  EXPECT_TRUE(play.Until([&] { return list->GetCount() == 2; }));
  for (int i = 0; i < list->datas.Count(); i++) {
    const auto member = list->GetData<AllianceMembersData>(i);
    EXPECT_EQ(member->selected, member->name == name) << member->name;
  }
  Other(eve, "/alliance/leave");
  EXPECT_TRUE(play.Until([&] { return list->GetCount() == 1; }));
}

// A new name is shown at once in open windows and chats.
TEST_F(TwoPlayers, SeeNewNamesInOpenWindows) {
  JoinBob();
  play.Tell("state", Json::Object().Set("kingdom", bob["kingdom"]["_id"]).Set("crystal", 5000));
  auto rename = [&](const std::string& now) {
    const Json named =
        Bob("/kingdom/profile/change/name", Json::Object().Set("name", now).Serialize());
    EXPECT_TRUE(named["result"].Bool()) << named.Serialize();
  };
  Bob("/chat/new",
      R"({"chatChannel": 3, "chatType": 1, "text": "Hello", "toId": ")" + Me()->_id + "\"}");
  auto chat = Core::ui()->Open<PopupChat>();
  auto talk = [&] {
    auto& talks = chat->lstPerson->items;
    return talks.empty() ? "" : chat->lstPerson->GetData<ChannelData>(0)->title;
  };
  ASSERT_TRUE(play.Until([&] { return talk() == name; }));
  rename("Ada " + name);
  EXPECT_TRUE(play.Until([&] { return talk() == "Ada " + name; }));

  Core::ui()->ClearPopups();
  Core::ui()->Open<PopupKingdomProfile>()->SetOtherProfile(bob["kingdom"]["_id"].Str());
  auto shown = [&] { return play.TextOf("panelKingdom/txtName"); };
  ASSERT_TRUE(play.Until([&] { return shown() == "Ada " + name; }));
  rename("Eva " + name);
  EXPECT_TRUE(play.Until([&] { return shown() == "Eva " + name; }));
  Bob("/alliance/member/rank", MeAsMember(99));
  ASSERT_TRUE(Bob("/alliance/leave")["result"].Bool());
  EXPECT_TRUE(play.Until([&] { return play.TextOf("panelKingdom/txtAlliance") == "-"; }));
}

// An open letter shows the sender's old name.
TEST_F(TwoPlayers, AnswerARenamedSender) {
  JoinBob();
  play.Tell("state", Json::Object().Set("kingdom", bob["kingdom"]["_id"]).Set("crystal", 5000));
  Bob("/mail/send",
      R"({"subject": "Apples", "content": "How many?", "toIds": ")" + Me()->_id + "\"}");
  Core::ui()->Open<PopupMail>();
  ASSERT_TRUE(play.Until([&] { return play.TextOf("PanelMailTitle/txtTitle") == "Apples"; }));
  ASSERT_TRUE(Bob("/kingdom/profile/change/name", R"({"name": "Robert"})")["result"].Bool());
  ASSERT_TRUE(play.Tap("PopupMail/btnReply"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMailReply/btnSend"); }));
  play.For(0.5);
  ASSERT_TRUE(play.Tap("PopupMailReply/btnSend"));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupMailReply"); }));
  auto last = [&] {
    return Bob("/mail/list", R"({"category": 0})")["mails"][0]["subject"]["subject"].Str();
  };
  EXPECT_EQ(last(), "RE: Apples");

  auto letter = Core::ui()->Open<PopupMailWrite>();
  letter->OnReceiver(name, bob["kingdom"]["_id"].Str());
  play.For(0.5);
  UI::SetText(letter->txtSubject, "Pears");
  ASSERT_TRUE(play.Tap("PopupMailWrite/btnSend"));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupMailWrite"); }));
  EXPECT_EQ(last(), "Pears");
}

TEST_F(TwoPlayers, DonateToTheSameResearch) {
  constexpr int kCode = 30201001;
  JoinBob();
  auto window = Core::ui()->Open<PopupAlliance>();
  ASSERT_TRUE(play.Until([&] { return window->mode == PopupAlliance::Mode::member; }));
  window->lstSide->Select(window->MENU_LIST[0].IndexOf("ALLIANCE_TECH"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PanelAllyTech/NodeResearch"); }));
  NodeResearch::FindCell(Core::ui()->Get<PanelAllyTech>()->traContent,
                         Table::GetResearchAllyInfo(kCode, 1))
      ->OnClickResearch();
  auto info = Core::ui()->Get<PopupAllyTechInfo>();
  ASSERT_TRUE(play.Until([&] { return bool(info->mData); }));
  const std::string code = std::to_string(kCode);
  ASSERT_TRUE(Bob("/alliance/research/donate", "{\"code\": " + code + "}")["result"].Bool());
  EXPECT_TRUE(play.Until([&] { return info->mData->point > 0; }));
  Bob("/alliance/member/disband", MeAsMember());
  EXPECT_TRUE(play.Until([] { return !Core::ui()->Get<PopupAllyTechInfo>(); }));
}

// The open page shows what the other one builds, buys, donates or is promoted to.
TEST_F(TwoPlayers, SeeTheAlliancesPossessionsChange) {
  JoinBob();
  auto window = Core::ui()->Open<PopupAlliance>();
  ASSERT_TRUE(play.Until([&] { return window->mode == PopupAlliance::Mode::member; }));
  auto choose = [&](const char* entry, const char* page) {
    window->lstSide->Select(window->MENU_LIST[0].IndexOf(entry));
    ASSERT_TRUE(play.Until([&] { return play.Sees(page); }));
    play.For(1);
  };
  choose("ALLIANCE_SHOP", "PanelAllyShop/goEmptyItems");
  const std::string goods =
      "{\"code\": " + Bob("/alliance/shop/supply/list")["items"][0]["code"].Serialize() +
      ", \"amount\": 5}";
  ASSERT_TRUE(Bob("/alliance/shop/supply", goods)["result"].Bool());
  auto shop = Core::ui()->Get<PanelAllyShop>();
  ASSERT_TRUE(play.Until([&] { return shop->selectedItem && shop->selectedItem->amount == 5; }));
  ASSERT_TRUE(play.Tap("PanelAllyShop/btnPlus"));
  ASSERT_TRUE(Bob("/alliance/shop/supply", goods)["result"].Bool());
  EXPECT_TRUE(play.Until([&] { return shop->selectedItem->amount == 10; }));
  EXPECT_EQ(shop->selectedAmount, 2) << "as he has chosen";

  choose("ALLIANCE_DISTRIBUTION", "NodeAllyDistributionMemberRank");
  auto medals = Core::ui()->Get<PanelAllyDistribution>();
  EXPECT_FALSE(medals->master);
  Bob("/alliance/member/rank", MeAsMember(3));
  EXPECT_TRUE(play.Until([&] { return medals->rankList[1]->members.Count() == 1; }));
  Bob("/alliance/member/rank", MeAsMember(99));
  EXPECT_TRUE(play.Until([&] { return medals->master; }));

  choose("ALLIANCE_BUILDING", "NodeAllianceBuilding/btnBuild");
  const int x = Castle()->x(), y = Castle()->y();
  auto page = Core::ui()->Get<PanelAllyBuilding>();
  for (int i = 4; i < 40 && !page->data[0]->building; i += 2) {
    Bob("/alliance/building/build", R"({"code": 20600101, "loc": [1, )" + std::to_string(x + i) +
                                        ", " + std::to_string(y) + "]}");
    play.For(0.5);
  }
  EXPECT_TRUE(play.Until([&] { return bool(page->data[0]->building); }));
  EXPECT_TRUE(play.Until([&] { return play.Sees("NodeAllianceBuilding/btnDestory"); }));

  const Ref<AllianceBuildingData_Building> site = page->data[0]->building;
  Core::ui()->ClearPopups();
  ASSERT_TRUE(play.Until([&] { return bool(Grid::GetMap(site->_id)); }));
  Core::ui()->Open<PopupAllianceBuildingInfo>()->SetInfo(Grid::GetMap(site->_id));
  ASSERT_TRUE(play.Until([] { return bool(Find<PopupAllianceBuildingInfo>()->data); }));
  APIService::AllianceBuildingDestroy(site->_id);
  EXPECT_TRUE(play.Until([] { return !Find<PopupAllianceBuildingInfo>(); }));
}

// The new leader is notified, and his open window gets the leader's buttons.
TEST_F(TwoPlayers, GetANewLeader) {
  JoinBob();
  auto window = Core::ui()->Open<PopupAlliance>();
  ASSERT_TRUE(play.Until([&] { return window->mode == PopupAlliance::Mode::member; }));
  Bob("/auth/delete");
  EXPECT_TRUE(play.Until([&] { return window->mode == PopupAlliance::Mode::admin; }));
  auto page = Core::ui()->Get<PanelAllyInfo>();
  EXPECT_TRUE(play.Until([&] { return page->myAllianceInfo->leaderKingdomId == Me()->_id; }));
  play.For(0.5);
  play.Picture("two_heir");

  // The last member leaves, which ends the alliance.
  window->lstTab->Select(2);
  play.For(0.5);
  ASSERT_TRUE(play.Tap("PopupAlliance/btnLeave"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMessage"); }));
  EXPECT_EQ(play.TextOf("PopupMessage/txtContent"), Common::GetI2Text("alliance_leave_last"));
  play.For(0.5);
  play.Picture("two_last");
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  EXPECT_TRUE(play.Until([] { return !Me()->alliance; }));
}

// The world's overview shows where members live now, and the hall who has reinforced one.
TEST_F(TwoPlayers, SeeWhereTheOtherLives) {
  JoinBob();
  Core::ui()->Open<PopupWorldMap>();
  auto lives = [] {
    for (auto& object : Core::ui()->Get<OverlayObject>()->objects)
      if (object->type == Consts::ObjectType::alliance_leader) return object->GetLoc();
    return Vec2{};
  };
  ASSERT_TRUE(play.Until([&] { return lives().x > 0; }));
  const Vec2 before = lives();
  play.Tell("state",
            Json::Parse(R"({"items": {"10104002": 40}})").Set("kingdom", bob["kingdom"]["_id"]));
  const int x = Castle()->x(), y = Castle()->y();
  for (int i = 3; i < 40; i++)
    if (Bob("/field/teleport", R"({"type": 0, "loc": [1, )" + std::to_string(x + i) + ", " +
                                   std::to_string(y) + "]}")["result"]
            .Bool())
      break;
  EXPECT_TRUE(play.Until([&] { return lives().x > 0 && lives() != before; }));

  Core::ui()->ClearPopups();
  GameSceneManager::Go("Kingdom", {}, {});
  ASSERT_TRUE(play.Until([] { return Scenes::Active() == "Kingdom"; }));
  play.For(3);
  Core::ui()->Open<PopupHallOfAlliance>()->SetInfo(7);
  auto hall = [] { return Find<PopupHallOfAlliance>(); };
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupHallOfAlliance/goNoSupport"); }));
  const Json sent =
      Bob("/field/march/start", R"({"marchType": 7,
      "marchTroops": [{"code": 50100101, "amount": 5}], "toLoc": [1, )" +
                                    std::to_string(x) + ", " + std::to_string(y) + "]}");
  ASSERT_TRUE(sent["result"].Bool()) << sent.Serialize();
  EXPECT_TRUE(play.Until([&] { return hall()->marchObjectList.Count() == 1; }, 60));
  play.For(0.5);
  play.Picture("two_hall");
}

// The application is accepted while its confirmation is still open.
TEST_F(TwoPlayers, AcceptAnApplicationAtOnce) {
  JoinBob();
  const std::string alliance = Me()->allianceId;
  Bob("/alliance/change/allowType", R"({"allowType": 2})");
  play.Tell("state", Json::Parse(R"({"alliance": ""})"));
  ASSERT_TRUE(play.Until([] { return !Me()->alliance; }));
  Core::ui()->Open<PopupAlliance>()->SetAllianceId(alliance);
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupAlliance/btnJoin"); }));
  play.For(1);
  ASSERT_TRUE(play.Tap("PopupAlliance/btnJoin"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMessage"); }));
  Bob("/alliance/request/accept", Json::Object().Set("kingdomId", Me()->_id).Serialize());
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupMessage"); }));
  EXPECT_TRUE(Me()->alliance);
}

// The leader sees new applications at once.
TEST_F(TwoPlayers, AcceptApplications) {
  play.Tell("alliance", Json::Parse(R"({"rank": 99, "full": false})"));
  ASSERT_TRUE(play.Until([] { return bool(Me()->alliance); }));
  auto window = Core::ui()->Open<PopupAlliance>();
  ASSERT_TRUE(play.Until([&] { return window->mode == PopupAlliance::Mode::admin; }));
  window->lstTab->Select(2);
  window->lstSide->Select(window->MENU_LIST[2].IndexOf("ALLIANCE_SETTING"));
  // joining needs an application from now on
  ASSERT_TRUE(play.Tap("PanelAllySetting/btnCondition"));
  ASSERT_TRUE(play.Until([] {
    auto info = SessionState<AllianceState>()->myAllianceInfo;
    return info && info->option && info->option->allowType == 2;
  }));
  window->lstSide->Select(window->MENU_LIST[2].IndexOf("ALLIANCE_APPLICATION_LIST"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PanelAllyApply"); }));
  play.For(1);
  name = "Eve" + Me()->name.substr(5);
  EXPECT_TRUE(
      Bob("/alliance/join", R"({"allianceId": ")" + Me()->allianceId + "\"}")["result"].Bool());
  ASSERT_TRUE(play.Until([&] { return play.TextOf("NodeAllyMemberRequest/txtName") == name; }));
  play.For(0.5);
  play.Picture("two_applicant");
  ASSERT_TRUE(play.Tap("NodeAllyMemberRequest/btnAccept"));
  EXPECT_TRUE(play.Until([&] { return !play.Sees("NodeAllyMemberRequest"); }));
  EXPECT_EQ(Bob("/alliance/info/my")["alliance"]["_id"].Str(), Me()->allianceId);
}

TEST_F(TwoPlayers, InviteAtTheSameTime) {
  JoinBob();
  const std::string ann = "Ann" + Me()->name.substr(5);
  const Json she = Other(ann, "/quest/main")["kingdom"]["_id"];
  Bob("/alliance/member/rank", MeAsMember(4));
  auto window = Core::ui()->Open<PopupAlliance>();
  ASSERT_TRUE(play.Until([&] { return window->mode == PopupAlliance::Mode::admin; }));
  window->lstTab->Select(2);
  window->lstSide->Select(window->MENU_LIST[2].IndexOf("ALLIANCE_INVITE"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PanelAllyInvite/btnSearch"); }));
  UI::SetText(Find<PanelAllyInvite>()->input, ann);
  ASSERT_TRUE(play.Tap("PanelAllyInvite/btnSearch"));
  ASSERT_TRUE(play.Until([&] { return play.TextOf("NodeAllyMemberInvite/txtName") == ann; }));
  Bob("/alliance/invite", Json::Object().Set("kingdomId", she).Serialize());
  EXPECT_TRUE(play.Until([&] { return play.Sees("NodeAllyMemberInvite/btnCancel"); }));
  Other(ann, "/alliance/invite/deny",
        Json::Object().Set("allianceId", Me()->allianceId).Set("mailId", "").Serialize());
  EXPECT_TRUE(play.Until([&] { return play.Sees("NodeAllyMemberInvite/btnInvite"); }));
}

TEST_F(TwoPlayers, SeeAnAllianceEnd) {
  name = "End" + Me()->name.substr(5);
  const Json founded = Bob("/alliance/create", R"({"tag": "GONE", "name": ")" + name + "ing\"}");
  ASSERT_TRUE(founded["result"].Bool()) << founded.Serialize();
  auto window = Core::ui()->Open<PopupAlliance>();
  window->SetAllianceId(founded["alliance"]["_id"].Str());
  ASSERT_TRUE(play.Until([&] { return play.Sees("PanelAllyInfo"); }));
  ASSERT_TRUE(Bob("/alliance/leave")["result"].Bool());
  window->lstTab->Select(1);
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PopupAlliance"); }));
}

TEST_F(TwoPlayers, CancelAnInvitation) {
  name = "Host" + Me()->name.substr(5);
  ASSERT_TRUE(
      Bob("/alliance/create", R"({"tag": "HOST", "name": ")" + name + "\"}")["result"].Bool());
  const std::string me = R"({"kingdomId": ")" + Me()->_id + "\"}";
  Bob("/alliance/invite", me);
  auto box = Core::ui()->Open<PopupMail>();
  ASSERT_TRUE(play.Until([&] { return box->lstTab->selectedIndex >= 0; }));
  box->lstTab->Select(Consts::MailCategory::alliance);
  ASSERT_TRUE(play.Until([&] { return play.Sees("PanelMailAllianceInvite/btnAccept"); }));
  Bob("/alliance/invite/cancel", me);
  EXPECT_TRUE(play.Until([&] { return !play.Sees("PanelMailAllianceInvite"); }));
}

// After the removal, a former member can't be reinforced, and isn't attacked by mistake.
TEST_F(TwoPlayers, AreEnemiesAfterARemoval) {
  JoinBob();
  State(R"({"troops": {"50100101": 90}})");
  const std::string id = bob["kingdom"]["fieldObjectId"].Str();
  const Json loc = bob["kingdom"]["loc"];
  FieldControl::instance->SetGrid({float(loc[1].Int()), float(loc[2].Int())});
  auto castle = [&] { return Grid::GetMap(id); };
  ASSERT_TRUE(play.Until([&] { return castle() && castle()->tile; }));
  auto tag = [&] { return dynamic_cast<KingdomTile&>(*castle()->tile).txtKingdomName->color(); };
  const Color friendly = ColorUtil::GetColor(Common::GetAllianceColor()),
              hostile = ColorUtil::GetColor(Common::GetEnemyColor());
  EXPECT_TRUE(play.Until([&] { return tag() == friendly; }));
  TapObject(castle());
  play.For(1);
  play.Picture("two_friends");
  ASSERT_TRUE(play.Tap("menu/buttons[3]"));
  ASSERT_TRUE(play.Until([] {
    auto* march = Find<PopupFieldMarch>();
    return march && march->GetTroopsSelect() > 0;
  }));
  Bob("/alliance/member/disband", MeAsMember());
  EXPECT_TRUE(play.Until([] { return !Me()->alliance; }));
  EXPECT_TRUE(play.Until([] { return !Find<PopupFieldMarch>(); }));
  play.For(1);
  play.Picture("two_foes");
  EXPECT_EQ(tag(), hostile);
  EXPECT_TRUE(Data()->fieldTasks.empty());
  // The window also closes if the push was lost, so that only the server knows of the removal.
  Find<PopupFieldMarch>() ? void() : Core::ui()->Open<PopupFieldMarch>()->SetHelp(castle());
  EXPECT_TRUE(play.Until([] { return !Find<PopupFieldMarch>(); }));
}

TEST_F(TwoPlayers, SeeTheTextOfALand) {
  name = "Landlord" + Me()->name.substr(5);
  play.Tell("wallet", Json::Object().Set("kingdom", Bob("/land/mylands")["kingdom"]["_id"]));
  const int id = int(Bob("/land/mylands")["myLands"][0]["landId"].Int());
  PopupLandMode::GoTo(Lands::ColumnOf(id), Lands::RowOf(id));
  auto motto = [] {
    auto* card = Find<PanelLandOwnerInfo>();
    return card && card->land
               ? card->land->landName + ": " + card->land->attributes->profile->comment
               : "";
  };
  ASSERT_TRUE(play.Until([&] { return !motto().empty(); }));
  Bob("/land/update/profile",
      R"({"landId": )" + std::to_string(id) + R"(, "comment": "Mind the dog"})");
  EXPECT_TRUE(play.Until([&] { return motto().ends_with(": Mind the dog"); }));
  EXPECT_EQ(Find<PanelLandOwnerInfo>()->goKnown->Get<Group>()->alpha(), 1) << "in full sight";
}

TEST_F(TwoPlayers, MarchTogether) {
  JoinBob();
  State(R"({"troops": {"50100103": 400}})");
  auto boss = Nearest([](auto& fo) { return fo.IsRareMonster() && !fo.IsMagdar(); });
  ASSERT_TRUE(boss);
  Core::ui()->Open<PopupFieldMarch>()->Set(boss, true);
  ASSERT_TRUE(play.Until([] { return Find<PopupFieldMarch>()->GetTroopsSelect() > 0; }));
  ASSERT_TRUE(play.Tap("btnRally"));
  auto& tasks = Data()->fieldTasks;
  ASSERT_TRUE(play.Until([&] { return !tasks.empty(); }));
  const std::string rally = tasks[0]->param["rallyMoId"].Str();
  Core::ui()->Open<PopupAllyBattleInfo>()->SetInfo(rally);
  auto members = [] { return Find<PopupAllyBattleInfo>()->lstTroops->items.Count(); };
  ASSERT_TRUE(play.Until([&] { return members() == 1; }));
  const Json joined =
      Bob("/field/rally/join",
          R"({"rallyMoId": ")" + rally + R"(", "marchTroops": [{"code": 50100101, "amount": 5}]})");
  ASSERT_TRUE(joined["result"].Bool()) << joined.Serialize();
  EXPECT_TRUE(play.Until([&] { return members() == 2; }));
  play.For(0.5);
  play.Picture("two_rally");
}

// A member starts a rally against a player who then moves away. Both are announced, even if no list
// is open.
TEST_F(TwoPlayers, AttackAThirdPlayer) {
  JoinBob();
  const std::string eve = "Eve" + Me()->name.substr(5);
  const Json enemy = Other(eve, "/kingdom/enter")["kingdom"];
  play.Tell(
      "state",
      Json::Object().Set("kingdom", enemy["_id"]).Set("items", Json::Parse(R"({"10104003": 1})")));
  auto wars = [] { return Data()->reddots.Get(Consts::ReddotIdx::alliance_battle); };
  ASSERT_EQ(wars(), 0);
  const Json started = Bob("/field/rally/start", R"({"marchType": 2, "rallyTime": 30,
      "marchTroops": [{"code": 50100101, "amount": 5}], "toLoc": )" +
                                                     enemy["loc"].Serialize() + "}");
  ASSERT_TRUE(started["result"].Bool()) << started.Serialize();
  EXPECT_TRUE(play.Until([&] { return wars() == 1; }));
  play.Picture("two_wars");
  auto troops = Make<TroopsData>(50100101, 10);
  troops->select = 10;
  APIService::RallyJoin({troops}, started["mo"]["_id"].Str());
  ASSERT_TRUE(play.Until([] { return !Data()->fieldTasks.empty(); }));

  ASSERT_TRUE(Other(eve, "/item/use", R"({"code": 10104003, "amount": 1})")["result"].Bool());
  EXPECT_TRUE(play.Until([&] { return wars() == 0; }));
  EXPECT_TRUE(play.Until([] { return Data()->fieldTasks.empty(); }));
  Core::ui()->Open<PopupMail>();
  EXPECT_TRUE(play.Until([&] {
    return play.TextOf("PanelMailTitle/txtSubtitle").starts_with(eve + " isn't there any more");
  }));
  play.Picture("two_called_off");
}

// A draft for the alliance's chat must not be sent to the world's chat.
TEST_F(TwoPlayers, KeepAllianceDraftsOutOfTheWorldChat) {
  JoinBob();
  auto chat = Core::ui()->Open<PopupChat>();
  ASSERT_TRUE(play.Until([&] { return chat->lstGroup->items.Count() == 2; }));
  chat->lstGroup->Select(1);
  chat->ifChat->Focus();
  chat->ifChat->Type("Our plan is to ");
  Bob("/alliance/member/disband", MeAsMember());
  ASSERT_TRUE(play.Until([&] { return chat->lstGroup->items.Count() == 1; }));
  EXPECT_FALSE(chat->ifChat->focused());
  EXPECT_EQ(chat->ifChat->text(), "");

  // The missed lines are loaded after a return.
  const std::string alliance = bob["alliance"]["_id"].Str();
  Bob("/chat/new", R"({"chatChannel": 2, "chatType": 1, "text": "Where is he?"})");
  play.Tell("state", Json::Object().Set("alliance", alliance));
  EXPECT_TRUE(play.Until([&] {
    auto last = SessionState<SocialState>()->GetChatNew("a" + alliance);
    return last && last->text == "Where is he?";
  }));
}

// A gatherer doesn't attack by mistake, and doesn't wait for a field that is taken.
TEST_F(TwoPlayers, GatherAtTheSameField) {
  name = "Rival" + Me()->name.substr(5);
  State(R"({"troops": {"50100101": 90}})");
  auto field = Nearest([](auto& fo) { return fo.code == 20100101 && !fo.IsOccupied(); });
  ASSERT_TRUE(field);
  Core::ui()->Open<PopupFieldMarch>()->Set(field, false);
  ASSERT_TRUE(play.Until([] { return Find<PopupFieldMarch>()->GetTroopsSelect() > 0; }));
  const std::string at = std::to_string(field->x()) + ", " + std::to_string(field->y());
  const Json sent = Bob("/field/march/start", R"({"marchType": 1,
      "marchTroops": [{"code": 50100101, "amount": 90}], "toLoc": [1, )" +
                                                  at + "]}");
  ASSERT_TRUE(sent["result"].Bool()) << sent.Serialize();
  EXPECT_TRUE(play.Until([] { return !Find<PopupFieldMarch>(); }, 60));
  EXPECT_TRUE(field->IsOccupied());
}

// The window for choosing troops closes when the rally is cancelled.
TEST_F(TwoPlayers, CancelARally) {
  JoinBob();
  State(R"({"troops": {"50100103": 400}})");
  auto boss = Nearest([](auto& fo) { return fo.IsRareMonster() && !fo.IsMagdar(); });
  ASSERT_TRUE(boss);
  const std::string at = std::to_string(boss->x()) + ", " + std::to_string(boss->y());
  auto start = [&] {
    const Json started = Bob("/field/rally/start", R"({"marchType": 5, "rallyTime": 5,
      "marchTroops": [{"code": 50100101, "amount": 5}], "toLoc": [1, )" +
                                                       at + "]}");
    EXPECT_TRUE(started["result"].Bool()) << started.Serialize();
    return started;
  };
  auto rally = Make<AllianceBattleData>();
  rally->_id = start()["mo"]["_id"].Str();
  const Json loc = bob["kingdom"]["loc"];
  FieldControl::instance->SetGrid({float(loc[1].Int()), float(loc[2].Int())});
  auto castle = [&] { return Grid::GetMap(bob["kingdom"]["fieldObjectId"].Str()); };
  ASSERT_TRUE(play.Until([&] { return bool(castle()); }));
  Core::ui()->Open<PopupFieldMarch>()->SetRallyJoin(castle(), rally);
  ASSERT_TRUE(play.Until([] { return Find<PopupFieldMarch>()->GetTroopsSelect() > 0; }));
  Bob("/field/rally/cancel", R"({"rallyMoId": ")" + rally->_id + "\"}");
  EXPECT_TRUE(play.Until([] { return !Find<PopupFieldMarch>(); }));

  // The window also closes when the rally has set out.
  rally->_id = start()["mo"]["_id"].Str();
  Core::ui()->Open<PopupFieldMarch>()->SetRallyJoin(castle(), rally);
  EXPECT_TRUE(play.Until(
      [&] { return play.TextOf("PopupError/txtMessage") == "This rally has set out already."; },
      60));
  EXPECT_TRUE(play.Until([] { return !Find<PopupFieldMarch>(); }));
}

// A member moves far away, which the player sees when he wants to reinforce him. Then the member
// starts a rally that leaves before the player's troops can arrive: joining needs a confirmation,
// and what was paid for speed is refunded.
TEST_F(TwoPlayers, HelpEachOtherOverALongDistance) {
  JoinBob();
  State(R"({"troops": {"50100103": 400}, "crystal": 1000})");
  Json loc = bob["kingdom"]["loc"];
  FieldControl::instance->SetGrid({float(loc[1].Int()), float(loc[2].Int())});
  auto castle = [&] { return Grid::GetMap(bob["kingdom"]["fieldObjectId"].Str()); };
  ASSERT_TRUE(play.Until([&] { return bool(castle()); }));
  const auto before = Read<FieldObject>(WriteNonEmptyFields(castle()));
  play.Tell("state", Json::Object()
                         .Set("kingdom", bob["kingdom"]["_id"])
                         .Set("items", Json::Parse(R"({"10104002": 1})")));
  auto far = [](int cell) { return cell < 1024 ? 1900 : 140; };
  for (int i = 0; i < 60; i += 3) {
    loc = Json::Array().Add(1).Add(far(loc[1].Int()) + i).Add(far(loc[2].Int()));
    if (Bob("/field/teleport", Json::Object().Set("loc", loc).Serialize())["result"].Bool()) break;
  }
  Core::ui()->Open<PopupFieldMarch>()->SetHelp(before);
  EXPECT_TRUE(play.Until([&] {
    return play.TextOf("PopupError/txtMessage") == name + " doesn't live there any more.";
  }));
  play.Picture("two_moved");
  ASSERT_TRUE(play.Until([] { return !Find<PopupFieldMarch>(); }));

  auto boss = Nearest([](auto& fo) { return fo.IsRareMonster() && !fo.IsMagdar(); });
  ASSERT_TRUE(boss);
  const Json started = Bob("/field/rally/start", R"({"marchType": 5, "rallyTime": 10,
      "marchTroops": [{"code": 50100101, "amount": 5}], "toLoc": )" +
                                                     Write(boss->loc).Serialize() + "}");
  ASSERT_TRUE(started["result"].Bool()) << started.Serialize();
  FieldControl::instance->SetGrid({float(loc[1].Int()), float(loc[2].Int())});
  ASSERT_TRUE(play.Until([&] { return castle() && castle()->loc[1] == loc[1].Int(); }));
  const auto rally = Read<AllianceBattleData>(
      Bob("/alliance/battle/info",
          Json::Object().Set("rallyMoId", started["mo"]["_id"]).Serialize())["battle"]);
  Core::ui()->Open<PopupFieldMarch>()->SetRallyJoin(castle(), rally);
  ASSERT_TRUE(play.Until([] { return Find<PopupFieldMarch>()->GetTroopsSelect() > 0; }));
  play.For(0.5);
  play.Picture("two_too_late");
  ASSERT_TRUE(play.Tap("btnMarch"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupMessage/btnYes"); }));
  play.For(0.5);
  play.Picture("two_too_late_asked");
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  auto& tasks = Data()->fieldTasks;
  ASSERT_TRUE(play.Until([&] { return !tasks.empty(); }));
  const int64_t crystals = Me()->crystal;
  APIService::MarchBoost(tasks[0]->param["moId"].Str());
  EXPECT_TRUE(play.Until([&] { return Me()->crystal == crystals - 100; }));
  EXPECT_TRUE(play.Until([&] { return Me()->crystal == crystals; }, 60)) << "too late";
  Core::ui()->Open<PopupMail>();
  EXPECT_TRUE(play.Until([&] {
    return play.TextOf("PanelMailTitle/txtSubtitle").find("what you paid for their speed") !=
           std::string::npos;
  }));
  play.For(1);
  play.Picture("two_speed_back");
}

}  // namespace
}  // namespace ostravel
