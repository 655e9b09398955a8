// Requests and replies, with and without failures.
#include "net/network.h"

#include "app/popup_notices.h"
#include "engine/core/settings.h"
#include "engine/core/wall_clock.h"
#include "engine/data/text.h"
#include "engine/ui/widgets.h"
#include "harness/screen.h"
#include "net/api_items.h"
#include "net/api_kingdom.h"
#include "net/web_manager.h"
#include "services/common.h"
#include "services/connect.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "services/payload_util.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/shop_records.h"
#include "ui/game_scene_manager.h"
#include "ui/popup_message.h"
#include "ui/popup_toast.h"
#include "ui/ui_manager.h"
#include "wire.h"

namespace ostravel {
namespace {

const Json kNone = Json::Object();

std::string Packed(const std::string& text) {
  Json bytes = Json::Array();
  for (char c : PayloadUtil::Compress(text)) bytes.Add(int(uint8_t(c)));
  return R"({"isPacked":true,"payload":)" + bytes.Serialize() + "}";
}

void UseKeys(const char* global, const char* user) {
  auto keys = Data()->cryptoXORInfo;
  keys->SetGlobalXorSeed(global);
  keys->SetUserXorSeed(user);
}

}  // namespace

using Requests = Wire;

TEST_F(Requests, AreSentTogetherAndAnsweredOnePerStep) {
  Hear("/a");
  Hear("/b");
  Hear("/c");
  for (const char* path : {"/a", "/b", "/c"}) Network::Send(path, Json::Object().Set("n", 1));
  EXPECT_EQ(Paths(), "");
  Step();
  EXPECT_EQ(Paths(), "/a /b /c ");
  EXPECT_EQ(sent[0].request.method, "POST");
  EXPECT_EQ(sent[0].form(), R"({"n":1})");
  EXPECT_EQ(sent[0].header("x-access-token"), "t1");
  for (const char* path : {"/b", "/c", "/a"}) Reply(path, R"({"result":true})");
  for (const char* path : {"/b ", "/c ", "/a "}) {
    EXPECT_EQ(Heard(), "");
    Step();
    EXPECT_EQ(Heard(), path);
  }
}

TEST_F(Requests, SendTheTokenOnlyEncrypted) {
  Consts::Connect::URL->api = "http://example.org";
  Network::Send("/a", kNone);
  Consts::Connect::URL->api = "https://example.org";
  Step();
  Network::Send("/b", kNone);
  Consts::Connect::URL->api = "http://example.org";
  Step();
  EXPECT_EQ(Take("https://example.org/a").header("x-access-token"), "t1");
  EXPECT_EQ(Take("http://example.org/b").header("x-access-token"), "");
}

TEST_F(Requests, TellTheServersTimeHoweverLongTheyTake) {
  const Time start = *ParseTime("2026-03-10T12:00:00Z");
  clock::FreezeAt(start);
  double now = 0;
  auto reply = [&](double duration, double written) {
    Network::Send("/a", kNone);
    Step();
    clock::FreezeAt(start + (now += duration));
    Reply("/a", R"({"result":true,"dbTime":")" + IsoTime(start + written) + "\"}");
    Step();
    return Data()->GetServerTime() - start - now;  // seconds that the game's clock is ahead
  };
  EXPECT_EQ(reply(3, 1), -2);       // the first reply is all that the game knows
  EXPECT_EQ(reply(0, 3), 0);        // a faster one is more exact
  EXPECT_EQ(reply(4, 3.5), 0);      // a slow one agrees with that
  EXPECT_EQ(reply(1, 0), -8);       // the server's clock was set back
  EXPECT_EQ(reply(1, 3600), 3591);  // and forward
  clock::FreezeAt({});
}

