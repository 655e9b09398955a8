// Quests and events: the next goal, and its reward.
#include "end_to_end/in_city.h"
#include "end_to_end/tour.h"
#include "engine/draw/screen.h"
#include "engine/draw/typeset.h"
#include "field/field_control.h"
#include "field/grid.h"
#include "hud/panel_bottom.h"
#include "kingdom/obj_building.h"
#include "net/api_quest.h"
#include "profile/popup_treasure.h"
#include "quest/node_quest.h"
#include "quest/panel_chest.h"
#include "quest/panel_quest_event.h"
#include "quest/panel_quest_main.h"
#include "quest/popup_bonus_reward.h"
#include "quest/popup_event_personal_ranking.h"
#include "quest/popup_gathering_event.h"
#include "quest/popup_quest.h"
#include "quest/popup_roulette.h"
#include "quest/popup_th_items.h"
#include "quest/popup_treasure_hunt.h"
#include "quest/popup_treasure_hunt_platinum.h"
#include "quest/quest_jump.h"
#include "services/core.h"
#include "shop/node_popup_package_icon.h"
#include "shop/package_codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/quest_codes.h"
#include "state/shop_records.h"
#include "state/shop_state.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

const Stop quests{"PopupQuest", [] { Core::ui()->Popup<PopupQuest>(); }};
const Stop daily{"PopupQuest", [] { Core::ui()->Popup<PopupQuest>()->SetDailyQuest(); }};
const Stop events{"PopupQuest", [] { Core::ui()->Popup<PopupQuest>()->SetEventCode(602); }};
const Stop season{"PopupQuest", [] { Core::ui()->Popup<PopupQuest>()->SetEventCode(0); }};
const Stop feast{"PopupGatheringEvent", [] {
                   Core::ui()->Popup<PopupGatheringEvent>()->SetGatherEventCode(
                       Consts::EventMastCode::christmas_piece);
                 }};
const Stop gifts{"PopupBonusReward", [] { Core::ui()->Popup<PopupBonusReward>(); }};
const Stop hunt{"PopupTreasureHunt", [] { Core::ui()->Popup<PopupTreasureHunt>(); }};
const Stop diligent{"PopupTHBonusItem", [] {
                      Core::ui()->Popup<PopupTHBonusItem>()->SetData({1, 1, 0, 0, 0}, 10101013, 24);
                    }};
const Stop wheel{"PopupRoulette", [] { Core::ui()->Popup<PopupRoulette>(); }};

struct Quests : InCity {
  Ptr<PopupQuest> OpenAt(int tab) {
    auto quests = Core::ui()->Popup<PopupQuest>();
    quests->selectedTabIndex = tab;
    play.For(1.5);
    return quests;
  }
  void Go(int type) {
    auto quest = Make<QuestData>();
    quest->questType = type;
    QuestJump::To(quest);
  }
};

}  // namespace

TEST_F(Quests, GiveTheirRewardsAtOnce) {
  auto quests = OpenAt(0);
  State(R"({"buildings": {"101": [40100202, 2], "102": [40100201, 3], "3": 4, "10": 2}})");
  auto story = Core::ui()->Get<PanelQuestMain>()->nodeMainQuest;
  ASSERT_TRUE(play.Until([&] { return story->btnClaim->ActiveInTree(); }));
  play.For(0.5);
  play.Picture("quest_main");
  ASSERT_TRUE(play.Tap("objPanel/btnClaim"));
  play.For(0.35);
  play.Picture("quest_claimed");
  play.For(1.5);
  play.Picture("quest_next");
  for (int tab : {1, 2, 3, 4}) {
    quests->tab->lstTab->Select(tab);
    play.For(1.5);
    play.Picture("quest_tab" + std::to_string(tab));
  }
}

