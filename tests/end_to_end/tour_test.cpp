// Opens the windows of the game in several languages and sizes, and checks that no text is cut off.
// With OSTRAVEL_PICTURES it uses more of them, and saves a picture of every window.
// OSTRAVEL_TOUR=PopupWall opens only one, and OSTRAVEL_TOUR_LANGUAGES="ja fr" sets the languages.
#include "end_to_end/tour.h"

#include "chain/popup_wallet.h"
#include "engine/core/scenes.h"
#include "engine/draw/screen.h"
#include "engine/draw/typeset.h"
#include "field/map_popup.h"
#include "harness/basic.h"
#include "harness/legible.h"
#include "harness/play.h"
#include "harness/screen.h"
#include "kingdom/hospital.h"
#include "kingdom/kingdom_control.h"
#include "kingdom/kingdom_menu.h"
#include "kingdom/obj_building.h"
#include "kingdom/shortfalls.h"
#include "kingdom/troops.h"
#include "net/api_items.h"
#include "services/common.h"
#include "services/core.h"
#include "shop/popup_items_gain.h"
#include "shop/popup_need_items.h"
#include "social/chat_rows.h"
#include "social/node_mail.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/shop_records.h"
#include "ui/popup_message.h"
#include "ui/popup_text_input.h"
#include "ui/reddot.h"
#include "ui/ui_manager.h"

namespace ostravel {

using harness::Play;
using harness::Way;

namespace {

struct Road {
  std::string language;
  int width, height;
};

std::ostream& operator<<(std::ostream& out, const Road& road) {
  return out << road.language << " " << road.width << "x" << road.height;
}

bool Looked() { return std::getenv("OSTRAVEL_PICTURES") != nullptr; }
std::string Only() {
  const char* part = std::getenv("OSTRAVEL_TOUR");
  return part ? part : "";
}

}  // namespace

class Tour : public ::testing::TestWithParam<Road> {
 protected:
  Tour() : play({GetParam().width, GetParam().height, GetParam().language, ""}) {}

  void Look(const std::string& name, double after = 0.7) {
    play.For(after);
    const Road& road = GetParam();
    const int again = ++seen[name];  // the same window may be opened in several ways
    play.Picture(name + (again > 1 ? std::to_string(again) : "") + "_" + road.language + "_" +
                 std::to_string(road.width));
    EXPECT_EQ(harness::Illegible(), "") << name;
    const bool covered = Find<Popup>();
    for (Node* root : Scenes::Roots()) {
      if (covered && root->name == "Canvas") continue;  // the city is moving
      for (auto& text : root->AllHereOrBelow<Text>()) {
        if (text->node()->HereOrAbove<NodeChatLogMain>())
          continue;  // neighbours' texts have any length
        // A letter's text is cut off in its row, and any letter may have come.
        if (text->node()->name == "txtContent" && text->node()->HereOrAbove<NodeMail>()) continue;
        EXPECT_EQ(Fault(*text), "") << name << ": " << Way(text->node());
      }
      EXPECT_EQ(Collision(*root), "") << name;
      for (auto& button : root->AllHereOrBelow<Button>())
        EXPECT_TRUE(button->OnClick.Count() || button->OnHold.Count() || !button->interactable)
            << name << ": nobody hears " << Way(button->node());
    }
  }

  // Returns two texts that overlap. Tabs have each text twice, in two colors.
  static std::string Collision(const Node& root) {
    struct Seen {
      const Text* text;
      const Popup* window;
      Rect at;
    };
    std::vector<Seen> all;
    for (auto& text : root.AllHereOrBelow<Text>()) {
      if (text->color().a == 0 || IsOnMap(text->node())) continue;
      if (text->node()->HereOrAbove<Over>()) continue;  // notices move
      const Seen one{text.get(), text->node()->HereOrAbove<Popup>(), harness::Letters(*text)};
      for (const Seen& other : all) {
        const Rect both = one.at.Common(other.at);
        if (one.window == other.window && both.w > 4 && both.h > 4 &&
            one.text->text() != other.text->text())
          return other.text->text() + " / " + text->text() + ": " + Way(text->node());
      }
      all.push_back(one);
    }
    return "";
  }

