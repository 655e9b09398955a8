// Tabs, their red dots, and the choice of a language.
#include "harness/stage.h"
#include "net/event_manager.h"
#include "services/common.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "ui/select_language.h"
#include "ui/tabs.h"

namespace ostravel {

class TestTabs : public UI {
 public:
  Ptr<TabControl> control;
  Ptr<TabView> view;
  Ptr<PopupBase> base;
  Ptr<ListView> list;
  Ptr<WGReddot> reddot;
};
FIELDS(TestTabs, UI, control, view, base, list, reddot)

struct Tabs : Stage {
  Tabs() {
    std::string three, bound;
    for (const char* name : {"Troops", "Buildings", "Research"}) {
      three += std::string("<Button look=\"tab\" text=\"") + name +
               "\" on=\"imgTab\" label=\"txtTab\"/>";
    }
    for (int i = 0; i < 3; i++) {
      const std::string n = "[" + std::to_string(i) + "]";
      bound += "<Button look=\"tab\" text=\"Page " + std::to_string(i + 1) + "\" name=\"objTab" +
               n + "\" on=\"objSelectTab" + n + "\" label=\"txtTab" + n +
               "\" on_label=\"txtSelectTab" + n + "\"/>";
    }
    Add("test_tabs",
        "<TestTabs look=\"page\" title=\"Quests\"><Column at=\"fill\" margin=\"160 40 40 40\" "
        "gap=\"40\">"
        "<TabControl name=\"control\" h=\"76\"><Row at=\"fill\" gap=\"8\">" +
            three +
            "</Row></TabControl>"
            "<TabView name=\"view\" h=\"76\" selectionPath=\"imgTab\"><Row at=\"fill\" gap=\"8\">" +
            three +
            "</Row></TabView>"
            "<PopupBase name=\"base\" h=\"76\"><Row name=\"objPanelTab\" at=\"fill\" gap=\"8\">" +
            bound +
            "</Row></PopupBase>"
            "<ListView name=\"list\" h=\"76\"><Row at=\"fill\" gap=\"8\"><Node "
            "name=\"NodeTab\"/></Row></ListView>"
            "<Row h=\"40\"><Node grow=\"1\"/><WGReddot name=\"reddot\" id=\"vip\"/></Row></Column>"
            "</TestTabs>");
    Begin("en");
  }
  void Open() {
    tabs = Core::res()->Instant("TestTabs", FindNode("View"))->Get<TestTabs>();
    Frames(2);
  }
  void Counts(List<int> counts) {
    Data()->reddots = std::move(counts);
    EventManager::TriggerEvent("s/reddot/list", "/reddot/list");
  }
  Ptr<TestTabs> tabs;
};

TEST_F(Tabs, ShowTheSelectedPage) {
  Open();
  List<int> chosen;
  tabs->control->SetHandler(Handler(tabs.get(), [&] { chosen.Add(tabs->control->selectedTab); }));
  tabs->view->SetHandler(Callback<int>::Detached([&](int i) { chosen.Add(10 + i); }));
  tabs->base->SetChangeTabIdxCB(
      Handler::Detached([&] { chosen.Add(20 + tabs->base->GetSelectTabIdx()); }));
  auto page = Node::Create("page", tabs->node());
  tabs->view->views = {nullptr, page};
  Tap(tabs->control->goCheckBtns[2]->node()->parent());
  Tap(tabs->view->items[1]);
  EXPECT_TRUE(page->active());
  Tap(tabs->view->items[2]);  // has no page
  EXPECT_FALSE(page->active());
  Tap(tabs->base->objTab[0]);  // already selected
  Tap(tabs->base->objTab[1]);
  EXPECT_EQ(chosen, (List<int>{2, 11, 12, 21}));
  int shown = 0;
  for (auto& image : tabs->control->goCheckBtns) shown += image->node()->active();
  EXPECT_EQ(shown, 1);
  EXPECT_TRUE(tabs->base->objSelectTab[1]->active());
  EXPECT_FALSE(tabs->base->objSelectTab[0]->active());
}

TEST_F(Tabs, CountTheirNewItems) {
  for (auto [language, width] : {std::pair("en", 1920), {"ar", 2400}}) {
    Begin(language, width);
    Open();
    tabs->list->SetHandler({});
    tabs->list->Set(TabsOf({"MAIL_PERSONAL", "MAIL_REPORT", "OTHERS", "?"}));
    tabs->list->Select(0);
    Frames(1);
    EXPECT_FALSE(tabs->list->Get<NodeTab>(0)->wgReddot->goVisible->active());
    List<int> counts(18);
    counts[Consts::ReddotIdx::message_personal] = 3;
    counts[Consts::ReddotIdx::message_report] = 120;
    Counts(counts);
    EXPECT_EQ(UI::GetText(tabs->list->Get<NodeTab>(0)->wgReddot->txtCount), "3");
    EXPECT_EQ(UI::GetText(tabs->list->Get<NodeTab>(1)->wgReddot->txtCount), "99+");
    EXPECT_FALSE(tabs->list->Get<NodeTab>(3)->wgReddot->goVisible->active());
    Pass(0.3);
    auto overhang = [&](int i) {
      auto tab = tabs->list->Get<NodeTab>(i);
      return tab->wgReddot->goVisible->WorldRect().right() - tab->node()->WorldRect().right();
    };
    EXPECT_NEAR(overhang(0), overhang(1), 0.1) << "more digits grow inwards";
    Picture("tabs_" + std::string(language) + "_" + std::to_string(width));
  }
}

TEST_F(Tabs, FitANumberInANewRow) {
  Data()->reddots = List<int>(18);
  tabs = Core::res()->Instant("TestTabs", FindNode("View"))->Get<TestTabs>();
  tabs->reddot->id = "custom";
  tabs->reddot->SetCount(7);
  Frames(2);
  const Rect badge = tabs->reddot->node()->WorldRect();
  EXPECT_EQ(badge.w, badge.h) << "no narrower than it is drawn";
}

TEST_F(Tabs, CountOnlyTheirOwnItems) {
  Open();
  auto data = Data();
  auto& dot = *tabs->reddot.get();
  data->newItem = 4;
  List<int> full;
  for (int i = 0; i < 18; i++) full.Add(i + 1);
  struct Case {
    const char* id;
    List<int> counts;
    const char* shown;  // "" if it is hidden
  } cases[] = {
      {"quest", full, "16"},
      {"package", full, "32"},
      {"package", List<int>(full.begin(), full.begin() + 14), "14"},
      {"package_limited", List<int>(full.begin(), full.begin() + 14), ""},
      {"alliance", full, ""},  // the player isn't a member
      {"GOVERNANCE", full, "15"},
      {"vip", full, "12"},
      {"vip_bonus", full, ""},  // claimed today
      {"inventory", full, "4"},
      {"custom", full, "7"},
      {"free_gift", full, ""},
  };
  data->kingdom = Make<KingdomData>();
  data->kingdom->vip = Make<VIPData>();
  data->kingdom->vip->isClaimed = true;
  dot.SetCount(7);
  EXPECT_FALSE(dot.goVisible->active());  // unknown before the server's reply
  for (auto& c : cases) {
    dot.id = c.id;
    Counts(c.counts);
    EXPECT_EQ(dot.goVisible->active() ? UI::GetText(dot.txtCount) : "", c.shown) << c.id;
  }
  dot.id = "alliance";
  Counts(full);
  data->kingdom->alliance = Make<AllianceData>();  // the counts came before the welcome
  EventManager::TriggerEvent("s/alliance/own", "/alliance/own");
  EXPECT_EQ(dot.goVisible->active() ? UI::GetText(dot.txtCount) : "", "60");
}

TEST_F(Tabs, OfferLanguages) {
  struct {
    const char *code, *tap, *got;
    bool all;
  } cases[] = {{"all", "", "all", true}, {"de", "Türk", "tr", false}, {"xx", "", "", false}};
  for (auto& c : cases) {
    auto popup = Core::ui()->Popup<PopupSelectLanguage>();
    std::string got;
    popup->Set(Callback<std::string>::Detached([&](std::string code) { got = code; }), c.code,
               c.all);
    Pass(0.3);
    for (auto& item : popup->lstLanguage->items)
      if (item->GetData<Value>()->value.Str() == c.tap) item->Select();
    Picture(std::string("language_") + c.code);
    Tap(popup->btnConfirm);
    EXPECT_EQ(got, c.got);
    EXPECT_FALSE(popup);
  }
}

}  // namespace ostravel
