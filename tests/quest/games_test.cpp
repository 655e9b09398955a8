// Games of chance with failures in the middle: nothing stays blocked, and nothing wrong is shown.
#include <cmath>

#include "cards/node_item.h"
#include "engine/draw/screen.h"
#include "quest/panel_chest.h"
#include "quest/popup_gain_item.h"
#include "quest/popup_gathering_event.h"
#include "quest/popup_roulette.h"
#include "quest/popup_treasure_hunt.h"
#include "quest/popup_treasure_hunt_platinum.h"
#include "quest/quests.h"
#include "state/item_codes.h"
#include "state/quest_codes.h"
#include "ui/obj_spine_ani.h"
#include "ui/popup_message.h"
#include "ui/popup_toast.h"

namespace ostravel {
namespace {

struct Games : QuestStage {
  Games() {
    Rules(R"({"item": [{"code": 10103002}, {"code": 10104024}, {"code": 10504013, "grade": 4}],
              "th_bonus_box": [{"level": 2, "count": 3}, {"level": 9, "count": 5}]})");
  }
  // Three chests, two of them with equal prizes. The first `found` are open.
  static std::string Board(int found, int key = 0) {
    const char* item = R"({"code": 10103002, "amount": 2})";
    std::string all, chests, open;
    for (int i = 0; i < 3; i++) {
      const std::string comma = i ? ", " : "";
      all += comma + item;
      chests += comma + (i < found ? R"({"status": 1, "code": 10103002, "amount": 2})" : "{}");
      if (i < found) open += comma + item;
    }
    return R"("dashboard": {"pkgCode": 1, "mainItemCode": 10504013,
      "started": "2026-03-09T12:00:00Z", "ended": "2026-03-12T12:00:00Z",
      "expired": "2026-03-11T00:00:00Z", "spinCost": 30, "bonus": [false, false], "totalSpin": )" +
           std::to_string(found) + ", \"key\": " + std::to_string(key) + ", \"allItems\": [" + all +
           "], \"treasures\": [" + chests + "], \"openedItems\": [" + open + "]}";
  }
  Ptr<PopupTreasureHunt> Hunt(int found, int key = 0) {
    auto hunt = Core::ui()->Popup<PopupTreasureHunt>();
    Frames(2);
    Reply("/event/treasureHunt/dashboard", R"({"result": true, )" + Board(found, key) + "}");
    Frames(2);
    server->Asked();
    return hunt;
  }
  static Ptr<TreasureChest> Chest(const Ptr<PopupTreasureHunt>& hunt, int i) {
    return hunt->lstTreasureHunt->Get<TreasureChest>(i);
  }
  static bool Covered() {
    return FindAllActive<OverBlocker>().Count() + FindAllActive<OverLoading>().Count();
  }
};

}  // namespace

// Animation and reply may end in any order, and a payment in between doesn't affect the board.
TEST_F(Games, OpenAChestAfterAnimationAndReply) {
  for (bool answerFirst : {true, false}) {
    auto hunt = Hunt(0);
    Chest(hunt, 1)->OnClickOpen();
    EXPECT_TRUE(Asked("treasureHunt/spin"));
    const std::string answer =
        R"({"result": true, "item": {"code": 10103002, "amount": 2}, )" + Board(1) + "}";
    Reply("s/crystal/update", "{}");
    if (answerFirst) Reply("/event/treasureHunt/spin", answer);
    Pass(0.5);
    EXPECT_TRUE(Covered());
    EXPECT_TRUE(Chest(hunt, 0)->panelChest->active()) << "too early";
    Pass(2);
    if (!answerFirst) {
      EXPECT_TRUE(Covered());
      Reply("/event/treasureHunt/spin", answer);
      Frames(2);
    }
    EXPECT_FALSE(Covered());
    EXPECT_TRUE(Chest(hunt, 0)->panelItem->active());
    hunt->Hide();
    Frames(2);
  }
}

