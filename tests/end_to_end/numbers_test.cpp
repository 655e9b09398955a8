// Windows request exactly the number that a player has typed. A random player types, deletes, drags
// and taps while pushes change the available amounts. OSTRAVEL_SEED=number repeats a run,
// OSTRAVEL_STEPS=number sets its length.
#include <algorithm>
#include <random>

#include "alliance/popup_alliance.h"
#include "end_to_end/in_city.h"
#include "engine/draw/screen.h"
#include "engine/ui/widgets.h"
#include "harness/screen.h"
#include "kingdom/obj_building.h"
#include "kingdom/popup_resource.h"
#include "net/api_city.h"
#include "profile/panel_treasure.h"
#include "profile/popup_treasure.h"
#include "services/core.h"
#include "shop/popup_inventory.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/list_view.h"
#include "ui/number_field.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

// Drives amount windows with random input and checks the requests they send against the texts on
// screen. An Asking describes one window, and Try opens it, makes its requests fail so that it
// stays open, and then repeats rounds of Fiddle and Order. Fiddle types, drags, taps or pushes
// news, while Order reads the amount, item and price, taps the button and compares them with the
// new requests. The random choices made here come from one seeded generator, so the order of calls
// to Any decides the course of a run.
struct Asking {
  const char* window;
  std::function<void()> open;
  const char *button, *path;            // the button, and the path of its request
  // An empty text name switches off its lookup; without a thing, the item's name isn't compared.
  const char *thing = "", *price = "";  // texts that show the item and its price
  int JDItem::*cost = nullptr;          // price of one
  std::vector<int> piles = {};          // items whose amount pushes change
};

// The building whose upgrade gives PopupBoost a task to speed up.
constexpr int kFarm = 2;

class Numbers : public InCity {
 protected:
  void SetUp() override {
    InCity::SetUp();
    play.Tell("quiet");
    const char* number = std::getenv("OSTRAVEL_SEED");
    // Without the variable the seed is 1, so ordinary runs make the same choices.
    chance.seed(number ? unsigned(std::atoi(number)) : 1);
  }
  void TearDown() override { play.Tell("calm"); }

  // Gives 0 to n - 1, so n must be above zero. Callers picking from a list check first that it
  // isn't empty.
  int Any(int n) { return int(chance() % unsigned(n)); }
  // Makes one to three digits. Leading zeros are possible, so "007" and "0" get typed too.
  std::string Digits() {
    std::string digits;
    for (int i = Any(3); i >= 0; i--) digits += char('0' + Any(10));
    return digits;
  }

  // --- the window's contents
  static Node* Part(Node* window, std::string_view name) {
    // Keeps the first match of the walk; null means that the window has no such part.
    Node* found = nullptr;
    window->WalkHereAndBelow(false, [&](Node* node) {
      if (!found && node->name == name) found = node;
      return !found;
    });
    return found;
  }
  static std::string Words(Node* window, std::string_view name) {
    Node* part = name.empty() ? nullptr : Part(window, name);
    return part ? part->Get<Text>()->text() : "";
  }
  // A part is in reach only if the topmost node under its centre is the part itself or lies below
  // it. A button covered by another window therefore doesn't count, and neither does a missing
  // one.
  static bool IsInReach(Node* part) {
    if (!part) return false;
    const auto under = pointer::Under(Screen::ToPixels(part->WorldRect().center()));
    return !under.empty() && under[0]->IsSameOrBelow(part);
  }
  // A number field that can be tapped, and its row or window.
  std::pair<Ptr<Input>, Ptr<Node>> AnyField(const Asking& asking) {
    std::vector<Ptr<Input>> fields;
    Node* window = play.Find(asking.window);
    if (window)
      for (auto& field : window->AllHereOrBelow<Input>())
        if (IsInReach(field->node())) fields.push_back(field);
    if (fields.empty()) return {};
    auto field = fields[size_t(Any(int(fields.size())))];
    // A field in a list row is paired with that row, so that later lookups find this row's button
    // and not a neighbour's. An Item above the window itself is rejected, and the window is used
    // instead.
    auto* row = field->node()->HereOrAbove<Item>();
    return {field, row && row->node()->IsSameOrBelow(window) ? row->node() : window};
  }

