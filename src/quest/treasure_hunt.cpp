#include "quest/treasure_hunt.h"

#include <algorithm>

#include "cards/node_item.h"
#include "engine/core/random.h"
#include "engine/data/mapper.h"
#include "engine/ui/tween.h"
#include "net/api_packages.h"
#include "net/api_quest.h"
#include "quest/popup_gain_item.h"
#include "quest/popup_th_items.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "services/time_manager.h"
#include "shop/package_codes.h"
#include "shop/popup_items_gain.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "ui/flying.h"
#include "ui/obj_spine_ani.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(THPlatinumBonusRewards, Root, level, item, count)
FIELDS(THDashboard, Root, pkgCode, mainItemCode, started, ended, expired, freeSpinTime, treasures,
       allItems, openedItems, key, spinCost, allSpinCost, totalSpin, resetCost, bonus, keyRewards,
       bonusRewards, blueCrystal)
FIELDS(TreasureHunt, Popup, btnBack, btnReset, btnGoldBoxInfo, btnSilverBoxInfo, btnOpenAll,
       btnNext, slEventEnd, slEventUpdate, txtEventEndTime, txtEventUpdate, txtResetCost,
       txtNextReward, txtOpenAllCry, lstAcquirableItem, lstTreasureHunt, objKey, goldBox, silverBox,
       goldBoxShine, silverBoxShine)
FIELDS(TreasureChest, Item, panelChest, panelItem, btnOpen, btnFree, chestAni, txtCost, nodeItem)
FIELDS(NodeTreasureHunt, TreasureChest)
FIELDS(NodeTreasureHuntPlatinum, TreasureChest)

namespace {

enum Status { kClosed = 0, kOpened = 1 };

// The first chest of a board is free. If its reply was lost, the next one must not cost anything
// without a confirmation.
APIService::Mutation WithSpinPrice(const APIService::Mutation& mutation, int crystals) {
  auto blue = Make<NeedsItems>();
  blue->code = Consts::ItemCode::blue_crystal;
  blue->amount = crystals;
  return mutation.AddShownPrice(crystals, {blue});
}

void ShowTimeLeft(const Ptr<Slider>& elapsedBar, const Ptr<Text>& text, double left, double total) {
  UI::SetText(text, Common::ConvertSecToTimeString(int64_t(std::max(left, 0.0))));
  elapsedBar->SetValue(total > 0 ? float((total - left) / total) : 1);
}

}  // namespace

// --- the window

void TreasureHunt::Start() {
  Listen("s/crystal/update", &TreasureHunt::RenderCrystalBalanceLater);
  Listen("/event/treasureHunt/spin", &TreasureHunt::OnChestOpened);
  Listen("/event/treasureHunt/key", &TreasureHunt::OnBoxOpened);
  Listen("/event/treasureHunt/bonus", &TreasureHunt::OnBoxOpened);
  AddClick(btnBack, [this] { Close(); });
  AddClick(btnReset, [this] {
    if (dashboard)
      Mutate(
          [this] {
            return WithSpinPrice(APIService::TreasureHuntReset(dashboard->pkgCode),
                                 dashboard->resetCost);
          },
          &TreasureHunt::OnDashboard, &TreasureHunt::ReloadOrCloseAfterRefusal);
  });
  AddClick(btnGoldBoxInfo, [this] {
    auto info = dashboard ? Core::ui()->Open<PopupTHKeyItem>() : nullptr;
    if (info) info->SetData(dashboard->keyRewards);
  });
  AddClick(btnSilverBoxInfo, [this] {
    if (dashboard) ShowGiftsByChestCount();
  });
  AddClick(goldBox->node(), &TreasureHunt::OpenGoldBoxIfEnoughKeys);
  AddClick(silverBox->node(), &TreasureHunt::OpenSilverBoxIfGiftReady);
  AddClick(btnOpenAll, &TreasureHunt::ConfirmPriceAndOpenAll);
  AddClick(btnNext, [this] {
    if (nextDashboard) dashboard = nextDashboard;
    Render();
  });
  EveryFixedFrame(Handler(this, &TreasureHunt::RenderTime));
  // until the board is loaded
  for (auto& price : {txtResetCost, txtOpenAllCry}) SetText(price, "");
  ShowBoxesClosed();
  Load();
}

// Subtracts the price while the chest opens.
void TreasureHunt::RenderCrystalBalanceLater() {
  Core::time()->Invoke(Handler(this, &TreasureHunt::RenderCrystalBalance), 1.3f);
}

