// Pushes on all three channels.
#include "engine/core/scenes.h"
#include "engine/ui/widgets.h"
#include "field/grid.h"
#include "field/socket_io_field.h"
#include "harness/screen.h"
#include "net/api_kingdom.h"
#include "net/api_quest.h"
#include "net/network.h"
#include "net/socket_io_chat.h"
#include "net/socket_io_kingdom.h"
#include "services/connect.h"
#include "services/core.h"
#include "services/payload_util.h"
#include "state/alliance_records.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/quest_state.h"
#include "state/shop_records.h"
#include "state/shop_state.h"
#include "ui/popup_toast.h"
#include "wire.h"

namespace ostravel {

// Two features that handle the same push.
std::string told;
const OnPush twice[]{
    {"/test/twice", [](const Json&) { throw std::runtime_error("a feature failed"); }},
    {"/test/twice", [](const Json& push) { told += push.Serialize(); }}};
const OnReply replies[]{{"/test/twice", [](const Json&) { told += "a"; }}};

class Channels : public Wire {
 protected:
  Channels() {
    data->cryptoXORInfo->SetGlobalXorSeed("global");
    data->cryptoXORInfo->SetUserXorSeed("user");
    SocketIOKingdom::instance();
    SocketIOField::instance();
    SocketIOChat::instance();
    Step();  // calls Start
  }
  static std::string Scrambled(const std::string& text) { return PayloadUtil::encrypt(text, kKey); }
  static Json Bytes(const std::string& text) {
    Json list = Json::Array();
    for (char c : text) list.Add(int(uint8_t(c)));
    return list;
  }
  static Json Packed(const std::string& text) { return Bytes(PayloadUtil::Compress(text)); }
  static std::string Said(const Socket& socket) {
    std::string events;
    for (const auto& [event, json] : socket.said) events += event + " ";
    return events;
  }
  static Json Unscrambled(const Json& text, const char* key) {
    return Json::Parse(PayloadUtil::decrypt(text.Str(), key));
  }

