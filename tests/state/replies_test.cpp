// How replies change the state, and what is cleared between two players.
#include "engine/core/loop.h"
#include "engine/core/settings.h"
#include "engine/data/text.h"
#include "services/connect.h"
#include "services/payload_util.h"
#include "state/alliance_records.h"
#include "state/chain_state.h"
#include "state/contest_records.h"
#include "state/contest_state.h"
#include "state/player.h"
#include "state/quest_state.h"
#include "state/shop_records.h"
#include "state/shop_state.h"
#include "state/social_records.h"
#include "state/social_state.h"
#include "ui/popup.h"

namespace ostravel {

struct Replies : Player {
  // A login reply, whose members are in Base64.
  void Login(const char* hash, const char* more = "{}") {
    Json reply = Json::Parse(more).Copy();
    reply.Set("result", true).Set("token", "secret");
    if (hash) reply.Set("regionHash", ToBase64(hash));
    Reply("/auth/connect", reply.Serialize());
  }
};

TEST_F(Replies, StoreTheKeysOfALogin) {
  struct Case {
    const char *hash, *global, *user;
  };
  for (const Case& c : {Case{"x-12-34", "12", "34"},
                        {"\"x-12-34\"", "12", "34"},
                        {"x-12", "12", ""},
                        {"x", "", ""},
                        {"", "", ""},
                        {nullptr, "", ""}}) {
    data->cryptoXORInfo->SetGlobalXorSeed("old");
    data->cryptoXORInfo->SetUserXorSeed("old");
    Login(c.hash);
    EXPECT_EQ(data->cryptoXORInfo->globalXorString, c.global) << (c.hash ? c.hash : "none");
    EXPECT_EQ(data->cryptoXORInfo->userXorString, c.user) << (c.hash ? c.hash : "none");
  }
  EXPECT_EQ(data->authToken, "secret");
}

TEST_F(Replies, RememberOnlyPlayersWhoAcceptedTheTerms) {
  Login("x", R"({"user": {"_id": "u", "agree": false}})");
  EXPECT_EQ(secrets::Get("auth_token"), "");
  Login("x", R"({"user": {"_id": "u", "agree": true}, "lstProtect": "WyIvYXBpL2EiXQ=="})");
  EXPECT_EQ(secrets::Get("auth_token"), "secret");
  EXPECT_EQ(data->lstProtect, (List<std::string>{"/api/a"}));
  Login("x");
  EXPECT_EQ(data->lstProtect.Count(), 1) << "what a login doesn't name stays";
  secrets::Delete("auth_token");
}

TEST_F(Replies, ClearTheStateOfTheLastPlayer) {
  Login("x-12-34", R"({"user": {"_id": "u"}})");
  data->InitServerTime("2026-03-10T11:00:00Z");
  const char* replies[][2] = {
      {"/item/list", R"({"items": [{"code": 1}]})"},
      {"/kingdom/task/all", R"({"fieldTasks": [{"code": 2}], "kingdomTasks": [{"code": 1}]})"},
      {"/kingdom/treasure/list", R"({"page": 2, "treasures": [{"_id": "t"}],
                                     "equipped": [{"item": {"_id": "t"}}]})"},
      {"/kingdom/block", R"({"isBlock": true, "targetKingdomId": "k"})"},
      {"/quest/list/weekly", R"({"weeklyQuest": {"point": 1}})"},
      {"/quest/list/daily", R"({"dailyQuest": {"point": 1}})"},
      {"/event/cvc/open", R"({"cvcEvent": {"isOpen": true}})"},
      {"/event/roulette/open", R"({"event": {"isOpen": true}})"},
      {"/drago/lair/list", R"({"dragos": [{"tokenId": 1}]})"},
      {"/chat/logs", R"({"chatLogs": [{"_id": "c", "channel": "w1"}]})"}};
  for (auto [path, json] : replies) {
    Json reply = Json::Parse(json);
    Reply(path, reply.Copy().Set("result", false).Serialize());
  }
  EXPECT_TRUE(data->items.empty() && SessionState<ChainState>()->dragos.empty() &&
              !SessionState<ContestState>()->cvcEventOpen)
      << "a refusal brings nothing";
  for (auto [path, json] : replies) {
    Json reply = Json::Parse(json);
    Reply(path, reply.Set("result", true).Serialize());
  }
  EXPECT_TRUE(data->treasures[0]->equipped);
  EXPECT_EQ(data->treasurePage, 2);
  auto kept = [&] {
    const std::pair<const char*, bool> parts[] = {
        {"items", !data->items.empty()},
        {"fieldTasks", !data->fieldTasks.empty()},
        {"kingdomTasks", !data->kingdomTasks.empty()},
        {"treasures", !data->treasures.empty()},
        {"equippedTreasures", !data->equippedTreasures.empty()},
        {"blockUserIds", !data->blockUserIds.empty()},
        {"dragos", !SessionState<ChainState>()->dragos.empty()},
        {"chatLogs", !SessionState<SocialState>()->chatLogs.empty()},
        {"weeklyQuest", bool(SessionState<QuestState>()->weeklyQuest)},
        {"dailyQuest", bool(SessionState<QuestState>()->dailyQuest)},
        {"cvcEventOpen", bool(SessionState<ContestState>()->cvcEventOpen)},
        {"rouletteEventOpen", bool(SessionState<QuestState>()->rouletteEventOpen)},
        {"kingdom", bool(data->kingdom)},
        {"newItem", bool(data->newItem)},
        {"newGainItems", !data->newGainItems.empty()}};
    std::string names;
    for (const auto& [name, is_kept] : parts)
      if (is_kept) names += std::string(name) + " ";
    return names;
  };
  data->newItem = 1;
  data->newGainItems[1] = false;
  EXPECT_EQ(
      kept(),
      "items fieldTasks kingdomTasks treasures equippedTreasures blockUserIds dragos chatLogs "
      "weeklyQuest dailyQuest cvcEventOpen rouletteEventOpen kingdom newItem newGainItems ");
  data->Clear();
  EXPECT_EQ(kept(), "");
  EXPECT_EQ(data->authToken, "");
  EXPECT_EQ(data->cryptoXORInfo->userXorString, "34") << "the next login needs it";
  EXPECT_EQ(IsoTime(data->GetServerTime()), "2026-03-10T11:00:00.000Z");
  EXPECT_FALSE(data->IsMyKingdom("") || data->IsTutorial() || data->IsInBF());
}