// Barracks and farm don't exist yet, so "Go" must lead to a free plot.
TEST_F(Quests, LeadToTheFirstPlot) {
  for (int type : {Consts::QuestType::train, Consts::QuestType::harvest}) {
    Go(type);
    EXPECT_TRUE(play.Until([&] { return play.Sees("PopupGround"); })) << type;
    play.Picture("first_building" + std::to_string(type));
    Core::ui()->ClosePopup();
    play.For(0.5);
  }
}

// Many monsters stand close together on the map.
TEST_F(Quests, PointAtTheirMonster) {
  Go(Consts::QuestType::monster);
  EXPECT_TRUE(play.Until([&] { return play.Sees("words/NodeArrowIndicator"); }));
}

// Monsters of the story are near the castle. Neighbours are to be scouted or attacked.
TEST_F(Quests, ReturnToTheCastleFromFarAway) {
  using Type = Consts::QuestType;
  const Vec2 home = Data()->kingdom->GetLoc();
  auto isNear = [&] { return (Grid::center - home).Length() < 30; };
  Go(Type::monster);
  ASSERT_TRUE(play.Until([&] { return play.Sees("words/NodeArrowIndicator"); }));
  for (int type : {Type::monster, Type::spy, Type::kill_troops}) {
    FieldControl::instance->SetGrid(home + Vec2{200, 200});
    ASSERT_FALSE(isNear());
    Go(type);
    EXPECT_TRUE(play.Until([&] {
      return isNear() && (type != Type::monster || play.Sees("words/NodeArrowIndicator"));
    })) << type;
  }
}

TEST_F(Quests, ToHelpOpenTheListOfRequests) {
  State(R"({"alliance": true})");
  Go(Consts::QuestType::help);
  EXPECT_TRUE(play.Until([&] { return play.Sees("PanelAllyHelp"); }));
}

TEST_F(Quests, UpdateTheOpenRanking) {
  State(R"({"buildings": {"1": 3}})");
  auto quests = Core::ui()->Popup<PopupQuest>();
  quests->SetEventCode(Consts::EventMastCode::settler);
  ASSERT_TRUE(play.Until([&] { return play.Tap("btnRanking"); }));
  auto points = [] {
    auto window = Core::ui()->Get<PopupEventPersonalRanking>();
    return window && window->myRanking ? window->myRanking->point : 0;
  };
  ASSERT_TRUE(play.Until([&] { return points() > 0; }));
  const auto before = points();
  State(R"({"buildings": {"1": 9}})");
  EXPECT_TRUE(play.Until([&] { return points() > before; }));
}

TEST_F(Quests, UnlockEventsWithTheCastlesLevel) {
  ASSERT_FALSE(play.Sees("btnKingEvent"));
  State(R"({"buildings": {"1": 5}})");
  EXPECT_TRUE(play.Until([&] { return play.Sees("btnKingEvent"); }));
}

// Tablets have the least room for a row, and high levels have the longest texts.
TEST_F(Quests, FitOnATabletAtHighLevels) {
  Screen::ResizeWindow(1440, 1080);
  play.Tell("answer", Json::Parse(R"({"path": "/quest/list", "members": {"sideQuests": [
      {"_id": "one", "group": 2, "code": 70220806, "questType": 135, "status": 1,
       "value": 47500000, "targetValue": 50000000}]}})"));
  OpenAt(0);
  NodeQuest* row = nullptr;
  ASSERT_TRUE(play.Until([&] {
    row = Core::ui()->Get<PanelQuestMain>()->lstSideQuests->node()->HereOrBelow<NodeQuest>();
    return row && row->data;
  }));
  const Text& text = *row->txtDesc;
  const Typeset set(text.text(), *text.font(), text.size(), text.style(), text.node()->size(), 1);
  EXPECT_TRUE(set.shown().ends_with("map")) << set.shown();
}