  static std::string Fault(const Text& text) {
    const Vec2 room = text.node()->size();
    if (text.text().empty() || text.color().a == 0 || room.x <= 0) return "";
    Typeset set(text.text(), text.font() ? *text.font() : *Font::Get("Lato"), text.size(),
                text.style(), room, 1);
    const std::string& shown = set.shown();
    if (text.node()->HereOrAbove<NodeChatLogMain>()) return "";  // players' texts have any length
    if (shown.ends_with("…") && !text.text().ends_with("…")) return "cut: " + shown;
    if (set.size().x > room.x + 3) return "wider than its place: " + shown;
    if (text.style().wrap && room.y > 0 && set.size().y > room.y + 6)
      return "higher than its place: " + shown;
    if (BreaksWord(set)) return "breaks inside a word: " + shown;
    if (auto* button = text.node()->HereOrAbove<Button>();
        button && !text.style().wrap && !text.node()->HereOrAbove<WGReddot>()) {
      const Rect whole = button->node()->WorldRect(), label = text.node()->WorldRect();
      const float half = std::min(label.w, set.size().x * label.w / room.x) / 2 - 3;
      const float middle = label.center().x;
      if (whole.Contains(label.center()) &&
          (middle - half < whole.x || middle + half > whole.right()))
        return "sticks out of its button: " + shown;
    }
    const Vec2 at = text.node()->WorldRect().center(), half = Screen::Units() / 2;
    if (!text.node()->HereOrAbove<Scroll>() && !text.node()->HereOrAbove<objBuilding>() &&
        !IsOnMap(text.node()) && (std::abs(at.x) > half.x || std::abs(at.y) > half.y))
      return "beside the screen: " + shown;
    return "";
  }
  // Only wallet addresses may be broken anywhere, and languages without spaces, such as Chinese and
  // Japanese.
  static bool BreaksWord(const Typeset& set) {
    const std::string shown = set.shown();
    if (shown.find("0x") != std::string::npos) return false;
    auto isLetter = [](unsigned char c) {
      return c >= 0x80 ? (c < 0xE3 || c > 0xE9) && c != 0xEF : std::isalnum(c);
    };
    for (size_t last = 0, i = 1; i < shown.size(); i++) {
      if ((shown[i] & 0xC0) == 0x80) continue;
      // hyphenated as usual in the language
      const bool splits = shown.compare(last, 2, "\u00ad") == 0;
      if (!splits && isLetter(shown[last]) && isLetter(shown[i]) &&
          set.Caret(i).y > set.Caret(last).y + 1)
        return true;
      last = i;
    }
    return false;
  }
  // Whether the node moves with a map.
  static bool IsOnMap(const Node* n) {
    auto window = n->HereOrAbove<MapPopup>();
    return window && n->IsSameOrBelow(window->container.get());
  }

  void State(const char* json) { play.Tell("state", Json::Parse(json)); }
  // Opens a window, checks it and closes it again.
  void Visit(const std::string& name, const std::function<void()>& open) {
    if (name.find(Only()) == std::string::npos) return;
    visits++;
    open();
    ASSERT_TRUE(play.Until([&] { return play.Sees(name); })) << name;
    Look(name);
    Away();
  }
  void Window(int position, const char* window, const std::string& name = "") {
    if (std::string(window).find(Only()) == std::string::npos) return;
    visits++;
    CityWindow::Open(window, position);
    ASSERT_TRUE(play.Until([&] { return play.Sees(window); })) << window;
    Look(name.empty() ? window : name, 1.2);
  }
  void Away() {
    Core::ui()->ClearPopups();
    play.For(0.5);
  }
  void Enter();
  void Edges();
  void Menus();
  void Buildings();
  void Works();
  void Dialogs();
  void Signs();

