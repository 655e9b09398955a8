// The windows of shrines: who sees and may do what.
#include "contest/overlay_shrine.h"
#include "contest/popup_change_tax_rate.h"
#include "contest/popup_medal_shop.h"
#include "contest/popup_shrine_info.h"
#include "march/node_ally_troop.h"
#include "march/panel_garrison.h"
#include "quest/quests.h"
#include "state/alliance_records.h"
#include "state/contest_codes.h"
#include "state/contest_records.h"
#include "state/field_object.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/popup_message.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

using Title = Consts::ShrineTitleCode;

struct Shrines : QuestStage {
  Shrines() {
    harness::LoadBundles({"map"});
    Data()->kingdom->allianceId = "oak";
  }
  static std::string In(int seconds) {
    // The extra half second keeps a countdown at this value.
    return IsoTime(Data()->GetServerTime() + (seconds - 0.5));
  }
  static std::string Shield(int started, int ended) {
    return R"("shield": {"started": ")" + In(started) + R"(", "ended": ")" + In(ended) + "\"}";
  }
  static std::string Word(const Ptr<Text>& text) { return UI::GetText(text); }
  Ptr<PopupShrineInfo> Open(const std::string& shrine) {
    if (auto old = Find<PopupShrineInfo>()) old->Hide();
    auto window = Core::ui()->Popup<PopupShrineInfo>();
    window->SetInfo(A<FieldObject>(R"({"_id": "fo"})"));
    Frames(2);
    Reply("/field/shrine/info", R"({"result": true, "shrine": )" + shrine + "}");
    Pass(0.3);
    return window;
  }
};

}  // namespace

TEST_F(Shrines, ShowGuardsToHoldersAndTaxesToTheKing) {
  const std::string small = R"({"code": 401, "fo": {"code": 20400401}, "tax": 10, "taxMedal": 3)",
                    council = R"({"code": 101, "fo": {"code": 20400101}, "tax": 10)";
  const struct {
    std::string shrine;
    int title;
    bool guards, tax;
    const char* says;
  } cases[] = {
      {small + R"(, "siege": {"_id": "oak"}})", Title::king, true, false,
       "10%<color=#951f19> (-3)</color>"},
      {small + R"(, "siege": {"_id": "elm"}})", Title::king, false, false,
       "10%<color=#951f19> (-3)</color>"},
      {small + "}", Title::king, false, false, "10%"},
      {council + R"(, "siege": {"_id": "oak"}})", Title::king, true, true, "10%"},
      {council + R"(, "siege": {"_id": "oak"}})", Title::duke, true, false, "10%"},
      {council + "}", Title::king, false, false, "10%"},
  };
  for (auto& c : cases) {
    Data()->kingdom->congressTitle = c.title;
    auto window = Open(c.shrine);
    EXPECT_EQ(window->popupBase->objTab[2]->active(), c.guards) << c.shrine;
    EXPECT_EQ(window->popupBase->objTab[3]->active(), c.guards) << c.shrine;
    EXPECT_EQ(window->btnTax->active(), c.tax) << c.shrine;
    EXPECT_EQ(Word(window->txtTax), c.says) << c.shrine;
  }
  // A king gets the taxes of his own world only.
  Data()->kingdom->congressTitle = Title::king;
  Data()->isVisitWorld = true;
  EXPECT_FALSE(Open(council + R"(, "siege": {"_id": "elm"}})")->btnTax->active());
}

TEST_F(Shrines, ShowHowLongTheyAreProtected) {
  const struct {
    std::string more;
    const char* says;
  } cases[] = {
      {Shield(3600, 7200) + "}", "Protected (01:00:00)"},
      {Shield(-10, 60) + "}", "Open to sieges (00:01:00)"},
      {Shield(-20, -10) + "}", "Protected"},
      {Shield(-10, 60) + R"(, "fo": {"code": 20400401, "param": {"inFinalApproach": true}}})",
       "Counting"},
      {R"("power": 0})", "Protected"},
  };
  for (auto& c : cases) {
    auto window = Open(R"({"code": 401, "fo": {"code": 20400401}, )" + c.more);
    EXPECT_EQ(Word(window->txtStatus).substr(0, 20), std::string(c.says).substr(0, 20)) << c.more;
  }
}

