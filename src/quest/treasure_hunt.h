// Base of both treasure hunts: a board of closed chests with a list of prizes, keys for a golden
// box, and gifts for many opened chests. The server draws the prizes.
#pragma once

#include <optional>

#include "state/expiry.h"
#include "state/shop_records.h"
#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class NodeItem;
class objSpineAni;

struct THPlatinumBonusRewards : Record {
  int level = 0, item = 0, count = 0;  // needed chests, and the gift
};

struct THDashboard : Record {
  int pkgCode = 0, mainItemCode = 0;
  Time started, ended, expired;
  int freeSpinTime = 0;
  List<Ref<THTreasureData>> treasures;
  List<Ref<ItemData>> allItems, openedItems;
  int key = 0, spinCost = 0, allSpinCost = 0, totalSpin = 0, resetCost = 0;
  List<uint8_t> bonus;  // gifts that were taken
  List<Ref<ItemData>> keyRewards;
  List<Ref<THPlatinumBonusRewards>> bonusRewards;
  int64_t blueCrystal = 0;
};

class TreasureHunt : public Popup {
 public:
  Ptr<Node> btnBack, btnReset, btnGoldBoxInfo, btnSilverBoxInfo, btnOpenAll, btnNext;
  Ptr<Slider> slEventEnd, slEventUpdate;
  Ptr<Text> txtEventEndTime, txtEventUpdate, txtResetCost, txtNextReward, txtOpenAllCry;
  Ptr<ListView> lstAcquirableItem, lstTreasureHunt;
  List<Ptr<Node>> objKey;
  Ptr<objSpineAni> goldBox, silverBox, goldBoxShine, silverBoxShine;

  Ref<THDashboard> dashboard, nextDashboard;
  Ref<ItemData> gainItem;  // from a box
  int nextReward = 0;      // chests until the next gift
  bool bNextReward = false;
  int rewardBoxIdx = 0;

  // Called when a chest was tapped; its animation is running already.
  void PayAndOpenChest(int index);
  void OpenAniEnd();
  bool IsOpening() const { return opening; }
  void CheckDashboard(const Ref<ItemData>& item);
  virtual int64_t CrystalBalanceOrMinusOne() const = 0;
  virtual void OfferCrystals() = 0;  // the player has too few crystals

  void Start() override;
  void Render() override;
  void Close() override;
  void OnDestroy() override;

 protected:
  using Gifts = List<Ref<THPlatinumBonusRewards>>;
  virtual int KeysForGoldBox() const = 0;
  virtual const char* PriceTextKey() const = 0;
  virtual Gifts GiftsByChestCount() const = 0;
  virtual Ptr<Text> CrystalBalanceText() const = 0;
  virtual void ShowGiftsByChestCount() = 0;
  virtual void RenderMainItem() {}
  void RenderCrystalBalanceLater();

 private:
  void OnDashboard(const JSONObject& json);
  void ReloadOrCloseAfterRefusal(const JSONObject& json);
  void CloseIfOverOrNotLoaded();
  bool ReloadIfBoardStale(const JSONObject& json);
  void OnChestOpened(const JSONObject& json);
  void OnAllChestsOpened(const JSONObject& json);
  void ReloadIfStaleAfterRefusal(const JSONObject& json);
  void OnBoxOpened(const JSONObject& json);
  void Load();
  bool IsOverOrNotLoaded() const;
  void BeginOpeningAndBlockTaps();
  void ClearOpeningAndUnblockTaps();
  void UnblockTaps();
  bool CancelOpeningIfFailed(const JSONObject& json);
  void CancelOpening();
  void ReadReplyOrCancel(const std::function<void()>& read);
  void Finish();
  void BlockTapsAndPlayOpening(const Ptr<objSpineAni>& box);
  void ShowBoxesClosed();
  void OpenGoldBoxIfEnoughKeys();
  void OpenSilverBoxIfGiftReady();
  void ConfirmPriceAndOpenAll();
  std::string CrystalPriceText(int cost) const;
  void RenderCrystalBalance();
  void RenderPrizes();
  void RenderChests();
  void RenderKeys();
  void UpdateChestsUntilGift();
  void RenderTime();
  // An opening is complete when its animation has ended (`moved`) and its reply has come
  // (`answered`), in any order.
  Ptr<Over> cover;
  bool opening = false, moved = false, answered = false;
  bool opensBox = false;
  std::optional<int64_t> strNowCrystal;
  Expiry ending;
};

// A chest on the board, with its content if it is open.
class TreasureChest : public ItemOf<THTreasureData> {
 public:
  Ptr<Node> panelChest, panelItem, btnOpen, btnFree;
  Ptr<objSpineAni> chestAni;
  Ptr<Text> txtCost;
  Ptr<NodeItem> nodeItem;
  int cost = 0;

  void SetCost(int price);
  void OnClickOpen();
  void SetData(const Ref<Record>& record) override;
  void Start() override;

 private:
  Sequence StartIdleAnimation();
};

class NodeTreasureHunt : public TreasureChest {};
class NodeTreasureHuntPlatinum : public TreasureChest {};

}  // namespace ostravel