  // --- the player's actions
  void Finger(Node* part) {
    // The point is taken once, so the release lands where the press did even if the part moves in
    // between.
    const Vec2 at = Screen::ToPixels(part->WorldRect().center());
    pointer::QueuePress(0, at);
    play.For(0.05);
    pointer::QueueRelease(0, at);
    play.For(0.05);
  }
  void Drag(Slider& slider) {
    const Rect track = slider.node()->WorldRect();
    pointer::QueuePress(0, Screen::ToPixels(slider.handle->WorldRect().center()));
    play.For(0.05);
    for (int i = 0; i < 3; i++) {
      // Picks a whole percentage of the track, both ends included: 25 gives x plus a quarter of
      // the width.
      const Vec2 at{track.x + track.w * float(Any(101)) / 100, track.center().y};
      pointer::QueueMove(0, Screen::ToPixels(at));
      play.For(0.05);
    }
    pointer::QueueRelease(0, pointer::Position());
    play.For(0.05);
  }
  void News(const Asking& asking) {
    EventManager::TriggerEvent("s/task/update", "s/task/update", Json::Object());  // a member helps
    if (asking.piles.empty()) return;
    const int code = asking.piles[size_t(Any(int(asking.piles.size())))];
    // One time in four the pile drops to 0; otherwise it becomes 0 to 299, so an amount already
    // typed can exceed what is left.
    auto items = Json::Object().Set(std::to_string(code), Any(4) ? Any(300) : 0);
    play.Tell("state", Json::Object().Set("items", items));
  }
  void Fiddle(const Asking& asking) {
    auto [field, place] = AnyField(asking);
    if (!field) return News(asking);
    // Typing takes three of the seven cases, the others one each.
    switch (Any(7)) {
      case 0:
      case 1:
      case 2:
        if (!field->focused()) Finger(field->node());
        // The tap lets frames pass, in which the field can disappear or fail to get focus, so both
        // are checked again.
        if (field && field->focused()) field->Type(Digits());
        break;
      case 3:
        if (field->focused()) field->Backspace();
        break;
      case 4:
        // Drags the first slider that is enabled and in reach, then leaves; with none, the turn
        // does nothing.
        for (auto& slider : place->AllHereOrBelow<Slider>())
          if (slider->AcceptsTouches() && IsInReach(slider->handle.get())) return Drag(*slider);
        break;
      case 5: {
        const char* buttons[] = {"btnMinus", "btnPlus", "btnMax"};
        Node* button = Part(place.get(), buttons[Any(3)]);
        if (IsInReach(button)) Finger(button);
        break;
      }
      default:
        News(asking);
    }
  }

  Json Heard(const char* path) { return play.Tell("requests", Json::Object().Set("path", path)); }
  // Taps the button, and compares its requests with what was shown. Returns their number.
  int Order(const Asking& asking, Input& field, Node* place) {
    Node* button = Part(place, asking.button);
    if (!IsInReach(button)) return 0;
    const int before = Heard(asking.path).Count();
    const int64_t amount = ParseAmount(field.text());
    const std::string thing = Words(place, asking.thing);
    const int64_t price = ParseAmount(Words(place, asking.price));
    Finger(button);
    play.For(0.3);
    // Some orders may ask for confirmation first; the request is counted after the answer.
    if (play.Sees("PopupMessage")) play.Tap("PopupMessage/btnYes");
    play.For(0.2);
    const Json heard = Heard(asking.path);
    // Earlier requests to the same path stay in the list, so only those from index before onwards
    // belong to this tap.
    for (int i = before; i < heard.Count(); i++) {
      const Json order = heard[i]["ask"];
      EXPECT_EQ(order["amount"].Long(), amount) << thing;
      auto row = Table::GetItemByCode(order["code"].Int());
      if (*asking.thing) {
        EXPECT_EQ(Core::res()->GetItemName(row), thing);
      }
      if (asking.cost) {
        // The shown price must be the total: at 50 each, an amount of 12 must show 600. The 64-bit
        // amount keeps the product from overflowing an int.
        EXPECT_EQ((*row).*asking.cost * amount, price) << thing;
      }
    }
    return heard.Count() - before;
  }

  void Try(const Asking& asking) {
    SCOPED_TRACE(asking.window);
    Core::ui()->ClearPopups();
    play.For(0.5);
    asking.open();
    // Opening can take several frames, so this waits for a field that can really be tapped. On a
    // timeout the assertion leaves Try.
    ASSERT_TRUE(play.Until([&] { return bool(AnyField(asking).first); }));
    play.For(1);
    // Refuses everything, so that the window stays open.
    play.Answer(asking.path, "refuse", Json::Parse(R"({"code": "busy"})"), 100000);
    const char* number = std::getenv("OSTRAVEL_STEPS");
    int orders = 0;
    // Runs 12 steps by default and stops at the first failure, which keeps the failing state last
    // in the run.
    for (int step = number ? std::atoi(number) : 12; step > 0 && !HasFailure(); step--) {
      for (int i = Any(4); i >= 0; i--) Fiddle(asking);
      // Half of the rounds tap almost at once, while the window may still be changing. A request
      // isn't required then, but one that is sent must match the texts.
      play.For(Any(2) ? 0.05 : 0.8);
      auto [field, place] = AnyField(asking);
      if (!field) continue;
      if (field->focused()) play.Picture(std::string("numbers_") + asking.window);
      orders += Order(asking, *field, place.get());
      // Order lets time pass, so the field may be gone or hidden by now.
      if (!field || !field->node()->ActiveInTree()) continue;
      // After a second, the player must have seen the amount.
      play.For(1);
      Node* button = Part(place.get(), asking.button);
      // Decided before the tap: a reachable button with an amount above zero must send exactly one
      // request, anything else none.
      const bool can = IsInReach(button) && ParseAmount(field->text()) > 0;
      const int more = Order(asking, *field, place.get());
      EXPECT_EQ(more, can ? 1 : 0) << field->text();
      orders += more;
    }
    // Guards against a run that passes because hardly anything was ordered. At one request per
    // tap, a step gives at most two, so OSTRAVEL_STEPS needs to be at least 3.
    EXPECT_GT(orders, 5);
    play.Tell("calm");
  }

