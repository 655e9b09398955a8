// On a bad connection, each request is carried out once, and the player sees the result.
#include "contest/popup_change_tax_rate.h"
#include "contest/popup_medal_shop.h"
#include "contest/popup_ruler.h"
#include "contest/popup_shrine_info.h"
#include "end_to_end/on_map.h"
#include "field/field_control.h"
#include "field/field_menu.h"
#include "field/grid.h"
#include "field/popup_bookmark.h"
#include "field/popup_monster_invasion.h"
#include "field/popup_move_kingdom.h"
#include "field/popup_world_map.h"
#include "harness/screen.h"
#include "march/popup_ally_battle_info.h"
#include "march/popup_field_march.h"
#include "net/api_alliance_work.h"
#include "net/api_worlds.h"
#include "services/core.h"
#include "social/popup_chat.h"
#include "social/popup_location_share.h"
#include "social/popup_mail.h"
#include "social/popup_messenger_scroll.h"
#include "state/alliance_records.h"
#include "state/alliance_state.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/mail_codes.h"
#include "state/social_state.h"
#include "ui/menu_rows.h"
#include "ui/popup_toast.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

struct Once : OnMap {
  Once() { isAlone = true; }
  struct Deed {
    const char* path;
    std::function<void()> open;
    List<const char*> taps;
    std::function<bool()> seen;  // whether the result is visible without another tap
    const char* refused = "unknown";
  };
  int Heard(const std::string& path) {
    return play.Tell("requests", Json::Object().Set("path", path)).Count();
  }
  std::string Name(const Deed& deed, const char* how) {
    std::string name = std::string("once") + deed.path + "_" + how;
    std::replace(name.begin(), name.end(), '/', '_');
    return name;
  }
  void Tap(const Deed& deed) {
    for (const char* button : deed.taps) {
      EXPECT_TRUE(play.Tap(button)) << button;
      play.For(0.3);
    }
  }
  static bool Waits() {
    auto all = FindAllActive<UI>();
    return std::any_of(all.begin(), all.end(), [](auto& one) { return one->IsLoading(); });
  }
  void Refused(const Deed& deed) {
    SCOPED_TRACE(std::string(deed.path) + " refused");
    play.Answer(deed.path, "refuse", Json::Object().Set("code", deed.refused));
    deed.open();
    Tap(deed);
    EXPECT_TRUE(play.Until([&] { return !Waits(); }, 5)) << "waits for good";
    play.For(1);
    EXPECT_FALSE(deed.seen());
    play.Picture(Name(deed, "refused"));
    Core::ui()->ClearPopups();
    play.For(1);
  }
  void Unheard(const Deed& deed) {
    SCOPED_TRACE(std::string(deed.path) + " unheard");
    deed.open();
    const int before = Heard(deed.path);
    play.Answer(deed.path, "unheard", true);
    Tap(deed);
    play.Picture(Name(deed, "waits"));
    EXPECT_TRUE(play.Until(deed.seen, 5)) << "the player doesn't see it";
    EXPECT_TRUE(play.Until([&] { return !Waits(); }, 5)) << "waits for good";
    play.For(1);
    play.Picture(Name(deed, "unheard"));
    EXPECT_EQ(Heard(deed.path), before + 1);
    Core::ui()->ClearPopups();
    play.For(1);
  }
  // Closes the window before the reply comes, opens it and taps again.
  void Late(const Deed& deed) {
    SCOPED_TRACE(std::string(deed.path) + " late");
    deed.open();
    const int before = Heard(deed.path);
    play.Answer(deed.path, "held", true);
    Tap(deed);
    play.For(4);
    play.Picture(Name(deed, "late"));
    Core::ui()->ClearPopups();
    play.For(1);
    deed.open();
    for (const char* button : deed.taps) play.TapAtOnce(button);
    play.Tell("calm");
    EXPECT_TRUE(play.Until(deed.seen, 5)) << "the player doesn't see it";
    EXPECT_TRUE(play.Until([&] { return !Waits(); }, 5)) << "waits for good";
    play.For(1);
    play.Picture(Name(deed, "answered"));
    EXPECT_EQ(Heard(deed.path), before + 1);
    Core::ui()->ClearPopups();
    play.For(1);
  }
  static List<Ref<BookmarkData>>& Marks() { return Data()->kingdom->bookmarks; }
};