// The server sends no push when a shrine can be attacked again.
TEST_F(Shrines, RefetchWhenTheirPhaseEnds) {
  const struct {
    const char *screen, *path, *before, *after;
  } cases[] = {
      {"OverlayShrine", "/field/worldmap/shrines",
       R"("objects": [{"type": 3, "loc": [1, 5, 5], "shrine": )", "}]"},
      {"PanelAllyShrine", "/alliance/shrine/list", R"("shrines": [)", "]"},
  };
  for (auto& c : cases) {
    const std::string resting = R"({"code": 401, "shield": {"started": ")" + In(-60) +
                                R"(", "ended": ")" + In(-30) + R"(", "next": ")" + In(180) + "\"}}";
    auto page =
        Show(std::string(R"(<Node w="1900" h="1000"><Template of=")") + c.screen + R"("/></Node>)");
    Frames(2);
    Reply(c.path, R"({"result": true, )" + (c.before + resting) + c.after + "}");
    Asked();
    Pass(0.3);
    EXPECT_EQ(Asked(), "") << c.screen;
    Data()->InitServerTime(In(182));
    Pass(0.3);
    EXPECT_TRUE(Asked(c.path)) << c.screen;
    page->DestroyNow();
  }
}

TEST_F(Shrines, LetOfficersCommandTheGuards) {
  const std::string troops = R"("troops": [
      {"kingdomId": "bo", "moId": "1", "status": 1, "troops": [{"code": 50100101, "amount": 600}]},
      {"kingdomId": "me", "moId": "2", "status": 1, "troops": [{"code": 50100101, "amount": 700}]},
      {"kingdomId": "ada", "moId": "3", "status": 4, "troops": [{"code": 50100101, "amount": 50}]},
      {"kingdomId": "cy", "moId": "4", "status": 3, "troops": [{"code": 50100101, "amount": 90}]}])";
  const struct {
    const PanelGarrison::Kind& kind;
    int level, most;
    std::string withdraw, lead;
    const char* sum;
    float bar;
  } cases[] = {
      {PanelGarrison::kSite, 4, 1000, "111", "010", "1,300</color> / 1,000", 1},
      {PanelGarrison::kSite, 3, 2600, "010", "000", "1,300</color> / 2,600", 0.5f},
      {PanelGarrison::kSite, 3, 0, "010", "000", "1,300</color> / 0", 0},
      {PanelGarrison::kReserve, 4, 180, "1", "0", "90</color> / 180", 0.5f},
      {PanelGarrison::kBuilding, 4, 2700, "1111", "0100", "1,350</color> / 2,700", 0.5f},
  };
  for (auto& c : cases) {
    auto page = Show(R"(<Node w="1400" h="700"><Template of="PanelGarrison"/></Node>)");
    auto panel = page->AllHereOrBelow<PanelGarrison>()[0];
    Frames(2);
    panel->Open("fo", c.kind);
    Frames(2);
    const std::string most = std::to_string(c.most);
    for (const char* path : {"/alliance/shrine/support/list", "/field/building/supports"})
      Reply(path, R"({"result": true, "memberLevel": )" + std::to_string(c.level) +
                      ", \"maxTroops\": " + most + ", \"maxReserved\": " + most + ", " + troops +
                      "}");
    Pass(0.3);
    std::string withdraw, lead;
    for (auto& item : panel->lstTroops->items) {
      auto& row = dynamic_cast<NodeAllyTroop&>(*item.get());
      withdraw += row.btnWithdraw->active() ? '1' : '0';
      lead += row.btnLeader->active() ? '1' : '0';
    }
    EXPECT_EQ(withdraw, c.withdraw);
    EXPECT_EQ(lead, c.lead);
    EXPECT_EQ(Word(panel->txtTroops), std::string("<color=#60E3FF>") + c.sum);
    EXPECT_FLOAT_EQ(panel->barTroops->value(), c.bar);
    page->DestroyNow();
  }
}

TEST_F(Shrines, ConfirmSendingTroopsHome) {
  auto page = Show(R"(<Node w="1400" h="700"><Template of="PanelGarrison"/></Node>)");
  auto panel = page->AllHereOrBelow<PanelGarrison>()[0];
  Frames(2);
  panel->Open("fo", PanelGarrison::kSite);
  Frames(2);
  Reply("/alliance/shrine/support/list", R"({"result": true, "memberLevel": 4, "troops": [
      {"kingdomId": "bo", "moId": "1", "status": 1}, {"kingdomId": "me", "moId": "2", "status": 1}]})");
  Pass(0.3);
  const char* questions[] = {"Send these troops home?", "Call your reinforcement home?"};
  for (int i = 0; i < 2; i++) {
    Tap(dynamic_cast<NodeAllyTroop&>(*panel->lstTroops->items[i].get()).btnWithdraw);
    Frames(2);
    auto question = Core::ui()->Get<PopupMessage>();
    ASSERT_TRUE(question);
    EXPECT_EQ(Word(question->txtContent), questions[i]);
    question->Hide();
    Frames(2);
  }
  // The troops' owner recalls them before the player has confirmed.
  Tap(dynamic_cast<NodeAllyTroop&>(*panel->lstTroops->items[0].get()).btnWithdraw);
  Frames(2);
  ASSERT_TRUE(Core::ui()->Get<PopupMessage>());
  Pass(5);
  Reply("/alliance/shrine/support/list", R"({"result": true, "memberLevel": 4, "troops": [
      {"kingdomId": "me", "moId": "2", "status": 1}]})");
  Pass(0.3);
  EXPECT_FALSE(Core::ui()->Get<PopupMessage>());
}