TEST_F(Replies, QueryAllThatTheCityNeeds) {
  std::string bag = " /item/list";  // this query is pending from now on
  struct Case {
    const char *alliance, *channel, *logs, *rank = "";
  };
  Consts::Connect::URL->s3 = "https://files.example.org/";
  for (const Case& c :
       {Case{"null", "w3", " /chat/logs"},
        {R"({"_id": ""})", "w3", " /chat/logs"},
        {R"({"_id": "x"})", "ax", " /chat/logs /chat/logs", " /alliance/info/my"}}) {
    data->captcha = Make<CaptchaData>();
    SessionState<SocialState>()->channel.clear();
    Reply("/kingdom/enter", std::string(R"({"result": true, "ct": "de", "blockIds": ["b"],
        "networks": {"chats": []}, "kingdom": {"worldId": 3, "loc": [3, 7], "alliance": )") +
                                c.alliance + "}}");
    EXPECT_EQ(SessionState<SocialState>()->channel, c.channel);
    EXPECT_EQ(Requests(), c.logs + (" /auth/setDeviceInfo /kingdom/wall/info /quest/main" + bag) +
                              " /kingdom/treasure/list /event/list /event/cvc/open"
                              " /event/roulette/open" +
                              c.rank);
    bag.clear();
    EXPECT_FALSE(data->captcha);
    EXPECT_EQ(Consts::Connect::URL->s3, "https://files.example.org/") << "what is not named stays";
    EXPECT_EQ(data->blockUserIds, (List<std::string>{"b"}));
  }
  EXPECT_EQ(data->deviceInfo["build"].Str(), "global");
  SessionState<SocialState>()->SetChannelToWorld();
  Reply("/kingdom/enter",
        R"({"result": true, "kingdom": {"worldId": 3, "alliance": {"_id": "x"}}})");
  EXPECT_EQ(SessionState<SocialState>()->channel, "w3") << "a line that was lost changes no choice";
  data->kingdom->allianceId.clear();
  SessionState<SocialState>()->SetChannelToAllience();
  EXPECT_EQ(SessionState<SocialState>()->channel, "w3")
      << "without an alliance there is only the world";
}

TEST_F(Replies, OfferAnAllianceOnce) {
  clock::SetMaxFrame(200);
  data->kingdom->allianceId = "x";
  loop::Frame(120);
  EXPECT_EQ(Requests(), "");
  data->kingdom->allianceId = "";
  Node* window = Node::Create("window");
  window->Add<Popup>();
  loop::Frame(120);
  EXPECT_EQ(Requests(), "") << "he is busy";
  window->Destroy();
  loop::Frame(119);
  EXPECT_EQ(Requests(), "");
  loop::Frame(1);
  EXPECT_EQ(Requests(), " /alliance/recommend");
  loop::Frame(120);
  EXPECT_EQ(Requests(), "");
}

TEST_F(Replies, HideTokensWhereTheyArentAllowed) {
  Kingdom(R"({"publicKey": "0x1"})");
  struct Case {
    int type;
    bool review, key, active;
  };
  for (const Case& c : {Case{0, false, false, true},
                        {0, true, true, false},
                        {1, true, true, true},
                        {1, false, false, false},
                        {2, false, true, false}}) {
    data->reviewType = c.type;
    data->review = c.review;
    data->kingdom->publicKey = c.key ? "0x1" : "";
    EXPECT_EQ(data->IsReviewActive(), c.active) << c.type << c.review << c.key;
  }
}

TEST_F(Replies, KeepTreasuresOfOthersApart) {
  data->treasures = {A<ItemData>(R"({"_id": "mine"})")};
  Reply("/kingdom/treasure/list", R"({"result": true, "treasures": [{"_id": "a"}, {"_id": "b"}]})");
  EXPECT_EQ(data->treasures.Count(), 1);
}

TEST_F(Replies, RemoveClaimedQuests) {
  const char* claim = R"({"result": true, "questCode": 5, "dailyQuest":
      {"_id": "new", "point": 30, "rewards": [{"level": 1}], "quests": []}})";
  Reply("/quest/claim/daily", claim);
  EXPECT_FALSE(SessionState<QuestState>()->dailyQuest);
  SessionState<QuestState>()->dailyQuest = A<DailyQuestData>(
      R"({"_id": "old", "point": 10, "quests": [{"code": 4}, {"code": 5}, {"code": 5}]})");
  Reply("/quest/claim/daily", claim);
  EXPECT_EQ(SessionState<QuestState>()->dailyQuest->quests.Count(), 2);
  EXPECT_EQ(SessionState<QuestState>()->dailyQuest->point, 30);
  EXPECT_EQ(SessionState<QuestState>()->dailyQuest->rewards.Count(), 1);
  EXPECT_EQ(SessionState<QuestState>()->dailyQuest->_id, "old");

  SessionState<QuestState>()->mainQuest = A<QuestData>(R"({"code": 8})");
  Reply("/quest/claim", R"({"result": true, "questCode": 7})");
  EXPECT_EQ(Requests(), "");
  Reply("/quest/claim", R"({"result": true, "questCode": 8, "mainQuests": [{"code": 9}]})");
  EXPECT_EQ(Requests(), " /quest/main");
  EXPECT_EQ(SessionState<QuestState>()->mainQuests[0]->code, 9);
}