void TreasureHunt::Load() {
  Query(
      lstTreasureHunt->node(), [] { return APIService::TreasureHuntDashboard(); },
      &TreasureHunt::OnDashboard, &TreasureHunt::CloseIfOverOrNotLoaded, dashboard ? 1 : 0);
}

bool TreasureHunt::IsOverOrNotLoaded() const {
  return !dashboard || Data()->GetRemainSec(dashboard->ended) <= 0;
}

void TreasureHunt::CloseIfOverOrNotLoaded() {
  if (IsOverOrNotLoaded()) Hide();
}

// After a week, the next hunt begins here, unless it has another window.
void TreasureHunt::OnDashboard(const JSONObject& json) {
  if (IsOpening()) return;  // the reply to the opening brings its own board
  const auto before = std::exchange(dashboard, Read<THDashboard>(json["dashboard"]));
  if (IsOverOrNotLoaded() || (before && before->pkgCode != dashboard->pkgCode)) return Hide();
  Render();
}

void TreasureHunt::ReloadOrCloseAfterRefusal(const JSONObject& json) {
  if (!ReloadIfBoardStale(json)) CloseIfOverOrNotLoaded();
}

// Whether the server has another board or price than the one on screen. Then shows the new one.
bool TreasureHunt::ReloadIfBoardStale(const JSONObject& json) {
  const std::string code = json["err"]["code"].Str();
  const bool old = code == "no_event" || code == "price_changed";
  if (old) Load();
  return old;
}

// --- openings

void TreasureHunt::BeginOpeningAndBlockTaps() {
  opening = true;
  moved = answered = false;
  if (!cover) cover = Core::ui()->Over<OverBlocker>();  // blocks taps without darkening the screen
}

void TreasureHunt::ClearOpeningAndUnblockTaps() {
  opening = moved = answered = false;
  UnblockTaps();
  HideLoading();
}

void TreasureHunt::UnblockTaps() {
  if (cover) cover->Close();
  cover = nullptr;
}

// A player without blue crystals is offered the other hunt.
void TreasureHunt::Close() {
  Popup::Close();
  APIService::PkgList(Consts::PkgType::popup);
}

void TreasureHunt::OnDestroy() {
  UnblockTaps();
  Popup::OnDestroy();
}

// Whether the chest couldn't be opened. Then closes it again.
bool TreasureHunt::CancelOpeningIfFailed(const JSONObject& json) {
  if (json["result"].Bool()) return false;
  CancelOpening();
  ReloadIfBoardStale(json);
  return true;
}

void TreasureHunt::CancelOpening() {
  ClearOpeningAndUnblockTaps();
  ShowBoxesClosed();
  Render();
}

void TreasureHunt::ReadReplyOrCancel(const std::function<void()>& read) {
  answered = Guarded("treasure hunt", read);
  answered ? Finish() : CancelOpening();
}

void TreasureHunt::PayAndOpenChest(int index) {
  opensBox = false;
  BeginOpeningAndBlockTaps();
  WithSpinPrice(APIService::TreasureHuntSpin(index, dashboard->pkgCode), dashboard->spinCost);
}

void TreasureHunt::OpenAniEnd() {
  constexpr float kPatience = 0.7f;
  moved = true;
  Finish();
  // Shows a spinner if the reply is slow, and then lets the player leave.
  auto wait = [this] {
    if (!IsOpening() || !moved || answered) return;
    UnblockTaps();
    ShowLoading();
  };
  if (IsOpening()) Core::time()->Invoke(Handler(this, wait), kPatience);
}

void TreasureHunt::OnChestOpened(const JSONObject& json) {
  if (CancelOpeningIfFailed(json)) return;
  ReadReplyOrCancel([&] {
    nextDashboard = Read<THDashboard>(json["dashboard"]);
    CheckDashboard(Read<ItemData>(json["item"]));
  });
}

// After the last prize, the server starts the next board at once. Keeps the old one in view until
// the player has seen it.
void TreasureHunt::CheckDashboard(const Ref<ItemData>& item) {
  if (!nextDashboard) return;
  if (!nextDashboard->openedItems.empty() || !dashboard) {
    dashboard = nextDashboard;
    return;
  }
  for (auto& chest : dashboard->treasures) {
    if (chest->status != kClosed || !item) continue;
    chest->status = kOpened;
    chest->code = item->code;
    chest->amount = int(item->amount);
  }
  dashboard->openedItems = dashboard->allItems;
  // Takes over the keys and gifts that the last chest has brought.
  dashboard->key = nextDashboard->key;
  dashboard->totalSpin = nextDashboard->totalSpin;
  dashboard->bonus = nextDashboard->bonus;
  dashboard->resetCost = nextDashboard->resetCost;
}