  static constexpr const char* kKey = "user";
  Ptr<DataManager> data = Data();
};

TEST_F(Channels, ConnectToAllTheirServers) {
  auto urls = Consts::Connect::URL;
  urls->kingdoms = {"http://127.0.0.1:1", "http://127.0.0.1:2", "http://example.org"};
  SocketIOKingdom::instance()->Connect();
  SocketIOChat::instance()->Connect();
  ASSERT_EQ(sockets.size(), 3u);  // tokens are never sent without encryption
  EXPECT_EQ(sockets[1]->options.query["token"], "t1");
  EXPECT_TRUE(sockets[2]->options.query.empty());
  for (auto& socket : sockets) socket->Open();
  EXPECT_EQ(Said(*sockets[0]), "/kingdom/enter ");
  EXPECT_EQ(sockets[0]->said[0].second.Serialize(), R"({"token":"t1"})");
  EXPECT_EQ(Said(*sockets[1]), "");
  EXPECT_EQ(Said(*sockets[2]), "/chat/enter ");

  Hear("s/power/update");
  Hear("s/reddot/list");
  sockets[0]->Push("/power/update", Json::Parse(R"({"power":7})"));
  sockets[1]->Push("/power/update", Json::Parse(R"({"power":8})"));
  sockets[1]->Push("/reddot/list", Json::Parse("[1,2]"));
  sockets[1]->Push("/nobody/listens", 1);
  EXPECT_EQ(data->kingdom->power, 0);
  Step();
  EXPECT_EQ(data->kingdom->power, 8);
  ASSERT_EQ(heard.size(), 3u);
  EXPECT_EQ(heard[0].second["power"].Int(), 7);
  EXPECT_TRUE(heard[2].second.IsNone());
}

// Otherwise each push would be handled twice.
TEST_F(Channels, CloseAnEarlierAttemptFirst) {
  auto kingdom = SocketIOKingdom::instance();
  kingdom->Connect();
  kingdom->Connect();
  ASSERT_EQ(sockets.size(), 2u);
  EXPECT_FALSE(sockets[0]->wanted);
  for (auto& socket : sockets) socket->Open();
  kingdom->Connect();
  EXPECT_EQ(sockets.size(), 2u);
  Hear("s/power/update");
  for (auto& socket : sockets) socket->Push("/power/update", Json::Parse(R"({"power":7})"));
  Step();
  EXPECT_EQ(Heard(), "s/power/update ");
}

TEST_F(Channels, ShowALostConnectionUntilItReturns) {
  SocketIOKingdom::instance()->Connect();
  SocketIOChat::instance()->Connect();
  for (auto& socket : sockets) socket->Open();
  sockets[1]->Drop();
  Step();
  EXPECT_FALSE(Sees("PopupServerReconnecting"));
  sockets[0]->Drop();
  Step();
  EXPECT_TRUE(Sees("PopupServerReconnecting"));
  sockets[0]->Open();
  Step();
  EXPECT_FALSE(Sees("PopupServerReconnecting"));
  EXPECT_EQ(Said(*sockets[0]), "/kingdom/enter /kingdom/enter ");
  SocketIOKingdom::instance()->Disconnect();
  sockets[0]->Drop();
  Step();
  EXPECT_FALSE(Sees("PopupServerReconnecting"));
}

// Pushes that come before the retry are lost.
TEST_F(Channels, ResyncAfterAFailedFirstAttempt) {
  SocketIOKingdom::instance()->Connect();
  sockets[0]->Fail();
  Step();
  EXPECT_TRUE(Sees("PopupServerReconnecting"));
  sockets[0]->Fail();
  sockets[0]->Open();
  Pass(0.3);
  EXPECT_FALSE(Sees("PopupServerReconnecting"));
  EXPECT_EQ(Said(*sockets[0]), "/kingdom/enter ");
  EXPECT_EQ(Paths(), "") << "the player is still on the way into the city";
  Scenes::Register("City", [] {});
  Scenes::Load("City");
  Pass(0.3);
  EXPECT_EQ(Paths(), "/kingdom/enter /kingdom/task/all /item/list ");
}

// Replies are applied one per step, and a push that came later must not be applied before them.
TEST_F(Channels, ApplyRepliesAndPushesInOrder) {
  SocketIOKingdom::instance()->Connect();
  sockets[0]->Open();
  const int64_t& food = data->kingdom->resources[0];
  auto harvest = [&](int64_t total) {
    Network::Send("/kingdom/resource/harvest", Json::Object());
    Step();
    Reply("/kingdom/resource/harvest",
          R"({"result":true,"resources":[)" + std::to_string(total) + "]}");
  };
  auto push = [&](int64_t total) {
    sockets[0]->Push("/resource/update", Json::Object().Set("resourceIdx", 0).Set("value", total));
  };
  for (int i = 0; i < 6; i++) Network::Send("/kingdom/resource/harvest", Json::Object());
  Step();
  for (int i = 1; i <= 6; i++)
    Reply("/kingdom/resource/harvest",
          R"({"result":true,"resources":[)" + std::to_string(i * 1000) + "]}");
  push(900000);
  Step();
  EXPECT_EQ(food, 1000);
  Pass(1);
  EXPECT_EQ(food, 900000);

  push(7);
  harvest(8);
  Step();
  EXPECT_EQ(food, 8);
  Step();
  EXPECT_EQ(food, 8);
}

// On a slow connection, a reply may come after pushes that are newer, or the other way round.
TEST_F(Channels, KeepTheLatestAmounts) {
  SocketIOKingdom::instance()->Connect();
  sockets[0]->Open();
  const int64_t& food = data->kingdom->resources[0];
  auto push = [&](int64_t total, const char* counted) {
    sockets[0]->Push(
        "/resource/update",
        Json::Object().Set("resourceIdx", 0).Set("value", total).Set("dbTime", counted));
    Step();
  };
  push(900, "2026-05-03T10:00:02.000Z");
  for (const char* late : {R"({"result":true,"resources":[800])",
                           R"({"isPacked":false,"payload":{"result":true,"resources":[800]})"}) {
    Network::Send("/kingdom/resource/harvest", Json::Object());
    Step();
    Reply("/kingdom/resource/harvest",
          std::string(late) + R"(,"dbTime":"2026-05-03T10:00:01.000Z"})");
    Step();
    Step();
    EXPECT_EQ(food, 900) << late;
  }
  push(850, "2026-05-03T10:00:01.500Z");
  EXPECT_EQ(food, 900);
  push(950, "2026-05-03T10:00:03.000Z");
  EXPECT_EQ(food, 950);
}

TEST_F(Channels, RepeatStaleQueries) {
  SocketIOKingdom::instance()->Connect();
  sockets[0]->Open();
  auto mine = SessionState<QuestState>();
  auto answer = [&](int status) {
    Reply("/quest/list",
          R"({"result":true,"mainQuests":[{"code":1,"status":)" + std::to_string(status) + "}]}");
    Step();
    Step();
  };
  auto push = [&] {
    sockets[0]->Push("/quest/update", Json::Object().Set("code", 1).Set("group", 1));
    Step();
  };
  APIService::QuestList();
  Step();
  push();
  answer(1);
  EXPECT_TRUE(mine->mainQuests.empty());
  EXPECT_EQ(Paths(), "/quest/list ");
  push();  // the query gets its reply in the end, however many pushes come
  answer(2);
  ASSERT_EQ(mine->mainQuests.Count(), 1);
  EXPECT_EQ(mine->mainQuests[0]->status, 2);
  EXPECT_EQ(Paths(), "");
}

// The kingdom is refetched after each reconnect. Items gained at that moment must not be lost.
TEST_F(Channels, MakeTheKingdomStale) {
  SocketIOKingdom::instance()->Connect();
  sockets[0]->Open();
  APIService::EnterKingdom();
  Step();
  sockets[0]->Push("/crystal/update", Json::Object().Set("value", 900));
  Step();
  Reply("/kingdom/enter", R"({"result":true,"kingdom":{"crystal":500}})");
  Step();
  Step();
  EXPECT_EQ(data->kingdom->crystal, 900);
  EXPECT_EQ(Paths(), "/kingdom/enter ");
}

// The push about the castle's removed flag may come after the player has joined another alliance.
TEST_F(Channels, KeepANewAllianceDespiteALatePush) {
  SocketIOKingdom::instance()->Connect();
  data->kingdom->fieldObjectId = "f1";
  data->kingdom->allianceId = "a2";
  data->kingdom->alliance = Make<AllianceData>();
  auto hear = [&](const char* truth) {
    sockets[0]->Push("/field/object/update",
                     Json::Parse(R"({"fo":{"_id":"f1","occupied":{"id":"k1"}}})"));
    Step();
    Step();
    Reply("/alliance/info/my", truth);
    Step();
    return bool(data->kingdom->alliance);
  };
  EXPECT_TRUE(hear(R"({"result":true,"alliance":{"_id":"a2"}})"));
  EXPECT_FALSE(hear(R"({"result":false,"err":{"code":"not_in_alliance"}})"));
}

// After a new login, for example to check whether an account is linked, the server uses new keys.
TEST_F(Channels, ReconnectAfterANewLogin) {
  SocketIOKingdom::instance()->Connect();
  SocketIOField::instance()->SocketChannel::Connect();
  for (auto& socket : sockets) socket->Open();
  Network::Send("/auth/connect", Json::Object());
  Step();
  Reply("/auth/connect", R"({"result":true,"token":"t2","user":{"_id":"u1"}})");
  Step();
  ASSERT_EQ(sockets.size(), 4u);
  EXPECT_FALSE(sockets[0]->wanted || sockets[1]->wanted);
  for (size_t i : {2, 3}) EXPECT_EQ(sockets[i]->options.query["token"], "t2");
}

TEST_F(Channels, SkipOnlyInvalidPushes) {
  SocketIOKingdom::instance()->Connect();
  Hear("s/mail/new");
  Hear("s/power/update");
  harness::ExpectFailure("push /mail/new");
  harness::ExpectFailure("push /pkg/new");
  sockets[0]->Push("/mail/new", Json::Object());
  sockets[0]->Push("/pkg/new", Json::Parse(R"({"_id":"an offer of nothing"})"));
  sockets[0]->Push("/power/update", Json::Parse(R"({"power":7})"));
  Step();
  EXPECT_EQ(Heard(), "s/power/update ");
  EXPECT_EQ(SessionState<ShopState>()->popupPkgs.Count(), 0);
}

TEST_F(Channels, CallAllHandlersOfAPath) {
  SocketIOKingdom::instance()->Connect();
  Hear("s/test/twice");
  harness::ExpectFailure("a feature failed");
  sockets[0]->Push("/test/twice", 7);
  Step();
  EXPECT_EQ(told, "7");
  EXPECT_EQ(Heard(), "s/test/twice ");
  for (const char* reply : {R"({"result":false})", R"({"result":true})"}) {
    Network::Send("/test/twice", Json::Object());
    Step();
    Reply("/test/twice", reply);
    Step();
  }
  EXPECT_EQ(told, "7a") << "a refusal brings nothing";
}

TEST_F(Channels, ShowToasts) {
  const struct {
    const char *event, *data, *text;
  } cases[] = {
      {"/mail/new", R"({"mailInbox":{"_id":"1","type":12}})", "Your package has arrived."},
      {"/mail/new/v2", R"({"mailInbox":{"_id":"2","type":1}})", "You have new mail."},
      {"/help/new", R"({"helper":{"name":"Ann"},"task":{"code":8}})",
       "Ann has helped your builders."},
      {"/help/new", R"({"helper":{"name":"Ann"},"task":{"code":3}})", ""},
      {"/alliance/rank/up", R"({"kingdom":{"name":"Ann"},"rank":4})", "Ann has risen to rank 4."},
      {"/alliance/member/new", R"({"name":"<color=red>Bo"})",
       "<color=red>Bo has joined your alliance."},
      {"/alliance/join", R"({"_id":"a1","name":"Oaks"})", ""},
      {"/alliance/member/new", R"({"_id":"me","name":"Lord 1"})",
       "Welcome! You belong to Oaks now."},
  };
  harness::LoadBundles({"ui"});  // contains the alliance's texts
  data->kingdom->_id = "me";
  SocketIOKingdom::instance()->Connect();
  for (const auto& c : cases) {
    SCOPED_TRACE(std::string(c.event) + c.data);
    Hear(std::string("s") + c.event);
    sockets[0]->Push(c.event, Json::Parse(c.data));
    Step();
    EXPECT_FALSE(heard.empty());
    heard.clear();
    std::string shown;
    for (auto& toast : FindAllActive<PopupToast>()) {
      shown += toast->txtMessage->text();
      toast->node()->Destroy();
    }
    EXPECT_EQ(shown, c.text);
    Step();
  }
}

// --- the world map

class Map : public Channels {
 protected:
  Map() {
    SocketIOField::instance()->Connect();
    socket = sockets[0];
    socket->Open();
  }
  Json LastSaid(const char* key) {
    return key ? Unscrambled(socket->said.back().second, key) : socket->said.back().second;
  }
  std::shared_ptr<Socket> socket;
};

TEST_F(Map, ReadsEveryPayloadFormat) {
  auto building = [](int level) {
    return R"({"position":2,"level":)" + std::to_string(level) + "}";
  };
  data->kingdom->buildings = {Make<Buildings>()};
  data->kingdom->buildings[0]->position = 2;
  int level = 0;
  auto forms = [&](const std::string& text) {
    return List<Json>{Json::Parse(text),
                      Json::Object().Set("compType", 0).Set("packs", Json::Parse(text)),
                      Json::Object().Set("compType", 1).Set("packs", Scrambled(text)),
                      Json::Object().Set("compType", 2).Set("packs", Packed(text)),
                      Json::Object().Set("compType", 3).Set("packs", Packed(Scrambled(text))),
                      Json::Object().Set("isPackCompressed", true).Set("packs", Packed(text)),
                      Json::Object().Set("isPackCompressed", false).Set("packs", Bytes(text)),
                      Scrambled(text)};
  };
  SocketIOKingdom::instance()->Connect();
  for (auto& channel : sockets)
    for (const char* event : {"/building/update", "/building/update/v2"})
      for (int form = 0; form < 8; form++) {
        level++;
        channel->Push(event, forms(building(level))[form]);
        Step();
        EXPECT_EQ(data->kingdom->buildings[0]->level, level) << event << " " << form;
      }
}

TEST_F(Map, LoadsZoneByZone) {
  auto zone = [](int number) {
    const std::string n = std::to_string(number);
    return Json(Scrambled(R"({"zone":)" + n + R"(,"objects":[{"_id":"fo)" + n +
                          R"(","code":20100101,"loc":[12,)" + n + ",5]}]}"));
  };
  Grid::zones = {0, 1, 2, 3};  // zone 9 is no longer in view
  for (int number : {1, 1, 9, 2, 3}) socket->Push("/field/objects/v4", zone(number));
  for (size_t known = 1; known <= 3; known++) {
    Step();
    EXPECT_EQ(Grid::foIdMap.size(), known);
  }
  Step();

  socket->Push("/field/object/update",
               Json::Parse(R"({"fo":{"_id":"fo1","code":20100101,"level":4,"loc":[12,1,5]}})"));
  socket->Push("/field/object/update", Json::Parse(R"({"fo":{"_id":"x","code":20000000}})"));
  socket->Push("/field/object/remove", Json::Parse(R"({"_id":"fo2"})"));
  socket->Push("/field/object/remove", Json::Parse(R"({"_id":"unknown"})"));
  Step();
  EXPECT_EQ(Grid::GetMap("fo1")->level, 4);
  EXPECT_EQ(Grid::foIdMap.size(), 2u);

  socket->Push("/field/object/update",
               Json::Parse(R"({"fo":{"_id":"fortress","code":20100201,"loc":[12,9,9]}})"));
  socket->Push("/field/object/remove", Json::Parse(R"({"_id":"fortress"})"));
  Step();
  EXPECT_TRUE(Grid::GetMap("fortress")) << "it is permanent";

  // A push that comes before its zone's reply is newer than the reply.
  for (int number : {3, 1, 2}) socket->Push("/field/objects/v4", zone(number));
  socket->Push("/field/object/remove", Json::Parse(R"({"_id":"fo2"})"));
  socket->Push("/field/object/update",
               Json::Parse(R"({"fo":{"_id":"fo1","code":20100101,"level":5,"loc":[12,1,6]}})"));
  // An object without a position is ignored.
  socket->Push("/field/object/update",
               Json::Parse(R"({"fo":{"_id":"fo3","code":20100101,"level":9,"loc":[12]}})"));
  socket->Push("/field/objects/v4", Json::Parse(R"({"zone":3,"objects":[
      {"_id":"fo3","code":20100101,"level":9,"loc":[]}]})"));
  for (int i = 0; i < 5; i++) Step();
  EXPECT_FALSE(Grid::GetMap("fo2"));
  EXPECT_EQ(Grid::GetMap("fo1")->level, 5);
  EXPECT_NE(Grid::GetMap("fo3")->level, 9);
}