TEST_F(Once, AddsABookmark) {
  auto menu = [&] {
    FieldMenu::instance->Hide();
    TapObject(Castle());
    play.For(0.6);
  };
  const Deed add{
      "/kingdom/bookmark/add", menu, {"menu/btnBookmark", "PopupBookmarkAdd/btnAdd"}, [&] {
        return Marks().Count() == 1 && play.Sees("menu/goBookmark");
      }};
  const Deed remove{
      "/kingdom/bookmark/remove",
      [] { Core::ui()->Open<PopupBookmark>(); },
      {"NodeBookmark/btnRemove"},
      [&] { return Marks().empty() && play.Sees("PopupBookmark") && !play.Sees("NodeBookmark"); }};
  Refused(add);
  Unheard(add);
  Refused(remove);
  Unheard(remove);
  Late(add);
  Late(remove);
}

// On a slow connection, the second bookmark is removed before the first is gone.
TEST_F(Once, RemovesBookmarksOneByOne) {
  for (int i = 1; i <= 3; i++) APIService::BookmarkAdd("Inn", {1, 100, 100 + i}, 1);
  ASSERT_TRUE(play.Until([] { return Marks().Count() == 3; }));
  const Ref<BookmarkData> second = Marks()[1];  // any, as their order may differ
  auto window = Core::ui()->Open<PopupBookmark>();
  play.For(1);
  play.Answer("/kingdom/bookmark/remove", "late", 100, 2);
  for (int i : {0, 2}) {
    harness::Tap(*window->lstBookmark->Get<NodeBookmark>(i)->btnRemove);
    play.For(0.3);
  }
  ASSERT_TRUE(play.Until([] { return Marks().Count() == 1; }));
  EXPECT_EQ(window->lstBookmark->GetCount(), 1);
  EXPECT_EQ(window->lstBookmark->GetFirst()->GetData<BookmarkData>()->loc, second->loc);
}

TEST_F(Once, MovesTheCastle) {
  State(R"({"items": {"10104002": 5}})");
  auto loc = Data()->kingdom->loc;
  const Deed move{"/field/teleport",
                  [&] {
                    loc = Data()->kingdom->loc;
                    auto move = Core::ui()->Open<PopupMoveKingdom>();
                    move->SetTeleportType(0);
                    for (int x = loc[1] + 5; !move->goArea->IsMovable() && x < loc[1] + 60; x++) {
                      FieldControl::instance->SetGrid({float(x), float(loc[2])});
                      play.For(0.2);
                    }
                  },
                  {"PopupMoveKingdom/btnTeleport", "PopupMessage/btnYes"},
                  [&] {
                    return Data()->kingdom->loc != loc && Castle() &&
                           Castle()->loc == Data()->kingdom->loc && !play.Sees("PopupMoveKingdom");
                  }};
  Refused(move);
  Unheard(move);
}

TEST_F(Once, SavesAPreset) {
  State(R"({"troops": {"50100101": 300, "50100302": 200}})");
  auto field = Nearest([](auto& fo) { return fo.code == 20100101 && !fo.IsOccupied(); });
  const Deed save{
      "/field/march/save",
      [&] {
        Core::ui()->Open<PopupFieldMarch>()->Set(field, false);
        ASSERT_TRUE(play.Until([] { return Find<PopupFieldMarch>()->march["result"].Bool(); }));
        play.For(0.5);
      },
      {"PopupFieldMarch/objTabText[0]", "PopupFieldMarch/btnSave"},
      [&] { return Find<PopupFieldMarch>() && !Find<PopupFieldMarch>()->saveTroops[0].empty(); }};
  Refused(save);
  Unheard(save);
  Late(save);
}

