// Toasts, notices and tooltips.
#include "engine/draw/screen.h"
#include "engine/host/host.h"
#include "engine/ui/kept_clear.h"
#include "harness/stage.h"
#include "services/input_manager.h"
#include "social/popup_text_tooltip.h"
#include "ui/link_text.h"
#include "ui/menu_rows.h"
#include "ui/popup_notice.h"
#include "ui/popup_toast.h"
#include "ui/tooltips.h"

namespace ostravel {

struct Messages : Stage {};

TEST_F(Messages, AreReplacedByNewerOnes) {
  auto ui = Core::ui();
  float start = 0;
  for (int i = 0; i < 4; i++) {
    if (i == 3)
      ui->AddError("error");
    else
      ui->AddToast("toast " + std::to_string(i), i == 1 ? "Image/Icon/icon100_vip" : "");
    Frames(2);
    auto toasts = FindAllActive<PopupToast>();
    if (i == 0) start = toasts[0]->node()->position().y;
    if (i != 2) continue;
    struct {
      float down, scale, alpha;
    } cases[] = {{0, 1, 1}, {98, 0.9f, 0.7f}, {196, 0.8f, 0.4f}};
    for (int k = 0; k < 3; k++) {
      auto node = toasts[k]->node();
      EXPECT_NEAR(node->position().y, start - cases[k].down, 0.1) << k;
      EXPECT_NEAR(node->scale().x, cases[k].scale, 0.01) << k;
      EXPECT_NEAR(node->Get<Group>()->alpha(), cases[k].alpha, 0.01) << k;
    }
    EXPECT_TRUE(toasts[1]->imgIcon->node()->active());
    EXPECT_FALSE(toasts[2]->imgIcon->node()->active());
    Picture("toasts_en_1920");
  }
  EXPECT_EQ(FindAllActive<PopupToast>()[3]->node()->Get<Group>()->alpha(), 0);
  Pass(2.5);
  float fading = FindAllActive<PopupToast>()[0]->node()->Get<Group>()->alpha();
  EXPECT_GT(fading, 0.2f);
  EXPECT_LT(fading, 0.8f);
  Pass(0.8);
  EXPECT_TRUE(FindAllActive<PopupToast>().empty());
}

TEST_F(Messages, AreStackedWhenTheyComeTogether) {
  Core::ui()->AddToast("Victory!");
  Core::ui()->AddToast("You have new mail.");
  Frames(2);
  auto toasts = FindAllActive<PopupToast>();
  EXPECT_NEAR(toasts[1]->node()->position().y - toasts[0]->node()->position().y, -98, 0.1);
}

// An empty second line would cover what is below.
TEST_F(Messages, FitTheirTexts) {
  std::string words = "Victory";
  Core::ui()->AddToast(words);
  auto toast = FindAllActive<PopupToast>()[0];
  const float line = toast->node()->size().y;
  for (int i = 0; i < 25; i++) {
    toast->SetInfo(words += " won", "");
    Frames(1);
    const bool second = toast->txtMessage->LineRects(0, words.size()).size() > 1;
    EXPECT_EQ(toast->node()->size().y > line, second) << words;
  }
}

// Messages cover neither the titles of windows nor each other.
TEST_F(Messages, DontCoverTitles) {
  constexpr struct {
    const char *language, *window;
    int width;
  } cases[] = {{"en", "PopupMailReply", 1920},
               {"ar", "PopupMailReply", 2400},
               {"de", "PopupMailReply", 1440},
               {"en", "PopupLevelUpReward", 1920}};
  for (const auto& [language, window, width] : cases)
    for (const bool first : {true, false}) {
      Begin(language, width);
      auto say = [] {
        Core::ui()->AddToast("Lumber Camp is built.");
        Core::ui()->AddNotice("A lord has a new castle, and everybody may see it.");
      };
      if (first) say();
      Core::ui()->Popup(window);
      if (!first) say();
      Pass(1);
      const std::string name = std::string(window) + "_" + language;
      Picture((first ? "message_before_" : "message_after_") + name);
      const Rect title = FindNode("txtTitle")->Get<KeptClear>()->Area(),
                 toast = FindNode("PopupToast")->WorldRect(),
                 news = FindNode("PopupNotice")->WorldRect();
      EXPECT_FALSE(toast.Overlaps(title)) << name << first;
      EXPECT_FALSE(news.Overlaps(title)) << name << first;
      EXPECT_FALSE(news.Overlaps(toast)) << name << first;
    }
}

TEST_F(Messages, ScrollOneAfterTheOther) {
  for (const char* language : {"en", "ar"}) {
    Begin(language, language[0] == 'e' ? 1920 : 2400);
    Json text = Json::Object();
    text.Set("en", "The dragon; it woke;skin_mythic").Set("ar", "استيقظ التنين;skin_mythic");
    Core::ui()->AddNotice(text, 2);
    Core::ui()->AddNotice(Json("Market\nday\\nin town"));
    Frames(2);
    auto notices = FindAllActive<PopupNotice>();
    ASSERT_EQ(notices.Count(), 1);
    auto notice = notices[0];
    EXPECT_EQ(UI::GetText(notice->txtMessage),
              language[0] == 'e' ? "The dragon; it woke" : "استيقظ التنين");
    const float lasts = notice->Duration();
    Pass(lasts / 2);
    Picture(std::string("notice_") + language);
    // The text scrolls through the strip, in its reading direction.
    const Rect strip = notice->objMaskArea->WorldRect(),
               words = notice->txtMessage->node()->WorldRect();
    EXPECT_LT(std::abs(words.center().x - strip.center().x), strip.w / 4);
    Pass(lasts * 1.5f + 0.4f);
    EXPECT_EQ(UI::GetText(notice->txtMessage), "Market day in town");
    Pass(20);
    EXPECT_FALSE(notice);
  }
}

TEST_F(Messages, PlaceTooltipsOnTheScreen) {
  auto ui = Core::ui();
  const Vec2 half = Screen::Units() / 2;
  auto target = Node::Create("target", FindNode("View"));
  target->SetSize({100, 80});
  const std::string sentence =
      "Whoever lives here builds faster, marches faster, sleeps longer, eats better, and has good "
      "friends, who come when somebody knocks at the gate in the middle of the night";
  const List<std::string> lines{"Attack +5%", "Defence +3%", sentence, "Load +8%"};
  std::function<void()> kinds[] = {
      [&] { ui->Tooltip(target, "Spear Bearers", "Image/Icon/icon100_vip", lines); },
      [&] {
        ui->TooltipDesc(target, "Castle", "The higher the castle, the higher all others can grow.");
      },
      [&] { ui->TooltipDesc(target, "The higher the castle, the higher all others can grow."); },
      [&] {
        ui->TooltipText(target, "See https://ostravel.example/a and http://ostravel.example/b");
      },
  };
  for (size_t kind = 0; kind < std::size(kinds); kind++)
    for (Vec2 at :
         {Vec2{0, 0}, half - Vec2{60, 50}, Vec2{60, 50} - half, Vec2{half.x - 60, 50 - half.y}}) {
      target->SetPosition(at);
      kinds[kind]();
      auto tip = FindAllActive<TooltipBase>()[0];
      const Rect ground = tip->bg->WorldRect(), thing = target->WorldRect();
      const bool beside = ground.x >= thing.right() - 1 || ground.right() <= thing.x + 1 ||
                          ground.y >= thing.top() - 1 || ground.top() <= thing.y + 1;
      EXPECT_TRUE(beside) << kind << " " << at.x;
      EXPECT_GE(ground.x, -half.x);
      EXPECT_LE(ground.right(), half.x);
      EXPECT_GE(ground.y, -half.y);
      EXPECT_LE(ground.top(), half.y);
      for (auto& row : tip->node()->AllHereOrBelow<NodeTooltipLine>())
        EXPECT_LE(row->txtLine->Measure(ground.w - 56).y, row->node()->size().y) << "is cut off";
      if (at == Vec2{0, 0}) {
        Frames(2);
        Picture("tooltip_" + std::to_string(kind));
      }
      tip->Hide();
      Frames(1);
    }
}

TEST_F(Messages, AlignTheLinesOfATooltip) {
  Begin("ar");
  auto target = Node::Create("target", FindNode("View"));
  Core::ui()->Tooltip(target, "أخرى", "", {"العناصر", "VIP"});
  Frames(2);
  List<float> starts;
  for (auto& row : FindAllActive<NodeTooltipLine>())
    starts.Add(row->txtLine->LineRects(0, row->txtLine->text().size())[0].right());
  ASSERT_EQ(starts.Count(), 2);
  EXPECT_NEAR(starts[0], starts[1], 4);
}

TEST_F(Messages, CloseTooltipsWithTheNextTouch) {
  auto target = Node::Create("target", FindNode("View"));
  Core::ui()->TooltipText(target, "https://ostravel.example/a, javascript:alert(1) httpx://b");
  Frames(2);
  auto tip = FindAllActive<PanelTextTooltip>()[0];
  EXPECT_EQ(tip->GetLinks(), List<std::string>{"https://ostravel.example/a,"});
  auto& host = dynamic_cast<DesktopHost&>(TheHost());
  host.open_links = false;
  auto called = [&](const std::string& command) {
    return std::any_of(host.calls.begin(), host.calls.end(),
                       [&](auto& call) { return call.command == command; });
  };
  Pass(0.1);
  dynamic_cast<NodeLinkMenu*>(tip->lstLinks->items[0].get())->Link();
  WebLink::Open("file:///etc/hosts");
  EXPECT_TRUE(called("system.link"));
  EXPECT_EQ(host.calls.back().parameter, "https://ostravel.example/a,");
  Tap(tip->btnCopyAll);
  EXPECT_TRUE(called("system.copy"));
  EXPECT_TRUE(tip);
  auto corner = Node::Create("corner", FindNode("View"));
  corner->SetPosition(Vec2{-800, 400});
  Tap(corner);
  EXPECT_FALSE(tip);
}

TEST_F(Messages, OpenLongTextsInAWindow) {
  auto label = Node::Create("label", FindNode("View"))->Add<Text>();
  label->node()->SetSize({400, 60});
  label->SetFont(UI::font);
  const std::string words =
      "Meet me <color=#ff0000>north</color> of the mill. Plans: https://ostravel.example/a "
      "http://ostravel.example/b ftp://c https://ostravel.example/d https://ostravel.example/e";
  UI::SetText(label, words);
  label->node()->Add<LinkText>()->SetInfo("k1", "chat");
  Frames(2);
  Tap(label->node());
  Pass(0.3);
  auto* window = Find<PopupTextTooltip>();
  ASSERT_TRUE(window);
  EXPECT_EQ(window->txt->text(), words);
  EXPECT_EQ(window->GetLinks().Count(), 3);
  Picture("text_window");
}

}  // namespace ostravel