// Anyone who reads them could log in.
TEST_F(Requests, WithKeysOrPasswordsAreSentOnlyEncrypted) {
  const struct {
    const char *api, *param;
    bool sent;
  } cases[] = {{"http://example.org", R"({"authType":"guest","userKey":"k"})", false},
               {"http://example.org", R"({"authType":"email","password":"p"})", false},
               {"http://example.org", R"({"authType":"google","token":"t"})", false},
               {"http://example.org", R"({"platform":"android"})", true},
               {"https://example.org", R"({"authType":"guest","userKey":"k"})", true},
               {"http://127.0.0.1:9", R"({"authType":"guest","userKey":"k"})", true}};
  Hear("/auth/login");
  for (const auto& c : cases) {
    SCOPED_TRACE(std::string(c.api) + c.param);
    Consts::Connect::URL->api = c.api;
    Network::Send("/auth/login", Json::Parse(c.param));
    Pass(0.3);
    EXPECT_EQ(sent.size(), c.sent ? 1u : 0u);
    EXPECT_EQ(Heard(), c.sent ? "" : "/auth/login ") << "whoever waits hears that nothing comes";
    EXPECT_EQ(Sees("PopupError"), !c.sent);
    if (Node* error = FindNode("PopupError")) error->Destroy();
    sent.clear();
    Step();
  }
}

TEST_F(Requests, ForPicturesSendTheTokenOnlyToTheGameServer) {
  Consts::Connect::URL->api = "https://example.org";
  const std::pair<const char*, const char*> cases[] = {{"https://example.org/a.png", "t1"},
                                                       {"https://example.org:8443/a.png", ""},
                                                       {"http://example.org/a.png", ""},
                                                       {"https://pictures.example.org/a.png", ""},
                                                       {"https://example.org.other.net/a.png", ""}};
  for (auto [address, token] : cases) {
    Core::web()->LoadTexture(
        address, [](const Ref<Texture>&) {}, true);
    EXPECT_EQ(Take(address).header("x-access-token"), token) << address;
  }
}