TEST_F(Games, StayUsableAfterARefusal) {
  auto hunt = Hunt(1, 3);
  Chest(hunt, 1)->OnClickOpen();
  Pass(0.3);
  Reply("/event/treasureHunt/spin",
        R"({"result": false, "err": {"code": "insufficient_crystal"}})");
  Frames(2);
  EXPECT_FALSE(Covered());
  EXPECT_TRUE(Chest(hunt, 1)->panelChest->active());
  EXPECT_FALSE(Asked("treasureHunt/dashboard"));
  Pass(2);  // the refused chest's animation ends
  // The next chest waits for its own animation.
  server->Asked();
  hunt->goldBox->node()->Get<Button>()->Click();
  EXPECT_TRUE(Asked("treasureHunt/key"));
  Reply("/event/treasureHunt/key",
        R"({"result": true, "item": {"code": 10104024, "amount": 1}, )" + Board(1) + "}");
  Frames(1);
  EXPECT_FALSE(Core::ui()->Get<PopupGainItem>()) << "the lid is still closed";
  Pass(2);
  EXPECT_TRUE(Core::ui()->Get<PopupGainItem>());
  EXPECT_FALSE(Covered());
  // An invalid reply during the animation.
  Chest(hunt, 2)->OnClickOpen();
  Asked();
  harness::ExpectFailure("treasure hunt");
  Reply("/event/treasureHunt/spin", R"({"result": true, "dashboard": {"openedItems": [7]}})");
  Pass(5);
  EXPECT_FALSE(Covered());
  EXPECT_FALSE(hunt->IsLoading());
  // A lost reply: the chest may have been paid for.
  Chest(hunt, 2)->OnClickOpen();
  Asked();
  harness::Lose("/event/treasureHunt/spin");
  EXPECT_TRUE(Asked("treasureHunt/dashboard"));
}

// Without a reply the player can leave, while a chest opens and while a new board loads.
TEST_F(Games, CanBeLeftWithoutAReply) {
  auto hunt = Hunt(1);
  Chest(hunt, 2)->OnClickOpen();
  Pass(2);
  EXPECT_TRUE(Covered());
  Pass(4);
  EXPECT_FALSE(Covered());
  Chest(hunt, 1)->OnClickOpen();
  const std::string asked = Asked();
  EXPECT_EQ(asked.find("spin"), asked.rfind("spin")) << "one at a time";
  harness::Lose("/event/treasureHunt/spin");
  EXPECT_TRUE(Asked("dashboard")) << "it may have been paid";
}

TEST_F(Games, ReplaceYesterdaysBoard) {
  auto hunt = Hunt(1);
  Chest(hunt, 1)->OnClickOpen();
  Pass(0.3);
  Reply("/event/treasureHunt/spin", R"({"result": false, "err": {"code": "no_event"}})");
  EXPECT_TRUE(Asked("treasureHunt/dashboard"));
}

TEST_F(Games, LoadTheNextBoardAtMidnight) {
  auto hunt = Hunt(1);
  Data()->InitServerTime("2026-03-11T00:00:02.000Z");
  Pass(0.3);
  const std::string asked = Asked();
  EXPECT_NE(asked.find("dashboard"), std::string::npos);
  EXPECT_EQ(asked.find("dashboard"), asked.rfind("dashboard")) << "once";
}

// The counter updates with purchases and payments, and so does the button to the shop.
TEST_F(Games, CountNewBlueCrystalsAtOnce) {
  auto hunt = Core::ui()->Popup<PopupTreasureHuntPlatinum>();
  Frames(2);
  Reply("/event/treasureHunt/dashboard", R"({"result": true, )" + Board(1) + "}");
  EXPECT_EQ(hunt->CrystalBalanceOrMinusOne(), 0);
  for (auto [code, amount] : {std::pair{10104144, 40}, {10104024, 7}}) {
    auto update = A<ItemUpdate>(R"({"item": {}, "delta": 1})");
    update->item->code = code;
    update->item->amount = amount;
    Data()->ItemUpdate(update);
    Reply("s/item/update", "{}");
    EXPECT_EQ(hunt->CrystalBalanceOrMinusOne(), 40);
  }
  Pass(2);
  EXPECT_EQ(UI::GetText(hunt->txtBlueCrystal), "40");
}

TEST_F(Games, HidePricesUntilTheBoardIsLoaded) {
  for (const char* name : {"PopupTreasureHunt", "PopupTreasureHuntPlatinum"}) {
    Core::ui()->Popup(name);
    Frames(2);
    auto* hunt = Find<TreasureHunt>();
    EXPECT_EQ(hunt->txtResetCost->text() + hunt->txtOpenAllCry->text(), "") << name;
    for (auto& key : hunt->objKey) EXPECT_FALSE(key->active()) << name;
    Core::ui()->ClearPopups();
    Frames(30);
  }
}

TEST_F(Games, CoverWideScreens) {
  Screen::ResizeWindow(3440, 1440);
  for (const char* name : {"PopupTreasureHunt", "PopupTreasureHuntPlatinum", "PopupRoulette"}) {
    Core::ui()->Popup(name);
    Frames(2);
    const Node* picture = FindNode("goStage");
    ASSERT_TRUE(picture) << name;
    EXPECT_GE(picture->WorldRect().w, Screen::Units().x) << name;
    Core::ui()->ClearPopups();
    Frames(30);
  }
  Screen::ResizeWindow(1920, 1080);
}

