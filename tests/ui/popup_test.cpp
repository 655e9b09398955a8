// Windows: which one closes on a key or tap, which callbacks run, and when the scene is in front
// again.
#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/draw/typing.h"
#include "harness/stage.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/popup_container.h"
#include "ui/popup_message.h"
#include "ui/popup_text_input.h"
#include "ui/select_language.h"
#include "ui/tooltips.h"

namespace ostravel {

class TestPage : public Page {
 public:
  std::string calls;
  void OnFront() override { calls += "front "; }
  void OnBehind() override { calls += "behind "; }
};
class TestWindow : public MainPopup {
 public:
  int hidden = 0;
  static int closed;
  void Hide() override {
    closed++;
    MainPopup::Hide();
  }
};
int TestWindow::closed = 0;

FIELDS(TestPage, Page)
FIELDS(TestWindow, MainPopup)

struct Popups : Stage {
  Popups() {
    Add("test_window", "<TestWindow look=\"window\" title=\"\" close=\"\"/>");
    Begin("en");
    page = Node::Create("page", FindNode("Page"))->Add<TestPage>();
  }
  static int Open() { return FindAllActive<Popup>().Count(); }
  Ptr<TestPage> page;
};

TEST_F(Popups, NotifyTheSceneOnce) {
  auto ui = Core::ui();
  auto first = ui->Popup<PopupMessage>(), second = ui->Popup<PopupMessage>();
  Pass(0.5);
  first->Hide();
  Pass(0.2);
  second->Hide();
  Pass(0.1);
  EXPECT_EQ(page->calls, "behind ");
  Pass(1);
  EXPECT_EQ(page->calls, "behind front ");
  EXPECT_TRUE(FindAllActive<PopupContainer>().empty());
}

TEST_F(Popups, CloseFromTheTopOnBackKey) {
  auto ui = Core::ui();
  auto below = ui->Popup<PopupMessage>();
  below->Alert("", "below");
  auto above = ui->Popup<TestWindow>();
  Pass(0.3);
  ui->AddToast("saved");
  ui->AddNotice(Json("Market day"));  // scrolls for a while, without blocking anything
  Pass(0.1);
  TestWindow::closed = 0;
  Back();
  Back();  // the window is still sliding out
  EXPECT_TRUE(above);
  Pass(0.3);
  EXPECT_FALSE(above);
  EXPECT_EQ(TestWindow::closed, 1);
  ASSERT_TRUE(below);

  // An overlay above the windows takes the key.
  auto loading = ui->Over<OverLoading>();
  Back();
  EXPECT_TRUE(below);
  loading->Close();
  Frames(1);
  ui->TooltipDesc(below->txtContent->node(), "only this goes");
  Frames(2);
  Back();
  EXPECT_TRUE(below);
  EXPECT_EQ(FindAllActive<Over>().Count(), 2);  // the toast and the notice
  Back();
  EXPECT_FALSE(below);
}

// A push may close a window or change its page, and a tap may open a dialog above it.
TEST_F(Popups, CloseTheirTooltips) {
  for (int change = 0; change < 3; change++) {
    auto window = Core::ui()->Popup<PopupMessage>();
    window->Alert("", "Guards");
    Core::ui()->TooltipDesc(window->txtContent->node(), "They hold the shrine.");
    Frames(2);
    EXPECT_EQ(FindAllActive<TooltipBase>().Count(), 1);
    if (change == 0) window->Hide();
    if (change == 1) window->txtContent->node()->SetActive(false);
    if (change == 2) AskPlayer("", "Attack?", {});
    Frames(2);
    EXPECT_EQ(FindAllActive<TooltipBase>().Count(), 0) << change;
  }
}

TEST_F(Popups, CloseTheirTooltipsOnScroll) {
  auto window = Core::ui()->Popup<PopupSelectLanguage>();
  Pass(0.5);
  auto row = window->lstLanguage->items[1]->node();
  Core::ui()->TooltipDesc(row, "Korean", "Spoken in Korea");
  Pass(0.5);
  EXPECT_EQ(FindAllActive<TooltipBase>().Count(), 1);
  pointer::ScrollOrZoom(Screen::ToPixels(row->WorldRect().center()), -1);
  Pass(0.1);
  EXPECT_EQ(FindAllActive<TooltipBase>().Count(), 0);
}

TEST_F(Popups, CloseWithAllOfTheirKind) {
  auto ui = Core::ui();
  auto first = ui->Popup<PopupMessage>();
  auto other = ui->Popup<TestWindow>();
  auto second = ui->Popup<PopupMessage>();
  Pass(0.3);
  ui->ClosePopup<PopupMessage>();
  Pass(0.5);
  EXPECT_FALSE(first);
  EXPECT_FALSE(second);
  EXPECT_TRUE(other);
}

TEST_F(Popups, CloseOnReturnWithoutAChoice) {
  AskPlayer("", "Attack?", {});
  Pass(1);
  application::OnReturn();
  Pass(0.2);
  EXPECT_EQ(Open(), 1);
  Back();
  Pass(0.2);
  TellPlayer("", "Guards");
  for (int left : {1, 0}) {  // the first key comes too soon after the notice has opened
    application::OnReturn();
    Pass(1);
    EXPECT_EQ(Open(), left);
  }
}

TEST_F(Popups, CallTheHandlerOfTheTappedButton) {
  struct Case {
    const char* name;
    std::function<Ptr<Node>(PopupMessage&)> tap;
    const char* runs;
  } cases[] = {
      {"yes", [](PopupMessage& p) { return p.btnYes; }, "yes"},
      {"no", [](PopupMessage& p) { return p.btnNo; }, ""},
      {"cross", [](PopupMessage& p) { return p.btnBack; }, "closed"},
  };
  for (auto& c : cases) {
    auto popup = Core::ui()->Popup<PopupMessage>();
    std::string ran;
    popup->Alert("", "", {}, Handler::Detached([&] { ran += "closed"; }));
    popup->Confirm("Title", "Sure?", Handler::Detached([&] { ran += "yes"; }));
    Pass(0.3);
    Tap(c.tap(*popup.get()));
    Pass(0.2);
    EXPECT_EQ(ran, c.runs) << c.name;
    EXPECT_EQ(Open(), 0) << c.name;
  }
  // "Yes" and the back key in one frame count once.
  auto popup = Core::ui()->Popup<PopupMessage>();
  std::string ran;
  popup->Alert("", "", Handler::Detached([&] { ran += "yes"; }),
               Handler::Detached([&] { ran += "closed"; }));
  popup->OnConfirm();
  popup->Close();
  EXPECT_EQ(ran, "yes");
  Frames(2);

  // A tap beside the dialog closes it. A double tap closes only one of two.
  int closed = 0;
  for (int i = 0; i < 2; i++)
    Core::ui()->Popup<PopupMessage>()->Alert("", "", {}, Handler::Detached([&] { closed++; }));
  Pass(0.3);
  List<Ptr<Node>> outside;
  for (auto& container : FindAllActive<PopupContainer>()) {
    outside.Add(container->back);
    container->back->SetSize({200, 200});
    container->back->SetPosition(Vec2{-850, 0});
  }
  ASSERT_EQ(outside.Count(), 2);
  const Vec2 at = outside[0]->WorldRect().center();
  auto tap = [&] {
    pointer::QueuePress(0, Screen::ToPixels(at));
    Frames(1);
    pointer::QueueRelease(0, Screen::ToPixels(at));
    Frames(1);
  };
  tap();
  tap();
  EXPECT_EQ(closed, 1);
  Pass(0.3);
  tap();
  EXPECT_EQ(closed, 2);
}

// A hurried player taps twice, and the second tap may fall beside the new window or on its cross.
TEST_F(Popups, StayOpenWhenTheTapThatOpenedThemIsRepeated) {
  auto example = Core::ui()->Popup<PopupMessage>();
  Pass(0.3);
  const Vec2 cross = example->btnBack->WorldRect().center(), beside{-850, 0};
  example->Hide();
  Pass(1);
  auto button = Node::Create("button", page->node());
  button->SetSize({100, 100});
  button->Add<Image>();
  page->AddClick(button, [] { Core::ui()->Popup<PopupMessage>()->Alert("", "Guards"); });
  for (const Vec2 at : {beside, cross}) {
    SCOPED_TRACE(at.x);
    auto tap = [&] {
      pointer::QueuePress(0, Screen::ToPixels(at));
      Frames(1);
      pointer::QueueRelease(0, Screen::ToPixels(at));
      Pass(0.2);
    };
    button->SetPosition(at);
    Frames(1);
    tap();
    Pass(0.15);
    tap();
    EXPECT_EQ(Open(), 1);
    tap();
    EXPECT_EQ(Open(), 0) << "by now it has been seen";
    Pass(1);
  }
}

TEST_F(Popups, ShowThePriceOnTheButton) {
  auto shown = [](const Ptr<Node>& node) { return node->active(); };
  auto popup = Core::ui()->Popup<PopupMessage>();
  popup->Confirm("Speed Up", "", {}, 2000);
  EXPECT_EQ(UI::GetText(popup->txtCost), "2,000");
  EXPECT_TRUE(shown(popup->btnYesCrystal) && !shown(popup->btnYes) && shown(popup->btnNo));
  popup->Alert("", "");
  EXPECT_TRUE(!shown(popup->btnYesCrystal) && shown(popup->btnYes) && !shown(popup->btnNo));
  auto picture = Core::ui()->Popup<PopupMessage_Img>();
  picture->Confirm("", "", "Image/Icon/icon100_vip");
  EXPECT_TRUE(shown(picture->btnYes) && !shown(picture->btnNo));

  struct {
    int crystal, item;
    Ptr<Node> PopupTextInput::*button;
  } cases[] = {{0, 0, &PopupTextInput::btnConfirm},
               {500, 10101001, &PopupTextInput::btnNeedCrystal},
               {0, 10101001, &PopupTextInput::btnNeedItem}};
  for (auto& c : cases) {
    auto ask = Core::ui()->Popup<PopupTextInput>();
    ask->Show("", "", {}, {}, c.crystal, c.item, 1);
    Frames(2);
    for (auto& other : cases) EXPECT_EQ(shown(ask.get()->*other.button), other.button == c.button);
    ask->Hide();
  }
}

TEST_F(Popups, KeepATextUntilItIsAccepted) {
  auto ask = Core::ui()->Popup<PopupTextInput>();
  std::string got;
  ask->Show("", "", Callback<std::string>::Detached([&](std::string text) { got = text; }),
            [](const std::string& text) { return text.size() > 2; });
  Pass(0.3);
  EXPECT_TRUE(ask->txtInput->focused());
  ask->txtInput->Type("Bo");
  Tap(ask->btnConfirm);
  EXPECT_TRUE(ask->txtInput->focused());
  ask->txtInput->Press({.key = InputEvent::Key::kReturn});
  Frames(1);
  EXPECT_EQ(got, "");
  ASSERT_TRUE(ask);
  EXPECT_TRUE(ask->txtInput->focused());
  ask->txtInput->Type("b ");
  ask->txtInput->Press({.key = InputEvent::Key::kReturn});
  Frames(1);
  EXPECT_EQ(got, "Bob") << "without the space that phones put behind a word";
  EXPECT_FALSE(ask);
}

// When the connection is lost, all windows close, and a sent text may not have arrived.
TEST_F(Popups, KeepDraftsForTheSameDialog) {
  auto ask = [this](const char* title, const char* now, const char* whose) {
    auto area = Core::ui()->Popup<PopupTextArea>();
    area->Show(title, "", Callback<std::string>::Detached([](auto) {}));
    area->Set(now, whose);
    Pass(0.3);
    return area;
  };
  const auto write = [&] {
    auto area = ask("Motto", "Old", "1");
    area->txtInput->SetText("New");
    return area;
  };
  write();
  Core::ui()->ClearPopups();
  EXPECT_EQ(ask("Motto", "Old", "1")->txtInput->text(), "New");
  Core::ui()->ClearPopups();
  EXPECT_EQ(ask("Motto", "Old", "2")->txtInput->text(), "Old") << "another land";
  Tap(write()->btnConfirm);
  EXPECT_EQ(ask("Motto", "Old", "1")->txtInput->text(), "New") << "it didn't arrive";
  Tap(write()->btnConfirm);
  EXPECT_EQ(ask("Motto", "New", "1")->txtInput->text(), "New");
  EXPECT_EQ(ask("Motto", "Old", "1")->txtInput->text(), "Old") << "it arrived, and was taken back";
  write()->Hide();
  EXPECT_EQ(ask("Motto", "Old", "1")->txtInput->text(), "Old") << "the player closed it himself";
}

// The reply would have no receiver.
TEST_F(Popups, CloseWithTheirOwner) {
  auto ui = Core::ui();
  auto asker = ui->Popup<TestWindow>();
  ui->Popup<PopupTextInput>()->Show("", "", Callback<std::string>(asker.get(), [](auto) {}));
  ui->Popup<PopupSelectLanguage>()->Set(Callback<std::string>(asker.get(), [](auto) {}), "en",
                                        false);
  AskPlayer("", "Really?", Handler(asker.get(), [] {}));
  TellPlayer("", "You were sent away.", Handler(asker.get(), [] {}));
  Frames(2);
  ASSERT_EQ(Open(), 5);
  asker->Hide();
  Frames(3);
  EXPECT_EQ(Open(), 1) << "only the news";
}

TEST_F(Popups, MoveToTheNextFieldByTab) {
  auto one = Core::ui()->Popup<PopupTextInput>(), two = Core::ui()->Popup<PopupTextInput>();
  auto* focus = page->node()->Add<InputFocus>();
  focus->Init({one->txtInput, two->txtInput});
  Frames(1);
  one->node()->Get<InputFocus>()->Destroy();
  two->node()->Get<InputFocus>()->Destroy();
  Frames(1);
  for (auto& next : {two->txtInput, one->txtInput, two->txtInput}) {
    if (next != one->txtInput && one->txtInput->focused() == false) one->txtInput->Focus();
    TypingOrder::OnKey(InputEvent::Key::kTab);
    EXPECT_TRUE(next->focused());
  }
}

// --- waiting for the server

TEST_F(Popups, AreBlockedWhileTheyLoad) {
  auto popup = Core::ui()->Popup<PopupMessage>();
  int taps = 0;
  popup->AddClick(popup->txtTitle->node(), [&] { taps++; });
  auto* button = popup->txtTitle->node()->Get<Button>();
  popup->ShowLoading();
  button->Click();
  popup->HideLoading();
  popup->ShowLoading(popup->txtTitle->node());
  button->Click();
  EXPECT_EQ(taps, 0);
  popup->HideLoading(popup->txtTitle->node());
  Pass(0.3);
  popup->ShowLoading(popup->btnYes);  // doesn't affect the others
  button->Click();
  popup->HideLoading(popup->btnYes);
  Pass(0.3);
  EXPECT_EQ(taps, 1);
  EXPECT_TRUE(FindAllActive<Over>().empty());

  // The reply that ends one loading state may start the next.
  popup->ShowLoading(popup->btnYes);
  popup->HideLoading(popup->btnYes);
  popup->ShowLoading(popup->btnYes);
  Pass(0.3);
  EXPECT_TRUE(popup->IsLoading());
  EXPECT_EQ(popup->btnYes->Get<Group>()->alpha(), 0);
  popup->HideLoading(popup->btnYes);
  Pass(0.3);
  EXPECT_FALSE(popup->IsLoading());

  popup->ShowLoading();
  popup->ShowLoading(popup->btnYes);
  popup->node()->Destroy();  // for example with its scene
  Frames(2);
  EXPECT_TRUE(FindAllActive<Over>().empty());
}

// A second tap may come while the window is closing.
TEST_F(Popups, AreBlockedWhileTheyClose) {
  auto window = Core::ui()->Popup<TestWindow>();
  const Ptr<Node> button = Node::Create("button", window->node());
  button->SetSize({200, 100});
  button->Add<Image>();
  int taps = 0;
  window->AddClick(button, [&] { taps++; });
  Pass(0.3);
  Tap(button);
  EXPECT_EQ(taps, 1);
  Pass(1);
  window->Close();
  Frames(1);
  Tap(button);
  EXPECT_EQ(taps, 1);
}

// Callbacks are still pending when the scene changes, and must not reach destroyed objects.
TEST_F(Popups, CloseWithTheirScene) {
  auto ui = Core::ui();
  auto window = ui->Popup<TestWindow>();
  auto dialog = ui->Popup<PopupMessage>();
  ui->AddToast("on the way");
  ui->AddNotice(Json("Market day"));
  Frames(2);
  dialog->ShowLoading();
  dialog->ShowLoading(dialog->btnYes);
  dialog->HideLoading(dialog->btnYes);
  window->Close();
  for (const char* name : {"EventManager", "DataManager"}) FindNode(name)->KeepRootAcrossScenes();
  Scenes::Load("SceneCanvas");
  Pass(0.05);
  ui->AddToast("there");
  Pass(4);
  EXPECT_TRUE(FindAllActive<Over>().empty());
  EXPECT_EQ(Open(), 0);
  EXPECT_FALSE(ui->page);
}

TEST_F(Popups, ReportALostConnectionOnce) {
  Core::ui()->Popup<PopupMessage>();
  Core::ui()->ShowServerReconnect();
  Core::ui()->ShowServerReconnect();
  EXPECT_EQ(Open(), 2);
  Core::ui()->ClearPopups();
  Frames(2);
  EXPECT_EQ(Open(), 0);
}

}  // namespace ostravel
