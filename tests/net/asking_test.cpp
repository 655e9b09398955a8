// One question of a screen: which answer it hears, what waits meanwhile, and who may leave.
#include "engine/draw/canvas.h"
#include "engine/ui/widgets.h"
#include "net/network.h"
#include "ui/ui_manager.h"
#include "wire.h"

namespace ostravel {
namespace {

struct Asking : UI {
  std::string told;
  void OnReply(const std::string& path, const JSONObject& json) {
    told += path + (json["noAnswer"].Bool() ? " lost" : json["n"].Text()) + " ";
  }
  void Fail() { throw std::runtime_error("a screen failed"); }
};

}  // namespace
FIELDS(Asking, Root)

struct Questions : Wire {
  Questions() {
    window = Node::Create("window", FindNode("View"));
    screen = window->Add<Asking>();
    area = Node::Create("list", window.get());
  }
  void Ask(int n, const Ptr<Node>& where) {
    screen->Ask(
        where, [n] { Network::Send("/list", Json::Object().Set("n", n)); }, &Asking::OnReply);
    Step();
  }
  void Buy() {
    screen->Act([] { Network::Send("/buy", Json::Object()); }, &Asking::OnReply);
    Step();
  }
  std::string Told() { return std::exchange(screen->told, ""); }
  float Seen() const { return area->GetOrAdd<Group>()->alpha(); }
  Ptr<Node> window, area;
  Ptr<Asking> screen;
};

TEST_F(Questions, HearTheAnswerToTheNewestOneOnly) {
  Network::Send("/list", Json::Object().Set("n", 0));  // another screen's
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

TEST_F(Questions, ThatOnlyReadAreAskedAgainUntilThereIsSomethingToSee) {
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

  // What waited for another tab is forgotten, with its hourglass.
  Ask(2, area);
  screen->StopAsking(area);
  Pass(0.3);
  EXPECT_EQ(Seen(), 1);
  Reply("/list", R"({"result":true,"n":2})");
  Step();
  EXPECT_EQ(Told(), "");
}

TEST_F(Questions, ThatCostSomethingGoOutOnceAndTellOfALostAnswer) {
  Buy();
  screen->HideLoading();  // as if the window had been closed and opened again
  Buy();
  EXPECT_EQ(Paths(), "/buy ");
  Reply("/buy", 0);
  Step();
  EXPECT_EQ(Told(), "/buy lost ");
  Pass(5);
  EXPECT_EQ(Paths(), "");
  Buy();
  EXPECT_EQ(Paths(), "/buy ");
}

TEST_F(Questions, HoldNobodyForLong) {
  std::string taps;
  auto button = [&](const char* name) {
    Node* node = Node::Create(name, window.get());
    screen->AddClick(node, [&taps, name] { taps += std::string(name) + " "; });
    return node->Get<Button>();
  };
  auto *other = button("btnOther"), *back = button("btnBack");
  auto tap = [&] {
    other->OnClick();
    back->OnClick();
    return std::exchange(taps, "");
  };
  for (bool whole : {true, false}) {
    if (whole)
      Buy();
    else
      Ask(1, area);
    EXPECT_EQ(tap(), "");
    EXPECT_TRUE(Sees(whole ? "OverLoading" : "OverBlocker"));
    Pass(3);
    EXPECT_FALSE(Sees("OverLoading") || Sees("OverBlocker"));
    EXPECT_EQ(tap(), "btnBack ");
    Reply(whole ? "/buy" : "/list", R"({"result":false})");
    Pass(0.3);
    EXPECT_EQ(tap(), "btnOther btnBack ");
  }
}

TEST_F(Questions, WhoseAnswerCannotBeShownLeaveNothingLocked) {
  harness::ExpectFailure("a screen failed");
  screen->Act([] { Network::Send("/buy", Json::Object()); }, &Asking::Fail);
  Step();
  Reply("/buy", R"({"result":true})");
  Step();
  EXPECT_FALSE(screen->IsLoading());
  EXPECT_FALSE(Sees("OverLoading"));
}

}  // namespace ostravel
