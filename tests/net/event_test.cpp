// Event listeners, and encrypted payloads.
#include "engine/draw/canvas.h"
#include "net/event_manager.h"
#include "net/network.h"
#include "services/payload_util.h"
#include "ui/ui_manager.h"
#include "wire.h"

namespace ostravel {
namespace {

struct Guest : Component {
  std::string told;
  std::function<void()> now;
  void A(const std::string& cmd, const JSONObject& json, const Ref<cRequest>&) {
    told += cmd + json.Serialize() + " ";
    if (now) now();
  }
  void B(const std::string&, const JSONObject&, const Ref<cRequest>&) { told += "b "; }
};

struct Screen1 : UI {
  std::string told;
  void Whole(const std::string& path, const JSONObject& json) {
    told += path + json.Serialize() + " ";
  }
  void Reply(const JSONObject& json, const Ref<cRequest>& asked) {
    told += "reply" + json.Serialize() + (asked ? asked->cmd + asked->param.Serialize() : "") + " ";
  }
  void Nothing() { told += "news "; }
  void Fail() {
    told += "fails ";
    throw std::runtime_error("a screen failed");
  }
};

}  // namespace
FIELDS(Guest, Root)
FIELDS(Screen1, Root)

using Events = Wire;

TEST_F(Events, ReachExistingListeners) {
  Ptr<Guest> first = Node::Create("1")->Add<Guest>(), second = Node::Create("2")->Add<Guest>();
  auto listen = [](const Ptr<Guest>& screen) {
    EventManager::StartListening(screen.get(), "/a", Listener(screen.get(), &Guest::A));
    EventManager::StartListening(screen.get(), "/b", Listener(screen.get(), &Guest::B));
  };
  listen(first);
  listen(second);
  first->now = [&] {
    EventManager::StopListening(first.get(), "/a");
    EventManager::StopListening(second.get());
    throw std::runtime_error("a screen failed");
  };
  harness::ExpectFailure("a screen failed");
  for (int i = 0; i < 2; i++) EventManager::TriggerEvent("/a", "/a", Json::Object());
  EventManager::TriggerEvent("/b", "/b");
  EXPECT_EQ(first->told, "/a{} b ");
  EXPECT_EQ(second->told, "/a{} ");

  // A destroyed object's listeners are removed, also two for the same event.
  listen(second);
  EventManager::StartListening(second.get(), "/a", Listener(second.get(), &Guest::B));
  EventManager::StopListening(second.get());
  second->told.clear();
  EventManager::TriggerEvent("/a", "/a");
  EXPECT_EQ(second->told, "");

  // Added twice, and removed by one call.
  Listener twice(second.get(), &Guest::B);
  for (int i = 0; i < 2; i++) EventManager::StartListening("/c", twice);
  second->told.clear();
  EventManager::TriggerEvent("/c", "/c");
  EXPECT_EQ(second->told, "b b ");
  EventManager::StopListening("/c", Listener(second.get(), &Guest::B));
  EventManager::TriggerEvent("/c", "/c");
  EXPECT_EQ(second->told, "b b ");
}

TEST_F(Events, PassTheArgumentsThatAMethodTakes) {
  Ptr<Screen1> screen = Node::Create("1")->Add<Screen1>();
  screen->Listen("/a", &Screen1::Whole);
  screen->Listen("/a", &Screen1::Reply);
  screen->Listen("/a", &Screen1::Nothing);
  screen->ListenSuccess("/a", &Screen1::Nothing);
  auto ask = [&](const char* reply) {
    screen->told.clear();
    Network::Send("/a", Json::Object().Set("n", 1));
    Step();
    Reply("/a", reply);
    Step();
    return screen->told;
  };
  EXPECT_EQ(ask(R"({"result":true})"),
            R"(/a{"result":true} reply{"result":true}/a{"n":1} news news )");
  EXPECT_EQ(ask(R"({"result":false})"),
            R"(/a{"result":false} reply{"result":false}/a{"n":1} news )");
  // An event that the game raises itself belongs to no request.
  screen->told.clear();
  EventManager::TriggerEvent("/a", "/a");
  EXPECT_EQ(screen->told, "/a reply news ");
  screen->Hide();
  Step();
  EventManager::TriggerEvent("/a", "/a");
}

// A loading state ends even if handling the reply fails. Otherwise nothing could be tapped any
// more.
TEST_F(Events, UnblockTheScreenWhenAHandlerFails) {
  Node* area = Node::Create("area", FindNode("View"));
  Ptr<Screen1> screen = Node::Create("1")->Add<Screen1>();
  auto wait = [&] {
    screen->ShowLoading();
    screen->ShowLoading(area);
    Step();
    EXPECT_TRUE(screen->IsLoading());
    EXPECT_TRUE(Sees("OverLoading"));
  };
  auto expect_free = [&] {
    Pass(0.5);
    EXPECT_FALSE(screen->IsLoading());
    EXPECT_FALSE(Sees("OverLoading"));
    EXPECT_EQ(area->Get<Group>()->alpha(), 1);
  };
  harness::ExpectFailure("a screen failed");
  screen->Listen("/a", &Screen1::Fail);
  wait();
  EventManager::TriggerEvent("/a", "/a");
  expect_free();

  // The loading state also ends for a tap that fails before it has sent anything.
  harness::ExpectFailure("a screen failed");
  screen->AddClick(area, [&] {
    wait();
    screen->Fail();
  });
  area->Get<Button>()->OnClick();
  expect_free();
}

TEST(Payload, IsReadWithItsKey) {
  const std::string text = R"({"name":"Zoë"})";
  // "a" is 0x61. Of wide characters, only the low byte is used.
  EXPECT_EQ(PayloadUtil::encrypt(std::string("aa"), "a\u0161"), "AAA=");
  for (const char* key : {"", "0"}) {
    EXPECT_EQ(PayloadUtil::encrypt(std::string("aa"), key, true), "YWE=");
    EXPECT_EQ(PayloadUtil::decrypt("YWE=", key), "aa");
  }
  EXPECT_EQ(PayloadUtil::decrypt(PayloadUtil::encrypt(text, "longer than the text it hides"),
                                 "longer than the text it hides"),
            text);
  EXPECT_EQ(PayloadUtil::decrypt("", "key"), "");
  EXPECT_THROW(PayloadUtil::decrypt("%", "key"), std::exception);
  EXPECT_THROW(PayloadUtil::Decompress("plain"), std::exception);
  EXPECT_EQ(PayloadUtil::Decompress(PayloadUtil::Compress(text)), text);
  const std::string most(PayloadUtil::kLargest, 'a');
  EXPECT_EQ(PayloadUtil::Decompress(PayloadUtil::Compress(most)), most);
  EXPECT_THROW(PayloadUtil::Decompress(PayloadUtil::Compress(most + 'a')), std::exception);

  CryptoXORInfo keys;
  EXPECT_EQ(keys.GetXorKeyString(false), "");
  keys.SetGlobalXorSeed("g");
  EXPECT_EQ(keys.GetXorKeyString(false), "g");
  keys.SetUserXorSeed("0");
  EXPECT_EQ(keys.GetXorKeyString(false), "g");
  keys.SetUserXorSeed("u");
  EXPECT_EQ(keys.GetXorKeyString(false), "u");
  EXPECT_EQ(keys.GetXorKeyString(true), "g");
}

}  // namespace ostravel
