// Everything is paid once, also when the reply is lost or invalid. Then the window shows the result
// without a tap.
#include "end_to_end/on_map.h"
#include "harness/screen.h"
#include "profile/panel_treasure.h"
#include "profile/popup_kingdom_profile.h"
#include "profile/popup_mastery.h"
#include "profile/popup_skin.h"
#include "profile/popup_treasure.h"
#include "profile/popup_treasure_exchange.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/list_view.h"
#include "ui/popup_text_input.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

struct PaidOnce : OnMap {
  void Mastery() {
    auto window = Core::ui()->Open<PopupMastery>();
    window->SetMastery(Data()->kingdom->_id);
    play.For(1);
    window->OpenMastery(11);
  }
  void Shards() {
    auto panel = Core::ui()->Open<PopupTreasure>()->panelTreasure;
    play.For(1.5);
    panel->lstItems->Select(0);
    if (!play.Tap("PopupTreasureInfo/btnCharge")) return;
    harness::Type(*Core::ui()->Get<PopupTreasureExchange>()->inputField, "2");
  }
  void Skins() {
    Core::ui()->Open<PopupSkin>()->Set(Castle(), 3);
    play.Until([&] { return play.Sees("panelEnchantSkin/NodeItem"); });
    play.Tap("panelEnchantSkin/btnSelect");
  }
  void Name() {
    Core::ui()->Open<PopupKingdomProfile>();
    if (!play.Tap("panelKingdom/btnChangeName")) return;
    play.For(0.5);
    UI::SetText(Core::ui()->Get<PopupTextInput>()->txtInput, "Aldric " + std::to_string(++names));
  }
  std::string Shown(const List<const char*>& texts) {
    std::string all;
    for (const char* text : texts) all += play.TextOf(text) + "; ";
    return all;
  }
  // Waits until no request is pending.
  bool Settles() {
    auto isCalm = [] {
      const auto all = FindAllActive<UI>();
      return std::none_of(all.begin(), all.end(), [](auto& one) { return one->IsLoading(); });
    };
    play.Until(isCalm);
    play.For(1);
    const bool settles = play.Until(isCalm);
    play.For(0.3);
    return settles;
  }
  int names = 0;
};

TEST_F(PaidOnce, ShowsTheResult) {
  State(R"({"lord": {"point": 7}, "crystal": 5000,
            "items": {"10501001": 1, "10104028": 12, "10704001": 1, "10104137": 900000}})");
  harness::AllowFailure("many");
  const struct {
    const char* path;
    std::string how;
    void (PaidOnce::*open)();
    List<std::string> taps;
    List<const char*> texts;
  } orders[] = {{"/lord/mastery/train",
                 "unheard",
                 &PaidOnce::Mastery,
                 {"NodeMastery_001", "panelMasteryTooltip/btnGet"},
                 {"PopupMastery/txtPoint", "NodeMastery_001/txtValue"}},
                {"/kingdom/treasure/exchange",
                 "unheard",
                 &PaidOnce::Shards,
                 {"PopupTreasureExchange/btnExchange"},
                 {"PopupTreasureInfo/txtPiece"}},
                {"/kingdom/profile/change/name",
                 R"({"profile": {"kill": "many"}})",
                 &PaidOnce::Name,
                 {"PopupTextInput/btnNeedCrystal"},
                 {"panelKingdom/txtName"}},
                {"/item/enchant/skin",
                 "unheard",
                 &PaidOnce::Skins,
                 {"panelEnchantSkin/btnEnchant"},
                 {"panelEnchantSkin/txtHaveDsa", "txtNeedDsa", "txtAfter"}}};
  for (const auto& order : orders) {
    SCOPED_TRACE(order.path);
    auto open = [&] {
      Core::ui()->ClearPopups();
      play.For(0.7);
      (this->*order.open)();
      EXPECT_TRUE(Settles());
    };
    open();
    const std::string before = Shown(order.texts);
    const Json members = Json::Parse(order.how);
    members ? play.Answer(order.path, "members", members)
            : play.Answer(order.path, order.how, true);
    for (const auto& button : order.taps) ASSERT_TRUE(play.Tap(button)) << button;
    play.TapAtOnce(order.taps.back());
    EXPECT_TRUE(play.Until([&] { return Shown(order.texts) != before; }));
    EXPECT_TRUE(Settles());
    const std::string shown = Shown(order.texts);
    play.Picture(std::string("paid") + order.path[1] + order.how[0]);
    open();
    EXPECT_EQ(shown, Shown(order.texts));
    EXPECT_EQ(play.Tell("requests", Json::Object().Set("path", order.path)).Count(), 1);
  }
}

}  // namespace
}  // namespace ostravel