TEST_F(Games, ShowTheLastPrizeBeforeTheNextBoard) {
  auto hunt = Hunt(2);
  EXPECT_FALSE(hunt->btnOpenAll->active()) << "one is left";
  EXPECT_TRUE(hunt->bNextReward);
  Chest(hunt, 2)->OnClickOpen();
  Reply("/event/treasureHunt/spin",
        R"({"result": true, "item": {"code": 10103002, "amount": 2}, )" + Board(0, 1) + "}");
  Pass(2.5);
  EXPECT_TRUE(hunt->btnNext->active());
  EXPECT_TRUE(hunt->objKey[0]->active()) << "it was in the last chest";
  EXPECT_EQ(hunt->nextReward, 2) << "as many as the server counts";
  for (int i = 0; i < 3; i++) {
    EXPECT_TRUE(Chest(hunt, i)->panelItem->active()) << i;
    EXPECT_TRUE(hunt->lstAcquirableItem->GetData<ItemData>(i)->chooseCompose) << i;
  }
  hunt->btnNext->Get<Button>()->Click();
  Frames(2);
  EXPECT_TRUE(Chest(hunt, 0)->panelChest->active());
  EXPECT_FALSE(hunt->btnNext->active());
  // Without a next board, the button does nothing.
  hunt->btnOpenAll->Get<Button>()->Click();
  Frames(2);
  Core::ui()->Get<PopupMessage>()->btnYes->Get<Button>()->Click();
  Frames(2);
  Reply("/event/treasureHunt/spinAll", R"({"result": true, "items": [], )" + Board(1) + "}");
  EXPECT_TRUE(Chest(hunt, 0)->panelItem->active());
}

TEST_F(Games, StopTheWheelAtItsPrize) {
  const std::string board =
      R"("dashboard": {"remain": 3, "freePickRemain": true, "dsa": 20000.5, "next": "2026-03-11T00:00:00Z"})";
  auto wheel = Core::ui()->Popup<PopupRoulette>();
  Frames(2);
  Reply("/event/roulette/dashboard", "{\"result\": true, " + board + "}");
  for (int target : {9, 0, 4}) {
    server->Asked();
    wheel->Spin();
    wheel->Spin();
    const std::string asked = Asked();
    EXPECT_EQ(asked.find("spin"), asked.rfind("spin")) << asked;
    Reply("/event/roulette/spin", R"({"result": true, "item": {"code": 10104024, "amount": 3},
      "target": )" + std::to_string(target) +
                                      ", " + board + "}");
    float before = std::fmod(wheel->goRoulette->rotation().z, 360.f);
    for (int i = 0; i < 20; i++) {
      Pass(0.1);
      EXPECT_GE(wheel->goRoulette->rotation().z, before) << "backwards";
      before = wheel->goRoulette->rotation().z;
    }
    wheel->Close();
    Frames(2);
    ASSERT_TRUE(Core::ui()->Get<PopupRoulette>()) << "it turns";
    EXPECT_FALSE(Core::ui()->Get<PopupGainItem>());
    Pass(1.2);
    wheel->Spin();
    EXPECT_FALSE(Asked("spin")) << "the prize comes first";
    Pass(0.8);
    ASSERT_TRUE(Core::ui()->Get<PopupGainItem>());
    Core::ui()->Get<PopupGainItem>()->Hide();
    EXPECT_EQ(int(wheel->goRoulette->rotation().z / PopupRoulette::unit), target);
    Frames(2);
  }
  wheel->Spin();
  Asked();
  harness::Lose("/event/roulette/spin");
  EXPECT_FALSE(wheel->spinned);
  EXPECT_TRUE(Asked("roulette/dashboard"));
}

TEST_F(Games, FormatTheSpinsPrice) {
  for (auto [language, price] : {std::pair{"de", "10.000"}, {"en", "10,000"}}) {
    texts::SetLanguageAndRefreshTexts(language);
    auto wheel = Core::ui()->Popup<PopupRoulette>();
    Frames(2);
    EXPECT_EQ(wheel->txtPrice->text(), price);
    wheel->Hide();
    Frames(2);
  }
}