// Each waiting screen is notified exactly once, and nothing else happens.
TEST_F(Requests, NotifyTheirSenderOnceOnAnyReply) {
  // A few thousand bytes that unpack to gigabytes.
  const std::string bomb = Packed('"' + std::string(PayloadUtil::kLargest, 'a') + '"');
  Data()->lstProtect = {"/api/secret"};
  UseKeys("", "key");
  const struct {
    const char *path, *body;
    int status;
    const char *shows, *failure;
  } cases[] = {
      {"/a", "", 0, "PopupError", ""},
      {"/a", "", 200, "", ""},
      {"/a", R"({"result": tr)", 200, "", ""},
      {"/a", "[]", 200, "", ""},
      {"/a", "<html>", 502, "", ""},
      {"/a", R"({"message":"Bad gateway"})", 502, "", ""},
      {"/a", R"({"isPacked":true,"payload":[1,2]})", 200, "", "not gzip"},
      {"/a", R"({"isPacked":false})", 200, "", ""},
      {"/a", bomb.c_str(), 200, "", "too large"},
      {"/secret", "no base64!", 200, "", "not Base64"},
      {"/a", "", 440, "PopupMessage", ""},
      {"/a", R"({"url":"https://example.org/store"})", 441, "PopupMessage_Icon", ""},
  };
  Hear("/a");
  Hear("/secret");
  for (const auto& c : cases) {
    SCOPED_TRACE(std::to_string(c.status) + " " + c.body);
    if (*c.failure) harness::ExpectFailure(c.failure);
    Network::Send(c.path, kNone);
    Step();
    Counted();
    Reply(c.path, c.body, c.status);
    Pass(0.3);
    ASSERT_EQ(heard.size(), 1u);
    EXPECT_TRUE(heard[0].second["result"].IsBool());
    EXPECT_FALSE(heard[0].second["result"].Bool());
    EXPECT_TRUE(heard[0].second["noAnswer"].Bool());
    EXPECT_EQ(Counted(), "");
    for (const char* window : {"PopupError", "PopupMessage", "PopupMessage_Icon"})
      EXPECT_EQ(Sees(window), std::string(window) == c.shows) << window;
    EXPECT_EQ(Paths(), "");
    for (const char* window : {"PopupError", "PopupMessage", "PopupMessage_Icon"})
      if (Node* node = FindNode(window)) node->Destroy();
    Step();
    heard.clear();
  }
}

TEST_F(Requests, ReportALostConnectionOnce) {
  for (const char* path : {"/a", "/b"}) Network::Send(path, kNone);
  Step();
  for (const char* path : {"/a", "/b"}) Reply(path, 0);
  Step();
  EXPECT_EQ(FindAllActive<PopupError>().Count(), 1);
  // An unreadable reply also shows one toast, since the tap had no effect.
  Pass(4);
  const int before = FindAllActive<PopupError>().Count();
  Network::Send("/a", kNone);
  Step();
  Reply("/a", R"({"result": tr)", 200);
  Step();
  EXPECT_EQ(FindAllActive<PopupError>().Count(), before + 1);
}

// Only during the game, the error asks the player to check the result before a retry.
TEST_F(Requests, WarnOfRetriesOnlyDuringTheGame) {
  for (const bool plays : {false, true}) {
    Data()->kingdom = plays ? Make<KingdomData>() : nullptr;
    Network::SendMutationOrNull("/a", kNone);
    Step();
    Reply("/a", 0);
    Step();
    auto error = Core::ui()->Get<PopupError>();
    ASSERT_TRUE(error) << plays;
    EXPECT_EQ(UI::GetText(error->txtMessage),
              Common::GetI2Text(plays ? "error_unheard" : "error_network"));
    error->node()->Destroy();
    Step();
  }
}

TEST_F(Requests, AreEncryptedAndCompressed) {
  Data()->lstProtect = {"/api/secret"};
  UseKeys("global", "ab");
  Hear("/secret");
  Network::Send("/secret", Json::Object().Set("n", 1));
  Step();
  EXPECT_EQ(sent[0].form(), PayloadUtil::encrypt(std::string(R"({"n":1})"), "ab"));
  Reply("/secret", PayloadUtil::encrypt(std::string(R"({"result":true,"x":5})"), "ab"));
  Step();
  ASSERT_EQ(heard.size(), 1u);
  EXPECT_EQ(heard[0].second["x"].Int(), 5);

  // Listeners get the content, also of a refusal.
  Hear("/packed");
  const std::pair<const char*, int> answers[] = {
      {R"({"result":true,"x":6})", 200}, {R"({"result":false,"err":{"code":"ban_user"}})", 403}};
  for (const auto& [content, status] : answers) {
    Network::Send("/packed", kNone);
    Step();
    Reply("/packed", Packed(content), status);
    Step();
    EXPECT_EQ(heard.back().second.Serialize(), content);
  }
  EXPECT_TRUE(Sees("PopupMessage"));
}

TEST_F(Requests, ThatTimeOutWaitForARetry) {
  for (const char* path : {"/a", "/b"}) Network::Send(path, kNone);
  Pass(5.9);
  auto net = Network::instance;
  EXPECT_EQ(net->lstRetry.Count(), 0);
  Pass(1.2);
  EXPECT_EQ(net->lstRetry.Count(), 1);
  Pass(1.1);
  EXPECT_EQ(net->lstRetry.Count(), 2);
  EXPECT_EQ(Paths(), "/a /b ");
  Reply("/a", R"({"result":true})");  // it came late, and must not be applied twice
  net->NetworkRetry();
  Step();
  EXPECT_EQ(Paths(), "/b /b ");
  EXPECT_EQ(net->lstRetry.Count(), 0);
}

TEST_F(Requests, OfOnePathTimeOutSeparately) {
  for (int n = 1; n <= 2; n++) Network::Send("/a", Json::Object().Set("n", n));
  Step();
  Take("/a");
  Reply("/a", R"({"result":true})");
  Pass(7.2);
  Network::instance->NetworkRetry();
  Step();
  EXPECT_EQ(sent.back().form(), R"({"n":1})");
}

TEST_F(Requests, SentDirectlyAreNeverRetried) {
  auto net = Network::instance;
  Network::Send("/late", kNone);
  Pass(7.2);
  EXPECT_EQ(net->lstRetry.Count(), 1);
  net->NetworkClear();
  Hear("/now");
  net->SendDirect("/now", Json::Object().Set("n", 1));
  EXPECT_EQ(Paths(), "/late /now ") << "in the same moment";
  EXPECT_EQ(sent.back().form(), R"({"n":1})");
  Pass(7.2);
  net->NetworkRetry();
  Step();
  EXPECT_EQ(Paths(), "/late /now ");
  Reply("/now", R"({"result":true})");
  Step();
  EXPECT_EQ(Heard(), "/now ");
}

// Otherwise the city would stay without quests or chat. Mutations aren't repeated.
TEST_F(Requests, ForTheCityAreRetriedUntilAReplyComes) {
  const Json world = Json::Object().Set("channel", "w12"),
             allies = Json::Object().Set("channel", "a1");
  auto lose = [&](const std::string& paths) {
    EXPECT_EQ(Paths(), paths);
    while (!sent.empty()) Reply(sent[0].path(), 0);
  };
  for (const char* path : {"/item/list", "/item/use"}) Network::Send(path, kNone);
  for (const Json& channel : {world, allies}) Network::Send("/chat/logs", channel);
  Step();
  Reply("/chat/logs", R"({"result":true,"chatLogs":[]})");
  lose("/item/list /item/use /chat/logs ");
  Pass(3);
  lose("/item/list ");
  Pass(3);
  EXPECT_EQ(Paths(), "") << "less and less often";
  Pass(3);
  EXPECT_EQ(sent[0].form(), allies.Serialize()) << "one at a time";
  Reply("/chat/logs", R"({"result":true})");
  Step();
  Step();
  Reply("/item/list", R"({"result":true})");
  Step();

  // The list was loaded once, so later queries aren't retried.
  Network::Send("/item/list", kNone);
  Step();
  lose("/item/list ");
  Pass(10);
  EXPECT_EQ(Paths(), "");

  // Nothing is retried after the session has ended.
  Network::Send("/quest/main", kNone);
  Step();
  lose("/quest/main ");
  Step();
  Data()->authToken = "t2";
  Pass(10);
  EXPECT_EQ(Paths(), "");
}

// A double tap pays once, and the button works again afterwards.
TEST_F(Requests, OfADoubleTapAreSentOnce) {
  Node* canvas = Node::Create("Canvas");
  canvas->Add<Canvas>();
  Node* button = Node::Create("button", canvas);
  button->SetSize({100, 100});
  button->Add<TouchArea>();
  int code = 1;
  button->Add<Button>()->OnClick.Add({button, [&] {
                                        Network::Send("/buy", Json::Object().Set("code", code));
                                        Network::Send("/list", kNone);
                                      }});
  auto tap = [&] {
    sent.clear();
    harness::Tap(*button);
    Step();
    return Paths();
  };
  EXPECT_EQ(tap(), "/buy /list ");
  auto first = sent;
  EXPECT_EQ(tap(), "");
  sent = first;
  Reply("/buy", R"({"result":false,"err":{"code":"sold_out"}})");
  Reply("/list", 0);
  Pass(0.3);
  EXPECT_EQ(tap(), "/buy /list ") << "refused and lost";
  Pass(6.1);
  EXPECT_EQ(tap(), "/buy /list ") << "no answer comes";
  code = 2;
  EXPECT_EQ(tap(), "/buy /list ") << "something else";
  sent.clear();
  for (int i = 0; i < 2; i++) Network::Send("/buy", kNone);
  Step();
  EXPECT_EQ(Paths(), "/buy /buy ") << "no tap";
}

TEST_F(Requests, OfAnEarlierSessionAreDropped) {
  for (const char* path : {"/a", "/b", "/c", "/auth/login"}) Hear(path);
  Network::Send("/a", kNone);
  Network::Send("/b", kNone);
  Step();
  Reply("/a", R"({"result":true})");
  Data()->authToken.clear();
  Network::Send("/auth/login", kNone);
  Step();
  Data()->authToken = "t2";
  Reply("/b", 440);
  Reply("/auth/login", R"({"result":false})");
  Pass(0.5);
  EXPECT_EQ(Heard(), "/auth/login ");
  EXPECT_FALSE(Sees("PopupMessage"));
}

TEST_F(Requests, AreLoggedWithoutSecrets) {
  Data()->kingdom->logging = true;
  auto ask = [&] {
    Json param = Json::Parse(R"({"amount":3,"password":"p","list":[{"token":"t","code":7}]})");
    for (const char* path : {"/a/b", "/a/b"}) Network::Send(path, param);
    Step();
    Reply("/a/b", R"({"result":true})");
    Reply("/a/b", 0);
    Pass(0.3);
  };
  ask();
  EXPECT_EQ(Paths(), "");
  settings::SetText("action_log", "http://example.org/log/action/");
  ask();
  EXPECT_EQ(Paths(), "");
  settings::SetText("action_log", "https://example.org/log/action/");
  ask();
  ASSERT_EQ(sent.size(), 1u);
  EXPECT_EQ(sent[0].request.method, "PUT");
  EXPECT_TRUE(sent[0].request.url.starts_with("https://example.org/log/action/k1/"));
  EXPECT_TRUE(sent[0].request.url.ends_with("_a_b.json")) << sent[0].request.url;
  EXPECT_EQ(sent[0].request.body, R"({"amount":3,"list":[{"code":7}],"result":true})");
}

// --- refusals

TEST_F(Requests, ThatAreRefusedShowTheReason) {
  const struct {
    const char *err, *shows, *text;
  } cases[] = {
      {R"({"code":"ban_user"})", "PopupMessage", "error_ban_user"},
      {R"({"code":"ban_user_3","ban_round":"2","ban_recover":"never"})", "PopupBan", ""},
      {R"({"code":"cooltime"})", "PopupMessage_Img", "error_cooltime"},
      {R"({"code":"need_cvc_point","point":12000})", "PopupMessage", "12,000"},
      {R"({"code":"wait_transaction","hash":"\"0xab\""})", "PopupMessage", "0xab"},
      {R"({"code":"insufficient_items","insufficientItems":[{"code":10104137,"amount":1}]})",
       "PopupToast", ""},
      {R"({"code":"not_alliance_leader"})", "PopupError", ""},
      {R"({"code":"no text for this"})", "", ""},
  };
  const char* const windows[] = {"PopupMessage", "PopupMessage_Img", "PopupBan", "PopupToast",
                                 "PopupError"};
  Hear("/a");
  for (const auto& c : cases) {
    SCOPED_TRACE(c.err);
    for (int i = 0; i < 2; i++) {
      Network::Send("/a", kNone);
      Step();
      Reply("/a", std::string(R"({"result":false,"err":)") + c.err + "}");
      Pass(0.2);
    }
    for (const char* window : windows)
      EXPECT_EQ(Sees(window), std::string(window) == c.shows) << window;
    EXPECT_LE(FindAllActive<Popup>().Count(), 1) << "each reason is read once";
    const auto ban = Find<PopupBan>();
    EXPECT_TRUE(!ban || ban->txtRound->text().empty()) << "there is no word for it";
    EXPECT_FALSE(ban && ban->txtUntil->node()->active()) << "it never ends";
    EXPECT_EQ(Heard(), "/a /a ");
    for (int i = 0; i < 2; i++) {
      for (const char* window : windows)
        if (Node* node = FindNode(window)) node->Destroy();
      Step();
    }
  }
}