TEST_F(Once, SharesAPlace) {
  const Deed share{"/chat/new",
                   [&] { Core::ui()->Open<PopupLocationShare>()->SetInfo(Castle()); },
                   {"lstChannels/txtName", "PopupLocationShare/btnShare"},
                   [&] { return !play.Sees("PopupLocationShare"); }};
  Refused(share);
  Unheard(share);
  const auto& said = SessionState<SocialState>()->GetChatLogs("w1");
  EXPECT_EQ(std::count_if(said.begin(), said.end(),
                          [](auto& one) { return Data()->IsMyKingdom(one->fromId); }),
            1);
}

TEST_F(Once, ChangesAnAlliancesSettings) {
  State(R"({"items": {"10104082": 500}})");
  play.Tell("alliance", Json::Parse(R"({"rank": 99})"));
  play.Tell("crown");
  ASSERT_TRUE(play.Until([] { return Data()->IsKing(); }));
  auto council = Shrine(101, "rest");
  int rate = 0;
  const Deed tax{
      "/shrine/tax/change",
      [&] {
        Core::ui()->Open<PopupShrineInfo>()->SetInfo(council);
        ASSERT_TRUE(play.Until([] { return bool(Find<PopupShrineInfo>()->data); }));
        play.For(0.5);
        rate = Find<PopupShrineInfo>()->GetTaxRate();
        Core::ui()->Open<PopupChangeTaxRate>();
        play.For(0.5);
      },
      {"PopupChangeTaxRate/btnPlus", "PopupChangeTaxRate/btnConfirm"},
      [&] { return play.Sees("PopupShrineInfo") && Find<PopupShrineInfo>()->GetTaxRate() > rate; }};
  Refused(tax);
  Unheard(tax);
  Late(tax);
  int choice = 2;
  const Deed limit{"/shrine/setLimitPower",
                   [&] {
                     auto window = Core::ui()->Open<PopupRuler>();
                     play.For(0.5);
                     window->popupBase->SetSelectTabIdx(PopupRuler::kPowerLimit);
                     ASSERT_TRUE(play.Until([&] { return !window->IsLoading(); }));
                     play.For(0.5);
                   },
                   {"PopupRuler/nodeConditions[2]", "PopupRuler/btnChange"},
                   [&] {
                     auto w = Find<PopupRuler>();
                     return w && w->limitPowerIdx == choice &&
                            w->popupBase->GetSelectTabIdx() == PopupRuler::kPowerLimit;
                   }};
  Refused(limit);
  Unheard(limit);
  Deed other = limit;  // chooses another limit, since the current one can't be chosen again
  choice = 3;
  other.taps[0] = "PopupRuler/nodeConditions[3]";
  Late(other);
}

TEST_F(Once, SendsMail) {
  State(R"({"items": {"10104150": 3}})");
  auto scrolls = [] { return Data()->GetNumItem(10104150); };
  const Deed scroll{"/item/use",
                    [&] {
                      Core::ui()->Popup<PopupMessengerScroll>();
                      play.For(0.5);
                      Find<PopupMessengerScroll>()->txtContent->SetText("Wheat for all");
                      play.For(0.1);
                    },
                    {"PopupMessengerScroll/btnSend"},
                    [&] {
                      return scrolls() == 2 &&
                             (!Find<PopupMessengerScroll>() ||
                              Find<PopupMessengerScroll>()->txtContent->text().empty());
                    }};
  Refused(scroll);
  Unheard(scroll);
  State(R"({"items": {"10104150": 3}})");
  Late(scroll);
  play.Tell("mails", Json::Parse(R"({"kinds": ["letter", "letter", "stage", "welcome"]})"));
  auto box = [&](int tab) {
    return [&, tab] {
      Core::ui()->Open<PopupMail>();
      ASSERT_TRUE(play.Until([] { return Find<PopupMail>()->lstTab->selectedIndex >= 0; }));
      play.For(0.5);
      Find<PopupMail>()->lstTab->Select(tab);
      ASSERT_TRUE(play.Until(
          [&] { return !Find<PopupMail>()->IsLoading() && Find<PopupMail>()->currentMailData; }));
      play.For(0.5);
    };
  };
  int letters = 0;
  auto first = [&] { return Find<PopupMail>() ? Find<PopupMail>()->mailList.Count() : -1; };
  const Deed away{
      "/mail/delete",
      [&] {
        box(0)();
        letters = first();
      },
      {"PopupMail/btnDelete"},
      [&] { return first() == letters - 1 && Find<PopupMail>()->lstTab->selectedIndex == 0; }};
  Refused(away);
  Unheard(away);
  Late(away);
  const Deed star{"/mail/like", box(0), {"PanelMailTitle/btnFavorite"}, [&] {
                    return play.Sees("PanelMailTitle/goStar");
                  }};
  Refused(star);
  Unheard(star);
  const Deed claim{"/mail/claim/items", box(3), {"PanelMailClaimItems/btnClaim"}, [&] {
                     return play.Sees("PanelMailClaimItems/goClaimed");
                   }};
  Refused(claim);
  Unheard(claim);
  const Deed all{"/mail/claim/all", box(0), {"PopupMail/btnReadAll"}, [&] {
                   return Find<PopupMail>() && !Find<PopupMail>()->mailList.empty() &&
                          Find<PopupMail>()->mailList.back()->status == Consts::MailStatus::read;
                 }};
  Unheard(all);
}

