// Queries and mutations of a screen: which reply it receives, what waits for it, and leaving it.
#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/draw/canvas.h"
#include "engine/ui/widgets.h"
#include "net/network.h"
#include "net/socket_io_kingdom.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/ui_manager.h"
#include "wire.h"

namespace ostravel {
namespace {

struct Asking : UI {
  std::string told;
  bool started = false;
  void Start() override { started = true; }
  void OnReply(const std::string& path, const JSONObject& json) {
    EXPECT_TRUE(started);
    told += path + json["n"].Serialize() + " ";
  }
  void OnRefused(const std::string& path, const JSONObject&) { told += "no" + path + " "; }
  void Render() override { told += "drawn "; }
  void OnNews() {
    Query(
        nullptr, [] { return APIService::SendQuery("/list"); }, &Asking::OnReply);
  }
  void Fail() { throw std::runtime_error("a screen failed"); }
  using UI::OnResync;
};

}  // namespace
FIELDS(Asking, Root)

struct Questions : Wire {
  Questions() { Open(); }
  void Open() {
    window = Node::Create("window", FindNode("View"));
    screen = window->Add<Asking>();
    area = Node::Create("list", window.get());
  }
  void Ask(int n, const Ptr<Node>& where) {
    screen->Query(
        where,
        [n] {
          return APIService::SendQuery("/list", {{"n", n}});
        },
        &Asking::OnReply, &Asking::OnRefused);
    Step();
  }
  void Buy() {
    screen->Mutate([] { return APIService::SendMutation("/buy"); }, &Asking::OnReply,
                   &Asking::OnRefused);
    Step();
  }
  std::string Told() { return std::exchange(screen->told, ""); }
  float Seen() const { return area->GetOrAdd<Group>()->alpha(); }
  Ptr<Node> window, area;
  Ptr<Asking> screen;
};

TEST_F(Questions, DeliverOnlyTheLatestReply) {
  Network::Send("/list", Json::Object().Set("n", 0));  // sent by another screen
  Ask(1, area);
  Ask(2, area);
  for (int n : {0, 1, 2}) {
    EXPECT_EQ(Told(), "");
    EXPECT_EQ(Seen(), 0);
    Reply("/list", R"({"result":true,"n":)" + std::to_string(n) + "}");
    Step();
  }
  EXPECT_EQ(Told(), "/list2 ");
  Pass(0.3);
  EXPECT_EQ(Seen(), 1);
  EXPECT_FALSE(screen->IsLoading());
}

TEST_F(Questions, HaveAHandlerForSuccessAndOneForRefusals) {
  const struct {
    const char* reply;
    bool success;
  } cases[] = {{R"({"result":true,"n":1})", true},
               {R"({"result":false,"err":{"code":"no_room"}})", false},
               {R"({"n":1})", false}};
  for (auto& c : cases) {
    SCOPED_TRACE(c.reply);
    Ask(1, area);
    Reply("/list", c.reply);
    Pass(0.3);
    EXPECT_EQ(Told(), c.success ? "/list1 " : "no/list ");
    Buy();
    Reply("/buy", c.reply);
    Pass(0.3);
    EXPECT_EQ(Told(), c.success ? "/buy1 " : "no/buy ");

    // Without a second handler, the screen only ends its wait.
    screen->Mutate([] { return APIService::SendMutation("/buy"); }, &Asking::OnReply);
    Step();
    EXPECT_TRUE(screen->IsLoading());
    Reply("/buy", c.reply);
    Pass(0.3);
    EXPECT_EQ(Told(), c.success ? "/buy1 " : "");
    EXPECT_FALSE(screen->IsLoading());
  }
  Ask(1, area);
  Buy();
  window->Destroy();
  Step();
  for (const char* path : {"/list", "/buy"}) Reply(path, cases[1].reply);
  Step();  // neither handler is called any more
}

TEST_F(Questions, AreRetriedUntilAReplyComes) {
  Ask(1, area);
  Reply("/list", 0);
  Pass(1);
  EXPECT_EQ(Told(), "");
  EXPECT_EQ(Seen(), 0);
  Pass(2);
  Reply("/list", R"({"result":true,"n":1})");
  Pass(0.4);
  EXPECT_EQ(Told(), "/list1 ");
  EXPECT_EQ(Seen(), 1);

  // A query for another tab is cancelled, with its hourglass.
  Ask(2, area);
  screen->CancelQueries(area);
  Pass(0.3);
  EXPECT_EQ(Seen(), 1);
  Reply("/list", R"({"result":true,"n":2})");
  Step();
  EXPECT_EQ(Told(), "");
}

// A push needs the same reply as a window that closes before the reply gets lost.
TEST_F(Questions, ThatAPushNeedsAreRetriedWithoutTheirWindow) {
  Ask(1, area);
  Network::RetryUntilAnswered(
      Network::Coalesce(APIService::Query(Network::Send("/list", Json::Object().Set("n", 1)))));
  window->Destroy();
  Step();
  EXPECT_EQ(Paths(), "/list ");
  Reply("/list", 0);
  Pass(3);
  EXPECT_EQ(Paths(), "/list ");
}

TEST_F(Questions, RemoveTheirHourglassWhenCancelled) {
  Ask(1, area);
  EXPECT_TRUE(Sees("Loading"));
  area->SetActive(false);
  Step();
  EXPECT_FALSE(Sees("Loading")) << "it would stand over the next tab";
  area->SetActive(true);
  Step();
  EXPECT_TRUE(Sees("Loading"));
}

TEST_F(Questions, AreCoalesced) {
  Ask(1, area);
  auto* other = window->Add<Asking>();
  auto ask = [&] {
    other->Query(
        nullptr,
        [] {
          return APIService::SendQuery("/list", {{"n", 1}});
        },
        &Asking::OnReply);
    Step();
  };
  ask();
  Ask(1, area);  // refetches before the reply has come
  EXPECT_EQ(Paths(), "/list ");
  Reply("/list", R"({"result":true,"n":1})");
  Step();
  EXPECT_EQ(Told(), "/list1 ");
  EXPECT_EQ(std::exchange(other->told, ""), "/list1 ");

  // A reply that may be older than a mutation is dropped, and the query is sent again.
  Ask(1, area);
  Buy();
  ask();
  EXPECT_EQ(Paths(), "/list /buy ");
  Reply("/list", R"({"result":true,"n":1})");
  Step();
  EXPECT_EQ(Told(), "");
  Step();
  Reply("/list", R"({"result":true,"n":2})");
  Step();
  EXPECT_EQ(Told(), "/list2 ");
  EXPECT_EQ(other->told, "/list2 ");
}

// When a tab opens, the reply to an equal query may come in the same frame.
TEST_F(Questions, AreAnsweredAfterStart) {
  Ask(1, area);
  Asking* other = nullptr;
  loop::Post([&] {
    other = window->Add<Asking>();
    other->Query(
        nullptr,
        [] {
          return APIService::SendQuery("/list", {{"n", 1}});
        },
        &Asking::OnReply);
  });
  Reply("/list", R"({"result":true,"n":1})");
  Step();
  EXPECT_EQ(other->told, "");
  Step();
  EXPECT_EQ(other->told, "/list1 ");
  EXPECT_EQ(Told(), "/list1 ");
}

// Of two changes within one round trip, the window shows the second one, too.
TEST_F(Questions, AreRepeatedWhenAPushMadeThemStale) {
  SocketIOKingdom::instance()->Connect();
  sockets[0]->Open();
  screen->Listen("s/building/new", &Asking::OnNews);
  auto change = [&] {
    sockets[0]->Push("/building/new", Json::Parse(R"({"position":5,"code":1})"));
    Step();
    Step();
  };
  for (int i = 0; i < 3; i++) change();
  ASSERT_EQ(Paths(), "/list ");
  for (const char* told : {"/list1 ", "/list2 "}) {
    Reply("/list", R"({"result":true,"n":)" + std::string(1, told[5]) + "}");
    Step();
    Step();
    EXPECT_EQ(Told(), told);
  }
  EXPECT_EQ(Paths(), "");
}

TEST_F(Questions, ThatAScreenWatchesAreForWhatIsChosenNow) {
  int chosen = 1;
  auto answer = [&](int n) {
    Reply("/list", R"({"result":true,"n":)" + std::to_string(n) + "}");
    Pass(0.3);
    return Told();
  };
  screen->WatchQuery(
      area,
      [&] {
        return APIService::SendQuery("/list", {{"n", chosen}});
      },
      &Asking::OnReply, {"s/news"}, &Asking::OnRefused);
  const Ptr<Node> tab = Node::Create("tab", window.get());
  screen->WatchQuery(
      tab, [&] { return chosen == 4 ? APIService::SendQuery("/tab") : APIService::Query(); },
      &Asking::OnReply);
  Step();
  EXPECT_EQ(Seen(), 0);
  EXPECT_EQ(answer(1), "/list1 ");

  EventManager::TriggerEvent("s/news", "/news");
  Step();
  EXPECT_FALSE(Sees("Loading")) << "what is shown stays in view";
  chosen = 2;
  screen->FetchArea(area);
  Step();
  EXPECT_EQ(answer(1), "") << "another one is chosen by now";
  EXPECT_EQ(Seen(), 0);
  EXPECT_EQ(answer(2), "/list2 ");
  EXPECT_EQ(Seen(), 1);

  chosen = 3;
  screen->OnResync();
  Step();
  EXPECT_EQ(Paths(), "/list ");
  EXPECT_TRUE(Sees("Loading")) << "a tap could be meant for what was there before";
  EXPECT_EQ(answer(3), "drawn /list3 ");
  screen->Refetch();
  Step();
  Reply("/list", R"({"result":false})");
  Step();
  EXPECT_EQ(Told(), "no/list ");

  // Another tab has a query of its own.
  chosen = 4;
  screen->FetchArea(tab);
  Step();
  EXPECT_EQ(Paths(), "/tab ");
  chosen = 1;
  screen->Refetch();
  Step();
  Reply("/tab", R"({"result":true})");
  EXPECT_EQ(answer(1), "/list1 ") << "the tab is closed";
}

TEST_F(Questions, ThatMutateAreSentOnceAndResyncAfterALostReply) {
  Data()->kingdom = Make<KingdomData>();
  Ask(1, area);
  Reply("/list", R"({"result":true,"n":1})");
  Pass(0.3);
  Buy();
  screen->HideLoading();  // as if the window was closed and opened again
  Buy();
  EXPECT_EQ(Paths(), "/buy ");
  Told();
  Reply("/buy", 0);
  Step();
  auto* reopened = window->Add<Asking>();
  reopened->Mutate([] { return APIService::SendMutation("/buy"); }, &Asking::OnReply);
  Step();
  EXPECT_TRUE(screen->IsLoading()) << "the next tap would pay again";
  EXPECT_EQ(Paths(), "/kingdom/enter /kingdom/task/all /item/list ");
  for (const char* path : {"/kingdom/enter", "/kingdom/task/all", "/item/list"}) {
    EXPECT_EQ(Told(), "");
    Reply(path, R"({"result":false})");
    Step();
  }
  EXPECT_EQ(Told(), "drawn ");
  Step();
  Reply("/list", 0);
  Step();
  reopened->Mutate([] { return APIService::SendMutation("/buy"); }, &Asking::OnReply);
  Pass(3);
  EXPECT_EQ(Paths(), "/list ") << "what the window shows isn't true yet";
  Reply("/list", R"({"result":true,"n":2})");
  Pass(0.3);
  EXPECT_EQ(Told(), "/list2 ");
  EXPECT_FALSE(screen->IsLoading());
  Buy();
  EXPECT_EQ(Paths(), "/buy ");
}

// Buying requires a captcha. The window waits until it is solved.
TEST_F(Questions, ReceiveTheirReplyAfterACaptcha) {
  const char* const doubt = R"({"result":false,"err":{"code":"need_recaptcha","key":7}})";
  for (const char* way : {"solved", "FAIL"}) {
    SCOPED_TRACE(way);
    host->Script("system.show", way, 1);
    Buy();
    Ask(1, area);
    for (const char* path : {"/list", "/buy"}) Reply(path, doubt);
    Pass(0.5);
    EXPECT_EQ(Told(), "");
    EXPECT_TRUE(screen->IsLoading());
    Pass(1);
    if (way == std::string("FAIL")) break;
    ASSERT_EQ(Paths(), "/list /buy ") << "one captcha for all";
    EXPECT_EQ(sent[1].form(), R"({"recaptcha":{"key":7,"token":"solved"}})");
    EXPECT_FALSE(Network::SendMutationOrNull("/buy", Json::Object())) << "it is still an order";
    Reply("/list", R"({"result":true,"n":1})");
    Reply("/buy", R"({"result":true,"n":2})");
    Pass(0.5);
    EXPECT_EQ(Told(), "/list1 /buy2 ");
    EXPECT_FALSE(screen->IsLoading());
  }
  EXPECT_EQ(Paths(), "");
  EXPECT_EQ(Told(), "no/list no/buy ");
  EXPECT_FALSE(screen->IsLoading());

  // The captcha's page may be closed without a result.
  host->Script("system.show", "too late", 1000);
  host->Script("system.show", "solved");
  for (int i = 0; i < 2; i++) {
    Buy();
    Reply("/buy", doubt);
    Pass(6);
    screen->HideLoading();
  }
  EXPECT_EQ(Paths(), "/buy ") << "only the second one";
}

// The open page belongs to the previous player.
TEST_F(Questions, OfTheNextPlayerGetTheirOwnCaptcha) {
  host->Script("system.show", "never said", 1000);
  host->Script("system.show", "solved");
  for (const char* login : {"t1", "t2"}) {
    Data()->authToken = login;
    Open();
    Buy();
    Reply("/buy", R"({"result":false,"err":{"code":"need_recaptcha","key":7}})");
    Pass(1);
  }
  EXPECT_EQ(Paths(), "/buy ");
}

// For ten minutes, a lost mutation, its window and the channel all want to resync. Then the
// connection returns, and all of them get the state.
TEST_F(Questions, DontFloodADeadConnection) {
  auto data = Data();
  std::map<std::string, int> asked;
  auto lose = [&](double seconds) {
    for (; seconds > 0; seconds--, Pass(1))
      while (!sent.empty()) {
        asked[sent[0].path()]++;
        Reply(sent[0].path(), 502);
      }
  };
  Scenes::Register("City", [] {});
  Scenes::Load("City");
  Pass(0.3);
  Open();
  SocketIOKingdom::instance()->Connect();
  sockets[0]->Open();
  Ask(1, area);
  Buy();
  lose(60);
  sockets[0]->Drop();
  sockets[0]->Open();
  lose(540);
  int all = 0;
  for (const auto& [path, times] : asked) all += times;
  EXPECT_LE(all, 35);
  EXPECT_EQ(asked["/buy"], 1);
  EXPECT_TRUE(screen->IsLoading());

  asked.clear();
  for (int i = 0; i < 400; i++, Step())
    while (!sent.empty()) {
      const std::string path = sent[0].path();
      asked[path]++;
      Reply(path, R"({"result":true,"n":1,"kingdom":{"_id":"k2"}})");
    }
  EXPECT_EQ(data->kingdom->_id, "k2");
  EXPECT_FALSE(screen->IsLoading());
  for (const auto& [path, times] : asked) EXPECT_LE(times, 2) << path;
}

TEST_F(Questions, ArentRetriedAfterTheSession) {
  for (int status : {440, 441}) {
    Ask(1, area);
    Buy();
    Reply("/list", status);
    Reply("/buy", status);
    Pass(5);
    EXPECT_EQ(Paths(), "");
    EXPECT_EQ(Told(), "");
    EXPECT_FALSE(screen->IsLoading());
    for (auto& alert : FindAllActive<Popup>()) alert->Hide();
    Step();
  }
}

TEST_F(Questions, BlockOnlyTheirAreaAndNotForLong) {
  std::string taps;
  auto button = [&](const char* name, const Ptr<Node>& parent) {
    Node* node = Node::Create(name, parent.get());
    screen->AddClick(node, [&taps, name] { taps += std::string(name) + " "; });
    return node->Get<Button>();
  };
  auto *inside = button("btnInside", area), *other = button("btnOther", window),
       *back = button("btnBack", window);
  auto tap = [&] {
    for (auto* one : {inside, other, back}) one->OnClick();
    return std::exchange(taps, "");
  };
  Ask(1, area);
  EXPECT_EQ(tap(), "btnOther btnBack ");
  Pass(4);
  EXPECT_TRUE(Sees("Loading"));
  EXPECT_EQ(tap(), "btnOther btnBack ");
  Reply("/list", R"({"result":false})");
  Pass(0.3);
  EXPECT_FALSE(Sees("Loading"));

  Buy();
  EXPECT_TRUE(Sees("OverLoading"));
  EXPECT_EQ(tap(), "");
  Pass(3);
  EXPECT_FALSE(Sees("OverLoading"));
  EXPECT_TRUE(Sees("Loading")) << "nothing else tells why its buttons are deaf";
  EXPECT_EQ(tap(), "btnBack ");
  Reply("/buy", R"({"result":false})");
  Pass(0.3);
  EXPECT_FALSE(Sees("Loading"));
  EXPECT_EQ(tap(), "btnInside btnOther btnBack ");
}

// Otherwise the list would stay empty for no visible reason.
TEST_F(Questions, ReportAnUnreadableReply) {
  harness::ExpectFailure("a screen failed");
  screen->Query(
      area, [] { return APIService::SendQuery("/list"); }, &Asking::Fail);
  Step();
  EXPECT_FALSE(Sees("PopupError"));
  Reply("/list", R"({"result":true})");
  Step();
  EXPECT_TRUE(Sees("PopupError"));
}

TEST_F(Questions, UnblockTheScreenWhenTheirHandlerFails) {
  harness::ExpectFailure("a screen failed");
  screen->Mutate([] { return APIService::SendMutation("/buy"); }, &Asking::Fail);
  Step();
  Reply("/buy", R"({"result":true})");
  Step();
  for (const char* truth : {"/kingdom/enter", "/kingdom/task/all", "/item/list"}) {
    Reply(truth, R"({"result":true})");
    Step();
  }
  EXPECT_FALSE(screen->IsLoading());
  EXPECT_FALSE(Sees("OverLoading"));
}

}  // namespace ostravel
