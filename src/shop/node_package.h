// Rows for packages in the shop, and their contents.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeItem;

// Base of rows for an offer. The row is rendered at every step of its purchase.
class PackageRow : public ItemOf<KingdomPkgData> {
 public:
  void SetData(const Ref<Record>& record) override;
  // The offers of a reply, in order.
  static List<Ref<KingdomPkgData>> Read(const JSONObject& json);

 protected:
  void ShowBanner(const Ptr<Image>& banner);
  void ShowName(const Ptr<Text>& name);
  void ShowPrice(const Ptr<Text>& price);
  void Refresh();  // refetches the list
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

// An offer that is available from a VIP level on.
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

// An offer that is available again each day, week or month. One of them is free.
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
  void OnPkgFree();
};

// A subscription, which pays something each day.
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
  bool ran = false;  // the offer was active when it was last rendered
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

// An item of a package as a line of text.
class NodePackageInfo : public Item {
 public:
  Ptr<Text> txtItemName, txtAmount;
  Ref<ItemData> item;
  void SetData(const Ref<Record>& record) override;
  void Render() override;
  Ref<Record> GetData() const override;
};

}  // namespace ostravel