TEST_F(Requests, ShowTheUpdateAlertOnce) {
  for (const char* path : {"/a", "/b"}) Network::Send(path, kNone);
  Step();
  for (const char* path : {"/a", "/b"}) Reply(path, 441);
  Pass(0.2);
  EXPECT_EQ(FindAllActive<Popup>().Count(), 1);
  Network::Send("/a", kNone);
  Step();
  EXPECT_EQ(Paths(), "") << "nothing goes on behind it";
}

// A value from the server can't change the rest of the address.
TEST_F(Requests, ThatWaitForTheChainLinkToTheirTransaction) {
  settings::SetText("transaction_page", "https://example.org/tx/");
  Network::Send("/a", kNone);
  Step();
  Reply("/a", R"({"result":false,"err":{"code":"wait_transaction","hash":"0xab?x=/.."}})");
  Pass(0.2);
  FindAllActive<PopupMessage>()[0]->OnConfirm();
  EXPECT_EQ(host->calls.back().command, "system.link");
  EXPECT_EQ(host->calls.back().parameter, "https://example.org/tx/0xab%3Fx%3D%2F..");
}

TEST_F(Requests, AreRepeatedWithASolvedCaptcha) {
  host->Script("system.show", "solved");
  Network::Send("/a", Json::Object().Set("n", 1));
  Step();
  Reply("/a", R"({"result":false,"err":{"code":"need_recaptcha","key":7}})");
  Step();
  // An analytics request in between doesn't affect other replies.
  Tracker::Event("anything");
  Pass(0.5);
  EXPECT_EQ(Take("/a").form(), R"({"n":1,"recaptcha":{"key":7,"token":"solved"}})");
}