// The window refetches every few seconds, which must not discard the pending reply.
TEST_F(Once, ShowsARallyThoughEachReplyIsLate) {
  State(R"({"alliance": true})");
  ASSERT_TRUE(play.Until([] { return bool(Data()->kingdom->alliance); }));
  APIService::AllianceBattleList();
  auto& battles = SessionState<AllianceState>()->allianceBattles;
  ASSERT_TRUE(play.Until([&] { return !battles.empty(); }));
  play.Answer("/alliance/battle/info", "late", 700, 99);  // for some seconds of game time
  Core::ui()->Open<PopupAllyBattleInfo>()->SetInfo(battles[0]->_id);
  EXPECT_TRUE(play.Until(
      [] { return Find<PopupAllyBattleInfo>() && Find<PopupAllyBattleInfo>()->data; }, 5));
}

TEST_F(Once, StartsAMonsterInvasion) {
  State(R"({"alliance": true})");
  play.Tell("alliance", Json::Parse(R"({"rank": 99})"));
  auto fort = Near(20100201);
  ASSERT_TRUE(fort);
  const Deed begin{"/field/monsterinvade/start",
                   [&] {
                     Core::ui()->Open<PopupMonsterInvasion>()->Set(fort);
                     play.For(0.5);
                   },
                   {"PopupMonsterInvasion/btnLimit[0]"},
                   [&] { return !play.Sees("PopupMonsterInvasion"); }};
  Refused(begin);
  Unheard(begin);
}

// Some windows send several queries, and others refetch after a refusal.
TEST_F(Once, ShowsTheReasonOfARefusalOnce) {
  State(R"({"troops": {"50100101": 300}})");
  auto field = Nearest([](auto& fo) { return fo.code == 20100101 && !fo.IsOccupied(); });
  Core::ui()->Open<PopupFieldMarch>()->Set(field, false);
  ASSERT_TRUE(play.Until([] { return Find<PopupFieldMarch>()->GetTroopsSelect() > 0; }));
  play.For(1);
  const std::function<void()> deeds[] = {
      [&] { play.TapAtOnce("PopupFieldMarch/btnMarch"); },
      [] { Core::ui()->Open<PopupChat>(); },
      [] { Core::ui()->Open<PopupWorldMap>(); },
  };
  for (auto& ask : deeds) {
    play.Answer("*", "refuse", Json::Object().Set("code", "protected_site"), 9);
    ask();
    ASSERT_TRUE(play.Until([] { return !FindAllActive<PopupError>().empty(); }, 5));
    play.For(2);
    EXPECT_EQ(FindAllActive<PopupError>().Count(), 1) << &ask - deeds;
    play.Tell("calm");
    Core::ui()->ClearPopups();
    ASSERT_TRUE(play.Until([] { return FindAllActive<PopupError>().empty(); }, 5));
  }
}

}  // namespace
}  // namespace ostravel