TEST_F(Replies, StoreOffersThatOpenByThemselves) {
  auto reply = [&](const char* path, const std::string& members) {
    Reply(path, "{\"result\": true" + members + "}");
  };
  // An offer without its contents can't be shown.
  reply("/pkg/list", R"(, "pkgs": [{"_id": "c"}, {"_id": "a", "package": {"type": 8}},
                                   {"_id": "b", "package": {"type": 8}}])");
  EXPECT_EQ(SessionState<ShopState>()->popupPkgs.Count(), 2);
  for (const char* other : {R"(, "pkgs": [{"package": {"type": 2}}, {"package": {"type": 8}}])",
                            R"(, "pkgs": [])", R"(, "pkgs": [{}])", ""}) {
    reply("/pkg/list", other);
    EXPECT_EQ(SessionState<ShopState>()->popupPkgs.Count(), 2) << other;
  }
  reply("/pkg/recommend", R"(, "recommends": [{"package": {}}, {}, {"package": {}}])");
  EXPECT_EQ(SessionState<ShopState>()->recommendPkgs.Count(), 2);
  reply("/pkg/recommend", R"(, "recommend": {"package": {}}, "recommends": [{}, {}])");
  EXPECT_EQ(SessionState<ShopState>()->recommendPkgs.Count(), 1);
  reply("/pkg/recommend", "");
  EXPECT_EQ(SessionState<ShopState>()->recommendPkgs.Count(), 0);
}