void TreasureHunt::Finish() {
  if (!moved || !answered) return;
  ClearOpeningAndUnblockTaps();
  if (opensBox) {
    if (auto gain = Core::ui()->Open<PopupGainItem>()) gain->SetData(gainItem);
    ShowBoxesClosed();
  }
  Render();
}

void TreasureHunt::BlockTapsAndPlayOpening(const Ptr<objSpineAni>& box) {
  opensBox = true;
  BeginOpeningAndBlockTaps();
  Core::sound()->Effect("osv_effect_gold_chest_open");
  box->SetFreeze(false);
  box->PlayAnimation("boxopen", Handler(this, &TreasureHunt::OpenAniEnd));
}

// Shows both boxes closed.
void TreasureHunt::ShowBoxesClosed() {
  for (auto& box : {goldBox, silverBox}) {
    box->SetTimeScale(1);
    box->PlayAnimation("boxopen", false);
    box->SetFreeze(true);
  }
}

void TreasureHunt::OpenGoldBoxIfEnoughKeys() {
  if (!dashboard || IsOpening() || dashboard->key < KeysForGoldBox()) return;
  BlockTapsAndPlayOpening(goldBox);
  APIService::TreasureHuntKey(dashboard->pkgCode);
}

void TreasureHunt::OpenSilverBoxIfGiftReady() {
  if (!dashboard || IsOpening() || !bNextReward) return;
  BlockTapsAndPlayOpening(silverBox);
  APIService::TreasureHuntBonus(dashboard->pkgCode, rewardBoxIdx);
}

void TreasureHunt::OnBoxOpened(const JSONObject& json) {
  if (CancelOpeningIfFailed(json)) return;
  ReadReplyOrCancel([&] {
    dashboard = Read<THDashboard>(json["dashboard"]);
    gainItem = Read<ItemData>(json["item"]);
  });
}

std::string TreasureHunt::CrystalPriceText(int cost) const {
  return Common::GetI2Text(PriceTextKey(), Common::ConvertCommaNumber(cost));
}

void TreasureHunt::ConfirmPriceAndOpenAll() {
  if (!dashboard) return;
  auto open = [this, price = dashboard->allSpinCost] {
    if (dashboard->allSpinCost != price)
      return ConfirmPriceAndOpenAll();  // another board came meanwhile
    Mutate([this] { return APIService::TreasureHuntSpinAll(dashboard->pkgCode); },
           &TreasureHunt::OnAllChestsOpened, &TreasureHunt::ReloadIfStaleAfterRefusal);
  };
  AskPlayer("", Common::GetI2Text("confirm_spin_all", CrystalPriceText(dashboard->allSpinCost)),
            Handler(this, open));
}

void TreasureHunt::ReloadIfStaleAfterRefusal(const JSONObject& json) { ReloadIfBoardStale(json); }

void TreasureHunt::OnAllChestsOpened(const JSONObject& json) {
  dashboard = Read<THDashboard>(json["dashboard"]);
  if (auto gain = Core::ui()->Open<PopupItemsGain>())
    gain->SetItems(ReadList<Ref<ItemData>>(json["items"]));
  Render();
}

// --- drawing

void TreasureHunt::Render() {
  RenderCrystalBalance();
  if (!dashboard) return;
  SetText(txtResetCost, std::to_string(dashboard->resetCost));
  RenderMainItem();
  RenderPrizes();
  RenderChests();
  RenderKeys();
  UpdateChestsUntilGift();
  const int opened = dashboard->openedItems.Count(), all = dashboard->allItems.Count();
  SetText(txtOpenAllCry, dashboard->allSpinCost);
  SetVisible(btnOpenAll, opened < all - 1);
  SetVisible(btnNext, opened == all && nextDashboard);
}

void TreasureHunt::RenderCrystalBalance() {
  const int64_t now = CrystalBalanceOrMinusOne();
  if (now < 0) return;  // not known yet
  if (strNowCrystal && *strNowCrystal != now)
    FloatingText::Show(CrystalBalanceText(), now - *strNowCrystal);
  strNowCrystal = now;
  SetText(CrystalBalanceText(), now);
}

// Checks off one row for each prize that was won, even if rows are equal.
void TreasureHunt::RenderPrizes() {
  for (auto& item : dashboard->allItems) item->chooseCompose = false;
  lstAcquirableItem->Renew(dashboard->allItems);
  for (auto& won : dashboard->openedItems)
    for (auto& cell : lstAcquirableItem->items) {
      auto item = cell->GetData<ItemData>();
      if (item->code != won->code || item->amount != won->amount || item->chooseCompose) continue;
      dynamic_cast<NodeItem&>(*cell.get()).SetChooseImage(true);
      break;
    }
}