TEST_F(Map, LoadsZonesOfTheVisitedWorld) {
  auto field = SocketIOField::instance();
  EXPECT_EQ(Said(*socket), "/field/enter/v3 ");
  EXPECT_EQ(LastSaid("global").Serialize(), R"({"token":"t1"})");
  field->EnterZones({5, 6, 7});
  EXPECT_EQ(LastSaid("user").Serialize(), R"({"world":12,"zones":"[5,6,7]","compType":3})");
  field->LeaveZones({});
  EXPECT_EQ(LastSaid(nullptr).Serialize(), R"({"world":12,"zones":"[]"})");

  socket->said.clear();
  field->VisitWorld(12);
  EXPECT_EQ(Said(*socket), "");
  field->VisitWorld(9);
  EXPECT_EQ(Said(*socket), "/field/leave /world/visit/v3 ");
  field->EnterZones({1});
  EXPECT_EQ(LastSaid("user")["world"].Int(), 9);

  // After a reconnect during the visit, the visited world's zones are loaded again.
  socket->Drop();
  socket->said.clear();
  socket->Open();
  EXPECT_EQ(Said(*socket), "/world/visit/v3 ");
  EXPECT_EQ(LastSaid("global").Serialize(), R"({"token":"t1","worldId":9})");
  field->LeaveWorld();
  EXPECT_EQ(Said(*socket), "/world/visit/v3 /field/enter/v3 ");
  field->Disconnect();
  EXPECT_EQ(Said(*socket), "/world/visit/v3 /field/enter/v3 /field/leave ");
  EXPECT_TRUE(field->IsConnected());
}

