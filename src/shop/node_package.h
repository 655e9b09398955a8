// Packages on the shelves of the shop, and what is in them.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeItem;

// The base of rows that show an offer. The row is drawn anew at every step of its purchase.
class PackageRow : public ItemOf<KingdomPkgData> {
 public:
  void SetData(const Ref<Record>& record) override;
  // The offers of a reply, in their order in the shop.
  static List<Ref<KingdomPkgData>> Read(const JSONObject& json);

 protected:
  void ShowBanner(const Ptr<Image>& banner);
  void ShowName(const Ptr<Text>& name);
  void ShowPrice(const Ptr<Text>& price);
  void Refresh();  // asks what is on the shelf now
  bool HasBonus() const;
  bool IsBuying() const;
};

class NodePackage : public PackageRow {
 public:
  Ptr<ListView> lstItems;
  Ptr<Text> txtName;
  Ptr<Image> imgTitle, imgMain;
  Ptr<Text> txtLimit;
  Ptr<Node> btnPurchase;
  Ptr<Text> txtCost;
  Ptr<Node> goBonus;
  Ptr<Text> txtBonus;
  Ptr<Node> btnWait, imgEvent;
  void Start() override;
  void Render() override;

 private:
  void ShowTitle();
  void ShowLimit();
};

// Only from a VIP level on.
class NodePackageVIP : public PackageRow {
 public:
  Ptr<ListView> lstItems;
  Ptr<Text> txtName;
  Ptr<Image> imgTitle, imgMain;
  Ptr<Text> txtLimit;
  Ptr<Node> btnPurchase, btnLock;
  Ptr<Text> txtCost;
  Ptr<Node> goBonus;
  Ptr<Text> txtBonus, txtLock;
  Ptr<Node> btnSoldOut, btnWait;
  void Start() override;
  void Render() override;
};

class NodePackageCrystal : public PackageRow {
 public:
  Ptr<Image> imgMain;
  Ptr<Text> txtCrystal;
  Ptr<Node> btnPurchase;
  Ptr<Text> txtCost;
  Ptr<Node> goBonus;
  Ptr<Text> txtBonus;
  void Start() override;
  void Render() override;
};

// Packages that come again each day, week or month. One of them is free.
class NodePackageLimited : public PackageRow {
 public:
  Ptr<Node> imgTitleBg;
  Ptr<Text> txtName, txtTitle;
  Ptr<Image> imgMain;
  Ptr<Node> goBonus;
  Ptr<Text> txtBonusBefore, txtBonusAfter;
  Ptr<ListView> lstItems;
  Ptr<Text> txtLimit, txtRenewal, txtRenewalTime;
  Ptr<Slider> slTime;
  Ptr<Node> btnPurchase;
  Ptr<Text> txtCostBefore, txtCost;
  Ptr<Node> btnFree, btnWait, btnSoldOut;
  void Start() override;
  void Render() override;

 private:
  struct Kind;
  const Kind& KindOf() const;
  bool IsFree() const;
  void RenderTime();
  void OnClickPurchase();
  void OnClickFree();
  void OnPkgPurchaseConfirm(const JSONObject& json);
  void OnPkgFree(const JSONObject& json);
};

// Pays out each day.
class NodePackageSubscription : public PackageRow {
 public:
  Ptr<Image> imgTitle;
  Ptr<Text> txtName;
  Ptr<Image> imgMain;
  Ptr<Text> txtLimit;
  Ptr<Node> btnPurchase, btnClaim, btnUpdate, btnUnlock;
  Ptr<Text> txtCost;
  Ptr<Node> goBonus;
  Ptr<Text> txtBonus, txtAmount, txtDesc;
  Ptr<NodeItem> nodeItem;
  Ptr<Text> txtDailyAmount;
  void Start() override;
  void Render() override;

 private:
  void RenderTime();
  void OnClickUnlock();
  void OnClaimed(const JSONObject& json);
  Ref<ItemData> DailyPart() const;
  bool ran = false;  // the offer's time ran when it was shown last
};

// A thing in a package.
class NodePackageItem : public ItemOf<ItemData> {
 public:
  Ptr<Text> txtName, txtAmount;
  Ptr<Image> imgItem, imgBG;
  void Start() override;
  void Render() override;
  void Tooltip() override;
};

// A thing in a package, as a line of text.
class NodePackageInfo : public Item {
 public:
  Ptr<Text> txtItemName, txtAmount;
  Ref<ItemData> item;
  void SetData(const Ref<Record>& record) override;
  void Render() override;
  Ref<Record> GetData() const override;
};

}  // namespace ostravel