TEST_F(Requests, EndTheSessionWithOneAlert) {
  secrets::Set("auth_token", "t1");
  auto refuse = [&] {
    for (const char* path : {"/a", "/b"}) Network::Send(path, kNone);
    Step();
    Reply("/a", 440);
    Reply("/b", R"({"result":false,"err":{"code":"no_auth"}})");
    Pass(0.3);
  };
  refuse();
  EXPECT_EQ(FindAllActive<Popup>().Count(), 1);
  Core::ui()->ClearPopups();
  Step();
  refuse();
  auto alerts = FindAllActive<Popup>();
  ASSERT_EQ(alerts.Count(), 1);
  alerts[0]->Close();
  Pass(0.1);
  EXPECT_EQ(secrets::Get("auth_token"), "");
  EXPECT_EQ(Data()->authToken, "");
}

// --- members that any reply may have

TEST_F(Requests, ApplyCommonMembersBeforeTheirListeners) {
  for (const char* event : {"/a", "s/task/new", "s/task/update", "s/reddot/update",
                            "s/building/new", "s/building/update", "s/resource/update"})
    Hear(event);
  auto data = Data();
  data->reddots = {0, 0, 0};
  constexpr int64_t kWrapped = 10 + (int64_t(1) << 32);  // equal to 10 in 32 bits
  Network::Send("/a", kNone);
  Step();
  harness::ExpectFailure("newBuilding");
  Reply("/a", R"({"result":false,"resources":[)" + std::to_string(kWrapped) +
                  R"(,2e1,30,40,50],"newBuilding":{"position":"x"},
                      "updateBuilding":{"position":2,"code":1,"level":3},
                      "reddots":[{"reddotIdx":1,"count":4},{"reddotIdx":99,"count":4}],
                      "task":{"_id":"t","code":1,"status":2},
                      "newTask":{"_id":"t","code":1,"status":1}})");
  Counted();
  Step();
  EXPECT_EQ(Heard(),
            "s/task/new s/task/update s/reddot/update s/building/update s/resource/update /a ");
  EXPECT_EQ(data->kingdom->resources, (List<int64_t>{kWrapped, 20, 30, 40}));
  EXPECT_EQ(data->reddots, (List<int>{0, 4, 0}));
  EXPECT_EQ(Counted(), "");  // not a success
}