void TreasureHunt::RenderChests() {
  lstTreasureHunt->Renew(dashboard->treasures);
  for (auto& row : lstTreasureHunt->items)
    dynamic_cast<TreasureChest&>(*row.get()).SetCost(dashboard->spinCost);
}

void TreasureHunt::RenderKeys() {
  dashboard->key = std::min(dashboard->key, KeysForGoldBox());
  SetVisible(goldBoxShine, dashboard->key >= KeysForGoldBox());
  for (int i = 0; i < objKey.Count(); i++) SetVisible(objKey[i], i < dashboard->key);
}

void TreasureHunt::UpdateChestsUntilGift() {
  nextReward = rewardBoxIdx = 0;
  bNextReward = false;
  const Gifts gifts = GiftsByChestCount();
  const int known = std::min(gifts.Count(), dashboard->bonus.Count());
  for (int i = 0; i < known && !bNextReward; i++) {
    if (dashboard->totalSpin < gifts[i]->level) {
      nextReward = gifts[i]->level - dashboard->totalSpin;
      break;
    }
    bNextReward = !dashboard->bonus[i];
    if (bNextReward) rewardBoxIdx = i;
  }
  SetVisible(silverBoxShine, bNextReward);
  const bool all = !dashboard->bonus.empty() && dashboard->bonus.back();
  SetText(txtNextReward, bNextReward ? Common::GetI2Text("event_gift_ready")
                         : all       ? Common::GetI2Text("finished")
                                     : Common::GetI2Text("event_next_reward", nextReward));
}

void TreasureHunt::RenderTime() {
  constexpr double kDay = 86400;
  if (!dashboard) return;
  auto left = [](Time end) { return double(Data()->GetRemainSec(end)); };
  ShowTimeLeft(slEventEnd, txtEventEndTime, left(dashboard->ended),
               dashboard->ended - dashboard->started);
  ShowTimeLeft(slEventUpdate, txtEventUpdate, left(dashboard->expired), kDay);
  if (IsOpening()) return;
  if (ending.FiresOnce(dashboard->expired) || ending.FiresOnce(dashboard->ended)) Load();
}

// --- a chest

void TreasureChest::Start() {
  for (auto& part : {Ptr<Node>(chestAni->node()), btnOpen, btnFree})
    AddClick(part, &TreasureChest::OnClickOpen);
  if (panelChest->ActiveInTree()) Run(StartIdleAnimation());
}

// The chests move independently.
Sequence TreasureChest::StartIdleAnimation() {
  chestAni->SetTimeScale(random::Range(0.9f, 1.1f));
  chestAni->SetFreeze(true);
  co_await Seconds(random::Range(0.f, 1.5f));
  chestAni->SetFreeze(false);
}

void TreasureChest::SetData(const Ref<Record>& record) {
  const bool wasOpen = panelItem->active();
  data = record.As<THTreasureData>();
  if (!data) return;
  if (data->code != 0) {
    auto item = Make<ItemData>();
    item->code = data->code;
    item->amount = data->amount;
    nodeItem->StopUpdate();
    nodeItem->SetData(item);
    nodeItem->GainAni(false);
  }
  if (data->status != kClosed && data->status != kOpened) return;
  const bool open = data->status == kOpened;
  SetVisible(panelChest, !open);
  SetVisible(panelItem, open);
  if (!open && chestAni->GetAnimationName() != "eventbox_idle")
    chestAni->PlayAnimation("eventbox_idle", true);
  if (!open || wasOpen || !node()->ActiveInTree()) return;
  tween::Scale(nodeItem->node(), 0.4f, 0.35f).Reverse().Ease(Easing::kOutBack);
}

void TreasureChest::SetCost(int price) {
  cost = price;
  SetVisible(btnFree, cost == 0);
  SetVisible(btnOpen, cost != 0);
  SetText(txtCost, std::to_string(cost));
}

void TreasureChest::OnClickOpen() {
  auto* hunt = node()->HereOrAbove<TreasureHunt>();
  if (!hunt || !hunt->dashboard || hunt->IsOpening() || !data || data->status != kClosed) return;
  if (hunt->CrystalBalanceOrMinusOne() < cost) return hunt->OfferCrystals();
  hunt->PayAndOpenChest(index);
  Core::sound()->Effect("osv_effect_package_chest_open");
  chestAni->SetFreeze(false);
  chestAni->PlayAnimation("eventbox_open", Handler(hunt, &TreasureHunt::OpenAniEnd));
}

}  // namespace ostravel