// A late reply about the visited world isn't drawn on the player's own map.
TEST_F(Map, IgnoresLateRepliesAfterAVisit) {
  auto field = SocketIOField::instance();
  data->kingdom->loc = {12, 40, 40};
  field->VisitWorld(9);
  field->LeaveWorld();
  socket->Push("/field/objects/v4", Json::Parse(R"({"zone":65,"objects":[
      {"_id":"fo1","code":20100101,"loc":[9,40,40]}]})"));
  socket->Push("/march/object/update", Json::Parse(R"({"mo":{"_id":"mo1","state":1,
      "fromLoc":[9,40,40],"toLoc":[9,42,42]}})"));
  socket->Push("/field/enter/v3", Json::Parse(R"({"loc":[12,40,40]})"));
  for (int i = 0; i < 3; i++) Step();
  EXPECT_TRUE(Grid::zones.Contains(65));
  EXPECT_TRUE(Grid::foIdMap.empty());
  EXPECT_TRUE(Grid::marchIdMap.empty());
}

// The server no longer sends changes of objects that are out of view.
TEST_F(Map, RemovesObjectsOutOfView) {
  Grid::zones = {0, 1};
  auto update = [this](int x) {
    socket->Push("/field/object/update", Json::Parse(R"({"fo":{"_id":"fo1","code":20200101,
        "loc":[12,)" + std::to_string(x) + ",5]}}"));
    Step();
    return bool(Grid::GetMap("fo1"));
  };
  EXPECT_FALSE(update(70)) << "late news of land that was left";
  EXPECT_TRUE(update(40));
  EXPECT_FALSE(update(70)) << "it moves away";
}