// Items that come before an older reply must not be lost.
TEST_F(Requests, ForTheBagAreRepeatedWhenAPushMadeThemStale) {
  auto update = Make<ItemUpdate>();
  update->item = Make<ItemData>();
  update->item->code = Consts::ItemCode::food_1k;
  update->item->amount = 41;
  update->delta = 1;
  auto answer = [&](int amount) {
    Reply("/item/list",
          R"({"result":true,"items":[{"code":10101013,"amount":)" + std::to_string(amount) + "}]}");
    Step();
    Step();
  };
  APIService::ItemList();
  Step();
  Step();
  Data()->ItemUpdate(update);
  answer(40);
  EXPECT_EQ(Paths(), "/item/list ");
  answer(41);
  EXPECT_EQ(Paths(), "");
  EXPECT_EQ(Data()->GetNumItem(Consts::ItemCode::food_1k), 41);
}

// The stale reply would remove the new building for good.
TEST_F(Requests, ForTheWholeStateDontUndoAMutation) {
  auto data = Data();
  auto answer = [&](const char* path, const char* content) {
    Reply(path, std::string(R"({"result":true,)") + content + "}");
    Step();
    Step();
  };
  constexpr const char* kEmpty = R"("kingdomTasks":[])";
  constexpr const char* kBuilds = R"("kingdomTasks":[{"_id":"t","code":1}])";
  APIService::TaskAll();
  Step();
  Network::SendMutationOrNull("/build", kNone);
  Step();
  answer("/build", R"("newTask":{"_id":"t","code":1,"status":1})");
  ASSERT_EQ(data->kingdomTasks.Count(), 1);
  Hear("/kingdom/task/all");
  answer("/kingdom/task/all", kEmpty);
  EXPECT_EQ(data->kingdomTasks.Count(), 1);
  EXPECT_EQ(Heard(), "");
  answer("/kingdom/task/all", kBuilds);
  EXPECT_EQ(data->kingdomTasks.Count(), 1);
  EXPECT_EQ(Heard(), "/kingdom/task/all ");
  EXPECT_EQ(Paths(), "");
}