TEST_F(Games, GiveEachRewardOnce) {
  auto feast = Core::ui()->Popup<PopupGatheringEvent>();
  feast->SetGatherEventCode(Consts::EventMastCode::halloween_piece);
  Frames(2);
  auto level = [](int n, int status) {
    return R"({"level": )" + std::to_string(n) + R"(, "status": )" + std::to_string(status) +
           R"(, "claimed": [false, false], "items": [{"code": 10103002, "amount": 1},
              {"code": 10104024, "amount": 1}, {"code": 10104024, "amount": 2}]})";
  };
  const std::string board =
      R"({"result": true, "dashboard": {"level": 2, "num": 4, "totalNeed": 20, "need": 5,
          "unlock": {"premium": false, "cost": 300}, "rewards": [)" +
      level(1, 0) + ", " + level(2, 0) + ", " + level(3, 1) + "]}}";
  Reply("/event/gathering/dashboard", board);
  Pass(0.5);
  auto row = [&](int i) { return feast->lstReward->Get<NodeGatheringReward>(i); };
  server->Asked();
  row(0)->OnClickClaim(0);
  row(0)->OnClickClaim(0);
  const std::string asked = Asked();
  EXPECT_EQ(asked.find("claim"), asked.rfind("claim"));
  EXPECT_TRUE(row(0)->imgCheck->active());
  Reply("/event/gathering/claim", R"({"result": true})");
  row(1)->OnClickClaim(1);
  EXPECT_FALSE(Asked("claim")) << "the golden row is offered first";
  Core::ui()->Get("PopupMessage")->Hide();
  feast->btnClaimAll->Get<Button>()->Click();
  EXPECT_TRUE(feast->getPopup);
  Frames(2);
  Reply("/event/gathering/claim/all", R"({"result": false})");
  EXPECT_FALSE(feast->getPopup);
  feast->btnUnlock->Get<Button>()->Click();
  Frames(2);
  Reply("/event/gathering/unlock/premium", R"({"result": true})");
  feast->btnClaimAll->Get<Button>()->Click();
  Frames(2);
  Reply("/event/gathering/claim/all", R"({"result": true})");
  EXPECT_TRUE(feast->data->rewards[1]->claimed[1]);
  EXPECT_FALSE(feast->data->rewards[2]->claimed[0]);
  feast->btnUse->Get<Button>()->Click();
  Frames(2);
  Reply("/event/gathering/use", board);
  EXPECT_EQ(row(0)->data, feast->data->rewards[0]) << "what is claimed from now on counts";
}

// The season's pieces are announced on every screen, and all other items by its window.
TEST_F(Games, AnnounceEachItemOnce) {
  auto feast = Core::ui()->Popup<PopupGatheringEvent>();
  feast->SetGatherEventCode(Consts::EventMastCode::halloween_piece);
  Frames(2);
  for (int code : {Consts::ItemCode::halloween_candy, 10103002}) {
    Data()->ItemUpdate(A<ItemUpdate>(R"({"delta": 3, "item": {"_id": "a", "amount": 3, "code": )" +
                                     std::to_string(code) + "}}"));
    Reply("s/item/update", "{}");
    auto toasts = FindAllActive<PopupToast>();
    EXPECT_EQ(toasts.Count(), 1) << code;
    for (auto& toast : toasts) toast->node()->Destroy();
    Frames(2);
  }
}

TEST_F(Games, OpenChestsByKind) {
  auto data = Data();
  data->kingdom->boost = A<Boost>(R"({"total": [[118, 1, 5]]})");
  data->kingdom->freeChest = A<FreeChestData>(R"({"silver": {"num": 5},
      "gold": {"num": 1, "next": "2026-03-11T12:00:00Z"}, "platinum": {}})");
  data->items = {A<ItemData>(R"({"_id": "a", "code": 10104024, "amount": 57})"),
                 A<ItemData>(R"({"_id": "b", "code": 10104025, "amount": 1})")};
  auto panel = Core::res()->Instant<PanelChest>(FindNode("View"));
  Frames(4);
  auto& slots = panel->chestInfo;
  Picture("chests");
  EXPECT_EQ(UI::GetText(panel->txtSilverCount), "0/5");
  EXPECT_FALSE(slots[0]->panelTime->active());
  data->NewDay();
  Pass(0.2);
  EXPECT_EQ(UI::GetText(panel->txtSilverCount), "5/5");
  data->kingdom->freeChest->silver->num = 5;
  Pass(0.2);
  EXPECT_TRUE(slots[0]->panelBoxOpen->active());
  EXPECT_NEAR(slots[1]->slTime->Share(), 0.5, 0.01);
  EXPECT_TRUE(slots[2]->panelFree->active());
  std::string amounts;
  for (auto& slot : slots) amounts += UI::GetText(slot->txtAmount) + "|";
  EXPECT_EQ(amounts, "X 57|X 1||") << "the last one is free";
  server->Asked();
  panel->OnClickOneBoxAll(0);
  EXPECT_EQ(panel->openBoxAmount, 40);
  EXPECT_FALSE(Asked("item")) << "it opens first";
  Pass(2.5);
  EXPECT_TRUE(Asked("/item/use"));
  Reply("/item/use", R"({"result": true, "gainItems": []})");
  // A push may report the last chest as used before its animation ends.
  panel->OnClickOneBoxOpen(1);
  data->items.clear();
  Reply("s/item/update", "{}");
  Pass(2.5);
  EXPECT_TRUE(Asked("/item/use"));
}

}  // namespace ostravel