  Play play;
  std::map<std::string, int> seen;
  int visits = 0;
};

void Tour::Enter() {
  ASSERT_TRUE(play.ToTitle());
  Look("title", 1.5);
  for (const char* name : {"PopupSelectLanguage", "PopupEmailAccount"}) {
    Core::ui()->Popup(name);
    Look(name);
    Away();
  }
  ASSERT_TRUE(play.Tap("goGuest"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupTerms"); }));
  Look("terms");
  for (const char* button : {"btnCheck[0]", "btnCheck[1]", "btnGameStart"})
    ASSERT_TRUE(play.Tap(button));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PanelTop"); }));
  Look("arrival", 0.5);
  Look("new_city", 3);
}

// Windows that open from the edges of the main screen.
void Tour::Edges() {
  APIService::ItemUse(10102001, 1);
  APIService::ItemUse(10102011, 1);
  ASSERT_TRUE(play.Tap("btnSkill"));
  Look("skills");
  ASSERT_TRUE(play.Tap("NodeSkill100"));
  Look("skill");
  Away();
  ASSERT_TRUE(play.Tap("btnBuff"));
  Look("blessings");
  ASSERT_TRUE(play.Tap("btnBuff"));
}

void Tour::Menus() {
  for (int position : {1, 5, 6, 7, 9, 10, 103, 101}) {
    auto city = KingdomControl::instance;
    // moved away from the buttons at the edge
    city->ScreenMove(city->FindSlot(position), false);
    ASSERT_TRUE(play.Tap("objBuilding_" + std::to_string(position) + "/imgBuilding"));
    Look("menu_" + std::to_string(position), 0.8);
    if (KingdomControl::instance->menu) KingdomControl::instance->menu->Hide();
  }
}

void Tour::Buildings() {
  Window(117, "PopupGround");
  Away();
  Window(2, "PopupBuildingLevelUp", "level_up");
  Away();
  Window(1, "PopupBuildingLevelUp", "level_up_castle");
  Away();
  for (int position : {1, 2, 5, 6, 7, 8, 103, 101})
    Window(position, "PopupBuildingInfo", "info_" + std::to_string(position)), Away();
  Window(1, "PopupKingdomStatus"), Away();
  Window(103, "PopupTrainTroops"), Away();
  Window(5, "PopupResearch");
  for (int tab = 1; tab <= 2 && play.Sees("PopupResearch"); tab++) {
    ASSERT_TRUE(play.Tap("PopupResearch/objTab[" + std::to_string(tab) + "]"));
    Look("research_" + std::to_string(tab));
  }
  Away();
  Window(6, "PopupHospital", "hospital_empty"), Away();
  Window(7, "PopupHallOfAlliance", "hall_empty"), Away();
  Window(8, "PopupWall", "wall_whole"), Away();
  State(R"({"wall": {"durability": 300, "fireType": 3},
            "wounded": [[{"code": 50100101, "amount": 12000}, {"code": 50100201, "amount": 300}],
                        [{"code": 50100201, "amount": 6000}]],
            "supports": [{"_id": "m1", "state": 2, "kingdom": {"name": "Ada"},
                          "troops": [{"code": 50100101, "amount": 1200}]},
                         {"_id": "m2", "state": 2, "kingdom": {"name": "Bo of the Long Bridge"},
                          "troops": [{"code": 50100301, "amount": 800}]}]})");
  Window(6, "PopupHospital", "hospital_full"), Away();
  Window(7, "PopupHallOfAlliance", "hall_full"), Away();
  Window(8, "PopupWall", "wall_burning"), Away();
}

// Starts tasks of all kinds.
void Tour::Works() {
  Window(2, "PopupBuildingLevelUp", "before_building");
  ASSERT_TRUE(play.Tap("btnBuild"));
  ASSERT_TRUE(play.Until([&] { return !play.Sees("PopupBuildingLevelUp"); }));
  Window(103, "PopupTrainTroops", "before_training");
  ASSERT_TRUE(play.Tap("btnTroops[0]"));
  Look("promotable");
  ASSERT_TRUE(play.Tap("btnInfo"));
  Look("troop_info");
  ASSERT_TRUE(play.Tap("btnPromote"));
  Look("promotion");
  ASSERT_TRUE(play.Tap("btnPromoteCancel"));
  ASSERT_TRUE(play.Tap("btnTrain"));
  play.For(1);
  Away();
  Window(5, "PopupResearch", "before_research");
  ASSERT_TRUE(play.Tap("PopupResearch/imgIcon"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupResearchInfo"); }));
  Look("research_info");
  ASSERT_TRUE(play.Tap("btnResearch"));
  play.For(1);
  Away();
  Look("at_work", 2);
  Window(2, "PopupBuildingLevelUp", "while_building"), Away();
  Window(103, "PopupTrainTroops", "while_training"), Away();
  Window(5, "PopupResearch", "while_learning"), Away();
  for (int position : {2, 5, 103, 6})
    Window(position, "PopupBoost", "boost_" + std::to_string(position)), Away();
}

void Tour::Dialogs() {
  auto text = [](const char* key) { return Common::GetI2Text(key); };
  for (const char* name : {"PopupActionPoint", "PopupNeedGoldenHammer", "PopupRecovery",
                           "PopupServerMaintenance", "PopupServerReconnecting", "PopupBan",
                           "PopupReview", "PopupSuggest", "PopupArabNotice", "PopupVerisoul"})
    if (Class::FindByName(name) && Core::res()->HasPrefab(name))
      Visit(name, [&] { Core::ui()->Popup(name); });
  for (int tab : {0, 1, 2, 3})
    Visit("PopupResource", [&] {
      Core::ui()->Popup("PopupResource");
      ASSERT_TRUE(play.Tap("PopupResource/objTab[" + std::to_string(tab) + "]"));
    });
  Visit("PopupInsufficientResources", [] {
    Core::ui()->Popup<PopupInsufficientResources>()->SetData({90000000, 70000000, 0, 50000000}, {});
  });
  Visit("PopupDismissTroops",
        [] { Core::ui()->Popup<PopupDismissTroops>()->SetInfo(Make<TroopsData>(50100101, 19)); });
  Visit("PopupTimePackage", [&] { ASSERT_TRUE(play.Tap("NodePopupPackageIcon")); });
  Visit("PopupNeedItems", [] { Core::ui()->Popup<PopupNeedItems>()->SetInfo(10104029, 2); });
  Visit("PopupWallet", [] { Core::ui()->Popup<PopupWallet>()->Set({}); });
  Visit("PopupMessage_Icon", [&] {
    Core::ui()->Popup<PopupMessage_Icon>()->Confirm(text("WARNING"), text("demolish_msg"),
                                                    "Image/Icon/icon100_warning", {}, true);
  });
  Visit("PopupTextArea", [&] {
    Core::ui()->Popup<PopupTextArea>()->Show(text("ALLIANCE_DESC"), text("info_alliance_desc"), {});
  });
  Visit("PopupMessage", [&] {
    Core::ui()->Popup<PopupMessage>()->Confirm(text("WARNING"), text("error_insufficient_crystal"),
                                               {});
  });
  Visit("PopupMessage", [&] {
    Core::ui()->Popup<PopupMessage>()->Confirm(text("NOTICE"), text("demolish_msg"), {}, 1200);
  });
  Visit("PopupTextInput", [&] {
    Core::ui()->Popup<PopupTextInput>()->Show(text("ALLIANCE_NAME"), text("info_alliance_name"),
                                              {});
  });
  List<Ref<ItemData>> gains;
  for (int code : {10100001, 10100005, 10101013, 10102024, 10103002, 10104002}) {
    auto item = Make<ItemData>();
    item->code = code, item->amount = code % 7 * 1000 + 1;
    gains.Add(item);
    if (gains.Count() == 2 || gains.Count() == 6)
      Visit("PopupItemsGain", [&] {
        Core::ui()->Popup<PopupItemsGain>()->SetItems(gains, {});
        play.For(1.3);
      });
  }
  for (const Stop& stop : Stop::All()) Visit(stop.name, stop.open);
}

void Tour::Signs() {
  auto text = [](const char* key) { return Common::GetI2Text(key); };
  Core::ui()->AddNotice(text("internet_message"));
  Node* castle = KingdomControl::instance->FindSlot(1)->node();
  Core::ui()->TooltipDesc(castle, text("building_40100101"), text("building_desc_40100101"));
  Look("tooltip", 2);
  for (auto& over : FindAllActive<Over>()) over->Close();
  Core::ui()->Tooltip(castle, text("troop_50100101"), "Image/icon/icon140_battle",
                      {"HP: 100 + <color=#197830>50</color>", "ATK: 20"});
  Look("troop_tooltip", 2);
  for (auto& over : FindAllActive<Over>()) over->Close();
  Core::ui()->AddToast(text("COMING SOON"));
  Look("toast", 0.5);
  play.For(2.5);
  Core::ui()->AddErrorToast("max_level");
  Look("error", 0.5);
  play.For(2.5);
}

TEST_P(Tour, ShowsEveryTextWhole) {
  Enter();
  State(R"({"resources": [900000, 90000000, 900000, 12900000], "crystal": 24360,
    "items": {"10103001": 3, "10103002": 40, "10101013": 12, "10102001": 1, "10102011": 1, "10102024": 1, "10104002": 2},
    "researches": {"30101001": 3, "30101002": 5, "30101003": 1, "30101004": 1, "30102001": 2},
    "troops": {"50100101": 1200, "50100201": 300},
    "skills": {"10001": 2, "10008": 1, "10023": 1, "10029": 3, "10030": 1, "10031": 1, "10033": 1},
    "buildings": {
      "1": 20, "2": 16, "3": 15, "4": 12, "5": 16, "6": 15, "7": 15, "8": 15, "9": 15, "10": 15,
      "101": [40100202, 12], "102": [40100202, 16], "103": [40100201, 16], "104": [40100205, 12],
      "105": [40100203, 8], "106": [40100202, 25], "107": [40100204, 15]}})");
  play.Tell("alliance", Json::Parse(R"({"rank": 99})"));
  play.Tell("wallet");
  play.Tell("war", Json::Parse(R"({"phase": "begun", "fast": 1})"));
  play.For(4);
  if (Only().empty()) Edges(), Menus();
  Buildings();
  if (Only().empty()) Works(), Signs();
  Dialogs();
  EXPECT_GT(visits, 0) << "no screen is called " << Only();
}

// A language with long words on a narrow screen. With pictures, all others, too.
std::vector<Road> Roads() {
  const char* given = std::getenv("OSTRAVEL_TOUR_LANGUAGES");
  std::istringstream languages(given ? given : Looked() ? "en de ko ar" : "de");
  std::vector<Road> roads;
  for (std::string language; languages >> language;)
    for (int width : {1440, 1920, 2400})
      if (width == 1440 || Looked()) roads.push_back({language, width, 1080});
  return roads;
}

INSTANTIATE_TEST_SUITE_P(Screens, Tour, testing::ValuesIn(Roads()), [](auto& info) {
  std::string name = info.param.language + "_" + std::to_string(info.param.width);
  std::ranges::replace(name, '-', '_');
  return name;
});

}  // namespace ostravel