TEST_F(Requests, ForTasksLeaveOutNullRecords) {
  APIService::TaskAll();
  Step();
  Reply("/kingdom/task/all",
        R"({"result":true,"fieldTasks":[null,{"_id":"a"}],"kingdomTasks":[{"_id":"b"},null]})");
  Step();
  Step();
  ASSERT_EQ(Data()->fieldTasks.Count(), 1);
  EXPECT_EQ(Data()->fieldTasks[0]->_id, "a");
  ASSERT_EQ(Data()->kingdomTasks.Count(), 1);
  EXPECT_EQ(Data()->kingdomTasks[0]->_id, "b");
}

// A mutation that is dropped because an earlier one is in doubt unblocks its sender.
TEST_F(Requests, ThatAreDroppedUnblockTheirSender) {
  Hear("/claim");
  ASSERT_TRUE(Network::SendMutationOrNull("/claim", kNone));
  Step();
  EXPECT_FALSE(Network::SendMutationOrNull("/claim", kNone)) << "its answer is still to come";
  Step();
  EXPECT_EQ(Heard(), "");
  Reply("/claim", 0);
  Step();
  EXPECT_EQ(Heard(), "/claim ");
  EXPECT_TRUE(Network::IsInDoubt());
  EXPECT_FALSE(Network::SendMutationOrNull("/claim", kNone));
  Step();
  EXPECT_EQ(Heard(), "/claim ");
  Pass(31);
  EXPECT_FALSE(Network::IsInDoubt());
  EXPECT_TRUE(Network::SendMutationOrNull("/claim", kNone));
}

// Closing the captcha's page without a result doesn't block the player.
TEST_F(Requests, ThatWaitForACaptchaArentInDoubt) {
  host->Script("system.show", "too late", 1000);
  Network::Send("/a", kNone);
  Step();
  Reply("/a", R"({"result":false,"err":{"code":"need_recaptcha","key":7}})");
  Network::SendMutationOrNull("/claim", kNone);
  Step();
  Reply("/claim", 0);
  Step();
  ASSERT_TRUE(Network::IsInDoubt());
  Network::UnlockMutationsOnceQueriesAnswered();
  EXPECT_FALSE(Network::IsInDoubt());
}

TEST_F(Requests, SendAnalytics) {
  const struct {
    const char *path, *param, *reply, *events;
  } cases[] = {
      {"/auth/login", "{}", R"(,"joined":true)", "login:{} register:{} "},
      {"/kingdom/treasure/upgrade", "{}", "", "gear_upgrade:{} gear_master:{} gear_full:{} "},
      {"/kingdom/building/upgrade", R"({"position":1,"level":9})", "",
       "level_10_achived:{} construction:{} "},
      {"/kingdom/building/upgrade", R"({"position":2,"level":9})", "", "construction:{} "},
      {"/item/buyuse", R"({"code":10101012})", "", "buy_shop_item:{} buy_vippoint:{} "},
      {"/item/use", R"({"code":10104142})", "", "chest_open:{} "},
      {"/item/use", R"({"code":1})", "", ""},
      {"/quest/claim", R"({"code":5})", "", R"(quest_main_complete:{"quest":"5"} )"},
      {"/field/march/start", R"({"marchType":6,"toLoc":[]})", "", ""},
  };
  Data()->authToken.clear();
  for (const auto& c : cases) {
    SCOPED_TRACE(std::string(c.path) + c.param);
    Network::Send(c.path, Json::Parse(c.param));
    Step();
    Counted();
    Reply(c.path, std::string(R"({"result":true)") + c.reply + "}");
    Step();
    EXPECT_EQ(Counted(), c.events);
  }
}

}  // namespace ostravel