TEST_F(Shrines, SendTheTypedReward) {
  const struct {
    const char *typed, *steps, *stands;
    int sent;
  } cases[] = {{"5", "", "10", 0},   {"80", "", "50", 0},   {"25", "", "25", 25},
               {"2<", "", "10", 0},  {"30", "+", "31", 31}, {"30", "--", "28", 28},
               {"99", "-", "49", 49}};
  for (auto& [typed, steps, stands, sent] : cases) {
    auto window = Core::ui()->Popup<PopupChangeTaxRate>();
    Pass(0.6);
    harness::Type(*window->inputField, typed);
    for (const char* step = steps; *step; step++) {
      Tap(*step == '+' ? window->btnPlus : window->btnMinus);
      Pass(0.6);
    }
    server->Told();
    Tap(window->btnConfirm);
    Frames(2);
    EXPECT_EQ(Json::Parse(server->Told())["tax"].Int(), sent) << typed;
    EXPECT_EQ(window->inputField->text(), stands) << typed;
    window->Hide();
    Frames(2);
  }
}

// Three shrines in a row, one beside them, and the council. The last arrow leads nowhere.
TEST_F(Shrines, ShowRoutesToEachOther) {
  auto table = Make<Table>();
  for (auto [code, next] : {std::pair{401, 301}, {402, 301}, {301, 201}, {201, 999}, {101, 201}}) {
    auto row = Make<JDShrine>();
    row->code = code;
    row->attack_1 = next;
    table->shrine.Add(row);
  }
  Table::Init(table);
  auto site = [](int type, int code, int x, int y, const std::string& more) {
    return R"({"type": )" + std::to_string(type) + ", \"loc\": [1, " + std::to_string(x) + ", " +
           std::to_string(y) + R"(], "shrine": {"code": )" + std::to_string(code) + more + "}}";
  };
  const std::string open = R"(, "fo": {"code": 20400401, "param": {)" + Shield(-10, 60) + "}}",
                    ours = open + R"(, "siege": {"_id": "oak", "name": "Oaks", "tag": "OAK"})";
  auto page = Show(R"(<Node w="1900" h="1000"><Template of="OverlayShrine"/></Node>)");
  auto layer = page->AllHereOrBelow<OverlayShrine>()[0];
  Frames(2);
  Reply("/field/worldmap/shrines",
        R"({"result": true, "objects": [)" + site(3, 401, 800, 1000, "") + ", " +
            site(3, 402, 800, 1220, open) + ", " + site(3, 301, 1020, 1000, ours) + ", " +
            site(3, 201, 1240, 1000, open) + ", " + site(4, 101, 1240, 1110, "") + ", " +
            site(0, 0, 5, 5, "") + "]}");
  Frames(3);
  EXPECT_EQ(layer->objects.Count(), 5);
  std::string lengths;
  for (auto& arrows : {layer->traArrows2, layer->traArrows1})
    for (auto* arrow : arrows->children())
      lengths += std::to_string(int(arrow->size().x)) + " at " +
                 std::to_string(int(arrow->position().x)) + ", ";
  EXPECT_EQ(lengths, "600 at -456, 860 at -456, 600 at 424, 160 at 864, ");
  EXPECT_TRUE(layer->panelShrine->node()->active());
  page->DestroyNow();
  page = Show(R"(<Node w="1900" h="1000"><Template of="OverlayShrine"/></Node>)");
  Frames(2);
  Reply("/field/worldmap/shrines",
        R"({"result": true, "objects": [)" + site(3, 401, 800, 1000, "") + "]}");
  EXPECT_FALSE(page->AllHereOrBelow<OverlayShrine>()[0]->panelShrine->node()->active())
      << "no siege has begun yet";
  page->DestroyNow();
  page = Show(R"(<Node w="1900" h="1000"><Template of="OverlayShrine"/></Node>)");
  Frames(2);
  const std::string rests = R"(, "fo": {"code": 20400401, "param": {)" + Shield(2, 60) + "}}";
  Reply("/field/worldmap/shrines",
        R"({"result": true, "objects": [)" + site(3, 402, 800, 1220, rests) + "]}");
  const auto marker = page->AllHereOrBelow<NodeAlly>()[0];
  EXPECT_EQ(Word(marker->txtShrineState), "Protected");
  Data()->InitServerTime(In(5));
  Pass(0.3);
  EXPECT_EQ(Word(marker->txtShrineState), "Open to sieges");
}

}  // namespace ostravel