// The player can leave without a reply.
TEST_F(Quests, CanBeLeftWithoutAReply) {
  play.Answer("/event/list/closed", "never", true);
  OpenAt(4);
  play.For(4);
  EXPECT_TRUE(play.Sees("Loading")) << "who stays sees that it isn't there yet";
  Core::ui()->ClosePopup();
  play.For(0.5);
  EXPECT_FALSE(play.Sees("PopupQuest"));
}

TEST_F(Quests, ShowEveryKindOfEvent) {
  State(R"({"buildings": {"1": 5}, "alliance": true})");
  OpenAt(2);
  auto page = Core::ui()->Get<PanelQuestEvent>();
  for (int i = 0; i < page->events.Count(); i++) {
    page->lstEvents->Select(i);
    play.For(1);
    play.Picture("event_" + std::to_string(page->events[i]->mastCode));
  }
  page->lstEvents->Select(0);
  play.For(1);
  play.Picture("event_again");
}

// With a new kingdom's crystals: opens every chest of a board, the golden box, and the bonus.
TEST_F(Quests, OpenAllChestsOfATreasureHunt) {
  play.Picture("city_events");
  for (auto& icon : FindAllActive<NodePopupPackageIcon>())
    if (icon->data->package->type == Consts::PkgType::treasureHunt)
      icon->node()->Get<Button>()->Click();
  auto hunt = Core::ui()->Get<PopupTreasureHunt>();
  ASSERT_TRUE(hunt);
  ASSERT_TRUE(play.Until([&] { return bool(hunt->dashboard); }));
  play.For(1);
  play.Picture("hunt_new");
  const int chests = hunt->dashboard->treasures.Count();
  for (int i = 0; i < chests; i++) {
    if (i == 0)  // a tap on the chest itself
      play.Tap("chestAni");
    else
      hunt->lstTreasureHunt->Get<TreasureChest>(i)->OnClickOpen();
    play.For(0.8);
    if (i == 2) play.Picture("hunt_opening");
    ASSERT_TRUE(play.Until([&] {
      return !hunt->IsOpening() && hunt->dashboard->openedItems.Count() > i;
    })) << i;
    play.For(0.5);
    if (i == 5) play.Picture("hunt_half");
  }
  EXPECT_GE(hunt->CrystalBalanceOrMinusOne(), 0);
  EXPECT_EQ(hunt->dashboard->openedItems.Count(), chests);
  play.Picture("hunt_done");
  ASSERT_TRUE(play.Tap("goldBox"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupGainItem"); }));
  play.For(0.5);
  play.Picture("hunt_gold_box");
  ASSERT_TRUE(play.Tap("PopupGainItem/btnOk"));
  play.For(0.5);
  ASSERT_TRUE(play.Tap("silverBox"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupGainItem"); }));
  ASSERT_TRUE(play.Tap("PopupGainItem/btnOk"));
  ASSERT_TRUE(play.Tap("btnSilverBoxInfo"));
  play.For(0.5);
  play.Picture("hunt_gifts");
  ASSERT_TRUE(play.Tap("PopupTHBonusItem/btnOk"));
  ASSERT_TRUE(play.Tap("btnGoldBoxInfo"));
  play.For(0.5);
  play.Picture("hunt_box");
}

// The connection is lost while a chest opens. The board is refetched.
TEST_F(Quests, ResumeATreasureHuntAfterAReconnect) {
  auto hunt = Core::ui()->Popup<PopupTreasureHunt>();
  ASSERT_TRUE(play.Until([&] { return bool(hunt->dashboard); }));
  play.Answer("/event/treasureHunt/spin", "lost", true);
  hunt->lstTreasureHunt->Get<TreasureChest>(0)->OnClickOpen();
  ASSERT_TRUE(play.Until([&] { return !hunt->IsOpening() && !hunt->IsLoading(); }, 30));
  play.For(1);
  hunt->lstTreasureHunt->Get<TreasureChest>(3)->OnClickOpen();
  EXPECT_TRUE(play.Until([&] { return hunt->dashboard->openedItems.Count() > 0; }));
}

// The free chest was opened, but the reply was lost. The next one still shows "Free", and must not
// cost anything.
TEST_F(Quests, ChargeOnlyTheShownPriceOfAChest) {
  auto hunt = Core::ui()->Popup<PopupTreasureHunt>();
  ASSERT_TRUE(play.Until([&] { return bool(hunt->dashboard); }));
  const auto crystals = hunt->CrystalBalanceOrMinusOne();
  play.Answer("/event/treasureHunt/spin", "unheard", true);
  play.Answer("/event/treasureHunt/dashboard", "held", true, 9);
  hunt->lstTreasureHunt->Get<TreasureChest>(0)->OnClickOpen();
  ASSERT_TRUE(play.Until([&] { return !hunt->IsOpening(); }, 30));
  ASSERT_EQ(hunt->dashboard->spinCost, 0);
  hunt->lstTreasureHunt->Get<TreasureChest>(3)->OnClickOpen();
  play.Until([&] { return !hunt->IsOpening(); }, 30);
  play.Tell("calm");
  ASSERT_TRUE(play.Until([&] { return hunt->dashboard->spinCost > 0; }));
  EXPECT_EQ(hunt->dashboard->openedItems.Count(), 1);
  EXPECT_EQ(hunt->CrystalBalanceOrMinusOne(), crystals);
}

// The chest was opened, but the reply was lost. "Open for Free" would be refused for days.
TEST_F(Quests, OpenAFreeChestOnceWithoutAReply) {
  CityWindow::Open("PopupTreasureHouse", 4, 1);
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupTreasureHouse/panelChest"); }));
  play.Answer("/item/freechest", "unheard", true);
  auto chests = Core::ui()->Get<PanelChest>();
  ASSERT_TRUE(chests->chestInfo[1]->panelFree->active());
  chests->OnClickFree(1);
  EXPECT_TRUE(play.Until([&] { return !chests->chestInfo[1]->panelFree->active(); }));
  EXPECT_TRUE(play.Sees("PopupTreasureHouse/panelChest")) << "and the window stays";
  play.Picture("free_chest_lost");

  // The window that the profile opens has the same chests on its other tab.
  Core::ui()->ClearPopups();
  play.For(0.7);
  auto treasures = Core::ui()->Popup<PopupTreasure>();
  play.For(1);  // the list has loaded
  treasures->mPopupBase->SetSelectTabIdx(1);
  play.Answer("/item/freechest", "unheard", true);
  treasures->panelChest->OnClickFree(2);
  ASSERT_TRUE(
      play.Until([&] { return !treasures->panelChest->chestInfo[2]->panelFree->active(); }));
  play.For(1);
  EXPECT_TRUE(play.Sees("PopupTreasure/panelChest"));
}

TEST_F(Quests, OpenASingleChest) {
  CityWindow::Open("PopupTreasureHouse", 4, 1);
  const std::string slots[] = {"chestInfo[0]/", "chestInfo[1]/", "chestInfo[2]/"};
  for (auto& slot : slots) {  // free ones come first
    ASSERT_TRUE(play.Tap(slot + "btnFree"));
    ASSERT_TRUE(play.Tap("PopupItemsGain/btnYes"));
  }
  for (auto& slot : slots) {
    State(R"({"items": {"10104024": 1, "10104025": 1, "10104142": 1}})");
    ASSERT_TRUE(play.Tap(slot + "btnOneBox"));
    ASSERT_TRUE(play.Tap("PopupItemsGain/btnYes")) << slot;
  }

  // The items are shown even if the window is closed at once.
  State(R"({"items": {"10104024": 1}})");
  play.Answer("/item/use", "held", true);
  ASSERT_TRUE(play.Tap(slots[0] + "btnOneBox"));
  ASSERT_TRUE(play.Until([] { return Core::ui()->Get<PanelChest>()->IsLoading(); }));
  Core::ui()->ClearPopups();
  ASSERT_TRUE(play.Until([] { return !Core::ui()->Get<PanelChest>(); }));
  play.Tell("calm");
  EXPECT_TRUE(play.Until([&] { return play.Sees("PopupItemsGain"); }));
}

// The pieces come while the window is open, and so do those bought there.
TEST_F(Quests, CompleteTheSeasonsLevels) {
  const std::string days = play.TextOf("txtHaloweenEventTime").substr(0, 4);
  ASSERT_TRUE(play.Tap("btnHalloweenEvent"));
  auto feast = Core::ui()->Get<PopupGatheringEvent>();
  ASSERT_TRUE(feast);
  ASSERT_TRUE(play.Until([&] { return bool(feast->data); }));
  State(R"({"items": {"10104131": 600, "10104132": 600, "10104139": 600, "10104149": 600}})");
  ASSERT_TRUE(play.Until([&] { return feast->data->num == 600; }));
  play.For(1);
  EXPECT_EQ(UI::GetText(feast->txtRemainTime).substr(0, 4), days);
  play.Picture("feast");
  for (int i = 0; i < 12; i++) {
    const int before = feast->data->point;
    ASSERT_TRUE(play.Tap("btnUse"));
    ASSERT_TRUE(play.Until([&] { return feast->data->point > before && !feast->IsLoading(); }));
  }
  play.For(1);
  play.Picture("feast_level");
  ASSERT_TRUE(play.Tap("btnUnlock"));
  ASSERT_TRUE(play.Until([&] { return feast->data->unlock->premium; }));
  ASSERT_TRUE(play.Tap("btnUseAll"));
  ASSERT_TRUE(play.Until([&] { return feast->data->totalNeed == 0 && !feast->IsLoading(); }));
  play.For(1);
  play.Picture("feast_max");
  ASSERT_TRUE(play.Tap("btnClaimAll"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupItemsGain"); }));
  play.For(3);
  play.Picture("feast_gains");
  ASSERT_TRUE(play.Tap("btnYes"));
  play.For(1);
  play.Picture("feast_claimed");
  Core::ui()->Popup<PopupBonusReward>();
  play.For(1);
  play.Picture("feast_bonus");
}

TEST_F(Quests, UpdateTheOpenEvent) {
  constexpr int kGrowingCastle = 601001;
  Core::ui()->Popup<PopupQuest>()->SetEventCode(kGrowingCastle);
  ASSERT_TRUE(play.Until([&] { return play.Sees("NodeEventTarget/btnGo"); }));
  EXPECT_FALSE(play.Sees("NodeEventTarget/btnClaim"));
  State(R"({"buildings": {"1": 2}})");
  auto progress = [&] { return play.Find("NodeEventTarget/txtProgress")->Get<Text>()->text(); };
  EXPECT_TRUE(play.Until([&] { return progress() == "2/3"; }));
  State(R"({"buildings": {"1": 12}})");
  EXPECT_TRUE(play.Until([&] { return play.Sees("NodeEventTarget/btnClaim"); }));
}

// With blue crystals, the other hunt opens.
TEST_F(Quests, OpenThePlatinumHunt) {
  State(R"({"items": {"10104144": 120}})");
  ASSERT_TRUE(play.Until([] {
    const auto& offers = SessionState<ShopState>()->popupPkgs;
    return std::any_of(offers.begin(), offers.end(), [](const auto& offer) {
      return offer->package->code == Consts::PkgCode::treasureHunt_platinum;
    });
  }));
  auto hunt = Core::ui()->Popup<PopupTreasureHuntPlatinum>();
  ASSERT_TRUE(play.Until([&] { return bool(hunt->dashboard); }));
  play.For(1);
  EXPECT_EQ(hunt->CrystalBalanceOrMinusOne(), 120);
  play.Picture("platinum");
  hunt->lstTreasureHunt->Get<TreasureChest>(0)->OnClickOpen();
  ASSERT_TRUE(play.Until([&] { return hunt->dashboard->openedItems.Count() == 1; }));
  ASSERT_TRUE(play.Until([&] { return !hunt->IsOpening(); }));
  ASSERT_TRUE(play.Tap("btnOpenAll"));
  ASSERT_TRUE(play.Tap("PopupMessage/btnYes"));
  ASSERT_TRUE(play.Until([&] { return play.Sees("PopupItemsGain"); }));
  play.For(2);
  play.Picture("platinum_all");
  ASSERT_TRUE(play.Tap("btnYes"));
  ASSERT_TRUE(play.Tap("btnSilverBoxInfo"));
  play.For(0.5);
  play.Picture("platinum_gifts");
}

TEST_F(Quests, SpinTheWheel) {
  play.Answer("/event/roulette/dashboard", "lost", true);  // the window refetches it
  auto wheel = Core::ui()->Popup<PopupRoulette>();
  ASSERT_TRUE(play.Until([&] { return bool(wheel->dashboard); }));
  play.For(1);
  play.Picture("wheel");
  const char* const calls = "PanelRight/objRouletteReddot";
  EXPECT_TRUE(play.Sees(calls)) << "a free spin";
  for (const char* button : {"btnSpin", "btnDsaSpin"}) {
    ASSERT_TRUE(play.Tap(button));
    play.For(1.5);
    play.Picture("wheel_turns");
    ASSERT_TRUE(play.Until([&] { return play.Sees("PopupGainItem"); }));
    play.For(0.5);
    play.Picture(std::string("wheel_") + button);
    ASSERT_TRUE(play.Tap("PopupGainItem/btnOk"));
    play.For(0.5);
  }
  EXPECT_FALSE(play.Sees(calls));
  ASSERT_TRUE(play.Tap("btnTwitterFollow"));
  ASSERT_TRUE(play.Until([&] { return wheel->dashboard->freePickRemain; }));

  // The free spin was used, but the reply was lost. The next spin must not cost DOV without a
  // confirmation.
  const double dov = wheel->dashboard->dsa;
  APIService::RouletteSpin();
  play.For(1);
  ASSERT_TRUE(play.Tap("btnSpin"));
  ASSERT_TRUE(play.Until([&] { return !wheel->dashboard->freePickRemain; }));
  EXPECT_EQ(wheel->dashboard->dsa, dov);
  ASSERT_TRUE(play.Tap("btnDiscordJoin"));
  ASSERT_TRUE(play.Until([&] { return wheel->dashboard->freePickRemain; }));

  // The prize is shown even if the window is closed before the reply.
  play.Answer("/event/roulette/spin", "held", true);
  ASSERT_TRUE(play.Tap("btnSpin"));
  ASSERT_TRUE(play.Until([&] { return wheel->IsLoading(); }));
  Core::ui()->ClearPopups();
  ASSERT_TRUE(play.Until([] { return !Core::ui()->Get<PopupRoulette>(); }));
  play.Tell("calm");
  EXPECT_TRUE(play.Until([&] { return play.Sees("PopupGainItem"); }));
}

TEST_F(Quests, ShowThePlayersRank) {
  State(R"({"buildings": {"1": 5}, "alliance": true})");
  OpenAt(2);
  auto page = Core::ui()->Get<PanelQuestEvent>();
  for (int i = 0; i < page->events.Count(); i++) {
    const int event = page->events[i]->mastCode;
    if (event != 602 && event != 601073) continue;
    page->lstEvents->Select(i);
    play.For(1);
    ASSERT_TRUE(play.Tap("btnRanking"));
    auto ranking = Core::ui()->Get<PopupEventPersonalRanking>();
    ASSERT_TRUE(play.Until([&] { return !ranking->ranking.empty(); }));
    play.For(1);
    play.Picture("ranking_" + std::to_string(event));
    ranking->Hide();
    play.For(0.5);
  }
}

}  // namespace ostravel
