// Which mutations a tap may send: only those for what the player saw when the finger came down.
#include "engine/draw/canvas.h"
#include "engine/ui/double_tap.h"
#include "engine/ui/widgets.h"
#include "harness/screen.h"
#include "net/network.h"
#include "ui/ui.h"
#include "wire.h"

namespace ostravel {
namespace {

struct Offer : UI {
  Ptr<Text> label;
  std::string words;
  int left = 0;  // mutations that were dropped, as reported to their sender
  void Render() override { SetText(label, words); }
  void OnBuy(const JSONObject& json) { left += json["noAnswer"].Bool(); }
};

}  // namespace
FIELDS(Offer, Root)

struct Taps : Wire {
  Taps() {
    Node* canvas = Node::Create("Canvas");
    canvas->Add<Canvas>();
    window = Node::Create("window", canvas);
    pointer::MarkOpened(window.get());
    button = Node::Create("button", window.get());
    button->SetSize({100, 100});
    button->Add<TouchArea>();
    button->Add<Button>()->OnClick.Add({button.get(), [this] {
                                          auto order = Json::Object().Set("amount", amount);
                                          Network::SendMutationOrNull(path, order, repeatRule);
                                        }});
    offer = window->Add<Offer>();
    offer->label = Node::Create("label", button.get())->Add<Text>();
    offer->Listen("/news", &Offer::Render);
    offer->Listen("/buy", &Offer::OnBuy);
    Pass(1.1);  // the window has opened
  }
  // Returns the mutations that a tap sends. The server replies at once.
  std::string Tap(const char* answer = R"({"result":true})") {
    harness::Tap(*button);
    Step();
    const std::string asked = Paths();
    if (!asked.empty()) Reply(path, answer);
    Step();
    return asked;
  }
  void Say(const std::string& words) {
    offer->words = words;
    Network::Send("/news", Json::Object());
    Step();
    Reply("/news", R"({"result":true})");
    Step();
  }
  Ptr<Node> window, button;
  Ptr<Offer> offer;
  std::string path = "/buy";
  int amount = 1;
  cRequest::RepeatRule repeatRule = cRequest::kPays;
};

TEST_F(Taps, PayOnceUntilTheResultIsVisible) {
  EXPECT_EQ(Tap(), "/buy ");
  EXPECT_EQ(Tap(), "");
  Pass(0.5);
  EXPECT_EQ(Tap(R"({"result":false,"err":{"code":"sold_out"}})"), "/buy ");
  EXPECT_EQ(Tap(), "/buy ") << "nothing was paid";
}

TEST_F(Taps, UseEqualItemsAsFastAsTheyCome) {
  repeatRule = cRequest::kConsumes;
  path = "/use";
  amount = 5;
  EXPECT_EQ(Tap(), "/use ");
  EXPECT_EQ(Tap(), "/use ");
  amount = 2;  // the last ones
  EXPECT_EQ(Tap(), "/use ");
  amount = 10;
  EXPECT_EQ(Tap(), "") << "more than the player saw";
  repeatRule = cRequest::kPays;
  path = "/buy";
  EXPECT_EQ(Tap(), "") << "the pile is gone, and the next one has its price";
  Pass(0.5);
  EXPECT_EQ(Tap(), "/buy ");
}

TEST_F(Taps, ClaimPrizesAsFastAsTheyCome) {
  repeatRule = cRequest::kClaims;
  path = "/claim";
  for (amount = 1; amount < 4; amount++) EXPECT_EQ(Tap(), "/claim ") << amount;
  repeatRule = cRequest::kPays;
  path = "/buy";
  EXPECT_EQ(Tap(), "") << "there is no more, and something has its price there";
  repeatRule = cRequest::kClaims;
  path = "/claim";
  Pass(0.6);
  Say("Claim");
  Pass(0.6);
  EXPECT_EQ(Tap(), "/claim ");
  Say("Go");
  EXPECT_EQ(Tap(), "") << "nobody wants to be led elsewhere yet";
}

TEST_F(Taps, SendTheShownPrice) {
  const struct {
    const char *before, *now;
    bool counts;
  } cases[] = {{"1,335", "3,170", false}, {"995", "1,005", false},  {"USE", "BUY", false},
               {"1,335", "995", true},    {"01:00", "00:59", true}, {"20", "20", true}};
  for (auto& [before, now, counts] : cases) {
    SCOPED_TRACE(std::string(before) + " " + now);
    Say(before);
    Pass(0.6);
    Say(now);
    EXPECT_EQ(Tap(), counts ? "/buy " : "");
    Pass(0.6);
    EXPECT_EQ(Tap(), "/buy ");
    Pass(0.6);
  }
}

// The tap ends the typing of a number, which is then corrected.
TEST_F(Taps, AreDroppedWhenTheyChangeTheAmount) {
  pointer::MarkTypedTextReplaced();
  EXPECT_EQ(Tap(), "");
  Pass(0.6);
  EXPECT_EQ(Tap(), "/buy ");
}

// The window may have blocked itself before it sent the mutation.
TEST_F(Taps, UnblockTheWindowWhenTheyAreDropped) {
  Say("995");
  Pass(0.6);
  Say("1,005");
  EXPECT_EQ(Tap(), "");
  EXPECT_EQ(offer->left, 1);
}

}  // namespace ostravel