  // The standard fixes this generator's sequence for a given seed, and Any takes plain remainders
  // of it, so a seed gives the same numbers with any standard library.
  std::mt19937 chance;

  // The closure keeps the pointer and not the text, so window must outlive it, as a string literal
  // does.
  static std::function<void()> City(const char* window, int position) {
    return [=] { CityWindow::Open(window, position); };
  }
};

TEST_F(Numbers, AreRequestedAsShown) {
  // Large stocks leave room for many amounts. Items 10101014 and 10103002 are pushed later but
  // missing here, so a push can also bring in a new pile.
  State(R"({"crystal": 900000, "resources": [90000000, 90000000, 90000000, 90000000],
            "buildings": {"1": 20, "2": 12, "5": 16, "8": 9, "103": [40100201, 16]},
            "items": {"10101013": 40, "10101016": 7, "10103001": 90, "10103011": 12,
                      "10501001": 1, "10104028": 120}})");
  const Asking windows[] = {
      {"PopupShop", City("PopupShop", 9), "btnBuy", "/kingdom/shop/items/buy",
       "txtSelectedItemName", "txtCost", &JDItem::cost},
      {"PopupTrainTroops", City("PopupTrainTroops", 103), "btnTrain", "/kingdom/barrack/train"},
      {"PopupInventory",
       [] { Core::ui()->Open<PopupInventory>(); },
       "btnUse2",
       "/item/use",
       "txtSelectedItemName",
       "",
       nullptr,
       {10101013, 10101016, 10101014}},
      {"PopupResource",
       [] { Core::ui()->Open<PopupResource>()->SetData(0); },
       "objBtnUse",
       "/item/use",
       "txtTitle",
       "",
       nullptr,
       {10101013, 10101016, 10101014}},
      {"PopupBoost",
       [&] {
         // The boost window needs a running task, so an upgrade is started and awaited before it
         // opens.
         APIService::UpgradeBuilding(kFarm, 0, At(kFarm)->level);
         play.Until([] { return bool(Data()->GetBuildTask(kFarm)); });
         CityWindow::Open("PopupBoost", kFarm);
       },
       "objBtnUse",
       "/kingdom/task/speedup",
       "txtTitle",
       "",
       nullptr,
       {10103001, 10103011, 10103002}},
      {"PopupTreasureExchange",
       [&] {
         auto panel = Core::ui()->Open<PopupTreasure>()->panelTreasure;
         play.For(1.5);
         // The exchange window is reached through the first treasure's info window, so the list
         // needs time to fill before the selection.
         panel->lstItems->Select(0);
         play.Tap("PopupTreasureInfo/btnCharge");
       },
       "btnExchange",
       "/kingdom/treasure/exchange",
       "",
       "",
       nullptr,
       {10104028}}};
  for (const Asking& asking : windows) Try(asking);
}

TEST_F(Numbers, AreBoughtAsShownInTheAllianceShop) {
  play.Tell("alliance", Json::Parse(R"({"rank": 4, "full": true})"));
  // The alliance arrives some time after the request for it, and the shop windows are opened only
  // once it is there.
  ASSERT_TRUE(play.Until([] { return bool(Data()->kingdom->alliance); }));
  auto shelf = [&](const char* entry) {
    // The entry is captured by value because the closure runs after shelf has returned.
    return [this, entry] {
      auto window = Core::ui()->Open<PopupAlliance>();
      ASSERT_TRUE(play.Until([&] { return window->mode != PopupAlliance::Mode::none; }));
      // The position is looked up by the entry's name, so reordering the menu doesn't break the
      // test.
      window->lstSide->Select(window->MENU_LIST[0].IndexOf(entry));
    };
  };
  Try({"PanelAllyShop", shelf("ALLIANCE_SHOP"), "btnBuy", "/alliance/shop/buy",
       "txtSelectedItemName", "txtNeedAP", &JDItem::ap_2});
  // This shelf is checked against another price column than the one above, ap_1 instead of ap_2.
  Try({"PanelAllyShopSupply", shelf("ALLIANCE_SHOP_SUPPLY"), "btnBuy", "/alliance/shop/supply",
       "txtSelectedItemName", "txtNeedAP", &JDItem::ap_1});
}

}  // namespace
}  // namespace ostravel