// The view leaves a zone and returns before the first reply is drawn: what vanished in between is
// only missing from the second one.
TEST_F(Map, RemovesWhatAZonesNextReplyLacks) {
  Grid::zones = {0};
  const auto reply = [&](const std::string& objects) {
    socket->Push("/field/objects/v4", Json::Parse(R"({"zone":0,"objects":[)" + objects + "]}"));
  };
  const auto object = [](const char* id, int x, int world = 12) {
    return Json::Object()
        .Set("_id", id)
        .Set("code", 20200101)
        .Set("loc", Json::Array().Add(world).Add(x).Add(5));
  };
  Grid::SetMap(Read<FieldObject>(object("tutorial", 9, 0)));  // only the game knows it
  reply(object("gone", 1).Serialize() + "," + object("stays", 3).Serialize());
  reply(object("stays", 3).Serialize());
  socket->Push("/field/object/update", Json::Object().Set("fo", object("new", 5)));
  for (int i = 0; i < 3; i++) Step();
  std::string shown;
  for (auto& [id, fo] : Grid::foIdMap) shown += id + " ";
  EXPECT_EQ(shown, "new stays tutorial ");
}

// Missing zones are requested again, but not forever, since they may be empty.
TEST_F(Map, RetriesMissingZones) {
  auto field = SocketIOField::instance();
  field->EnterZones({5, 6, 7});
  socket->said.clear();
  socket->Push("/field/objects/v4", Json::Parse(R"({"zone":6,"objects":[]})"));
  Pass(5);
  EXPECT_EQ(Said(*socket), "");
  Pass(2);
  EXPECT_EQ(LastSaid("user")["zones"].Str(), "[5,7]");
  socket->Push("/field/objects/v4", Json::Parse(R"({"zone":5,"objects":[]})"));
  Pass(200);
  EXPECT_EQ(LastSaid("user")["zones"].Str(), "[7]");
  EXPECT_EQ(socket->said.size(), 4u);
  field->EnterZones({8});
  field->VisitWorld(9);
  socket->said.clear();
  Pass(200);
  EXPECT_EQ(Said(*socket), "") << "of the world that was left";
}

}  // namespace ostravel