TEST_F(Replies, SortChatLines) {
  auto line = [&](const char* id, int minute, const char* channel = "w1") {
    auto chat = Make<ChatLogData>();
    chat->_id = id;
    chat->fromId = "other";
    chat->channel = channel;
    chat->registered = clock::Wall() + minute * 60;
    return chat;
  };
  auto ids = [](const List<Ref<ChatLogData>>& lines) {
    std::string text;
    for (const auto& one : lines) text += one->_id;
    return text;
  };
  for (const auto& one :
       {line("b", 2), line("d", 4), line("a", 1), line("c", 2), line("b", 2), line("e", 9)})
    SessionState<SocialState>()->AddChatLog(one);
  EXPECT_EQ(ids(SessionState<SocialState>()->GetChatLogs("w1")), "abcde");
  EXPECT_EQ(ids(SessionState<SocialState>()->GetChatLogs("w1", 2)), "de");
  EXPECT_EQ(ids(SessionState<SocialState>()->GetChatLogs("w1", 9)), "abcde");
  EXPECT_EQ(SessionState<SocialState>()->GetChatNew("w1")->_id, "e");
  EXPECT_FALSE(SessionState<SocialState>()->GetChatNew("w2"));
  EXPECT_TRUE(SessionState<SocialState>()->HasMore("w1", 4));
  EXPECT_FALSE(SessionState<SocialState>()->HasMore("w1", 5) ||
               SessionState<SocialState>()->HasMore("w3", 0));

  int changes = 0;
  SessionState<SocialState>()->OnChangedMsgList.Add(Handler(data.get(), [&] { changes++; }));
  SessionState<SocialState>()->AddChatLogData(line("p", 1, "p7"));
  SessionState<SocialState>()->AddChatLogData(line("q", 2, "p7"));
  SessionState<SocialState>()->AddChatLogData(line("f", 10));
  EXPECT_EQ(SessionState<SocialState>()->privateMsgList.Get("p7"), 2);
  EXPECT_EQ(changes, 1) << "only the first unread line is news";
  EXPECT_EQ(SessionState<SocialState>()->newchat->_id, "f");
  SessionState<SocialState>()->RemoveChatLogData("p7");
  EXPECT_EQ(SessionState<SocialState>()->privateMsgList.Get("p7"), 0);
  EXPECT_EQ(changes, 2);
}

TEST_F(Replies, MoveTheKingdom) {
  const char* home = R"({"worldId": 3, "loc": [3, 10, 10], "fieldObjectId": "old"})";
  struct Case {
    const char *path, *loc;
    int world, current;
    List<int> place;
  };
  const Case cases[] = {
      {"/field/teleport", "[3, 20, 21]", 3, 3, {3, 20, 21}},
      {"/field/teleport", "[3]", 3, 3, {3, 10, 10}},
      {"/kingdom/world/change", "[4, 5, 6]", 4, 4, {4, 5, 6}},
      {"/kingdom/world/change", "[]", 3, 3, {3, 10, 10}},
      {"/event/cvc/enter", "[100001, 5, 6]", 3, 100001, {100001, 5, 6}},
      {"/event/cvc/leave", "[3, 7, 8]", 3, 3, {3, 7, 8}},
  };
  for (const Case& c : cases) {
    Kingdom(home);
    SessionState<ContestState>()->cvcEventOpen = Make<BFEventOpenData>();
    Reply(c.path, std::string(R"({"result": true, "fo": {"_id": "new", "loc": )") + c.loc + "}}");
    EXPECT_EQ(data->kingdom->worldId, c.world) << c.path << c.loc;
    EXPECT_EQ(data->GetWorldId(), c.current) << c.path << c.loc;
    EXPECT_EQ(data->kingdom->loc, c.place) << c.path << c.loc;
    EXPECT_EQ(SessionState<ContestState>()->cvcEventOpen->isOnline, c.current == 100001) << c.path;
  }
}

TEST_F(Replies, ChangeTheVisitedWorld) {
  Kingdom(R"({"worldId": 3, "bf": {"worldId": 10500, "status": 0}})");
  struct Case {
    int visit, status;
    bool battlefield, continents;
    int world;
  };
  for (const Case& c : {Case{0, 0, false, false, 3},
                        {0, 1, true, true, 10500},
                        {5, 1, false, false, 3},
                        {10500, 0, true, false, 10500},
                        {100001, 0, true, true, 10500}}) {
    data->kingdom->bf->status = c.status;
    c.visit ? data->VisitWorld(c.visit) : data->LeaveWorld();
    EXPECT_EQ(data->IsInBF(), c.battlefield) << c.visit;
    EXPECT_EQ(data->IsInCVC(), c.continents) << c.visit;
    EXPECT_EQ(data->GetWorldId(), c.world) << c.visit;
  }
}

TEST_F(Replies, UpdateSingleValues) {
  Kingdom(R"({"buildings": [{"position": 101, "harvested": 50}], "alliance": {"_id": "x"},
              "allianceId": "x"})");
  Reply("/kingdom/resource/harvest", R"({"result": true, "harvested": [
      {"position": 7, "harvested": 1},
      {"position": 101, "harvested": 50, "lastHarvested": "2026-03-10T12:00:00Z"}]})");
  EXPECT_EQ(data->kingdom->buildings[0]->harvested, 0);
  EXPECT_EQ(data->kingdom->buildings[0]->lastHarvested, clock::Wall());

  Reply("/alliance/leave", R"({"result": true})");
  EXPECT_FALSE(data->kingdom->alliance);
  EXPECT_EQ(data->kingdom->allianceId, "");
  Reply("/alliance/invite/accept", R"({"result": true, "alliance": {"_id": "y"}})");
  EXPECT_EQ(data->kingdom->alliance->_id, "y");
  EXPECT_EQ(data->kingdom->allianceId, "y");

  Reply("/chat/channels", R"({"result": true, "chatChannels": [
      {"channel": "w1", "chatChannel": 1}, {"channel": "p1", "chatChannel": 3}]})");
  EXPECT_EQ(SessionState<SocialState>()->chatChannels.Count(), 1);
  EXPECT_EQ(SessionState<SocialState>()->personalChatChannels.Count(), 1);

  data->captcha = Make<CaptchaData>();
  Reply("/auth/captcha/confirm", R"({"result": true, "valid": false})");
  EXPECT_TRUE(data->captcha);
  Reply("/auth/verisoul/confirm", R"({"result": true, "valid": true})");
  EXPECT_FALSE(data->captcha);
}

}  // namespace ostravel
