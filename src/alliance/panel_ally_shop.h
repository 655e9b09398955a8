// The alliance's shop, where members buy with their points, and the page where leaders restock it.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeItem;

// Base of both pages: a list of items, the selected one, and the amount.
class AllianceShelf : public UI {
 public:
  Ptr<ListView> lstItem;
  Ptr<NodeItem> nodeSelectedItem;
  Ptr<Text> txtSelectedItemName, txtSelectedItemDesc, txtMyAP, txtNeedAP;
  Ptr<Node> btnMinus, btnPlus, btnBuy, contents, boxSelectAmount, goEmptyItems;
  Ptr<Input> inputField;
  List<Ref<AllianceShopItemData>> itemList;
  int64_t selectedAmount = 1;
  Ref<AllianceShopItemData> selectedItem;

  void Start() override;
  void Render() override;

 protected:
  void SetAmount(int64_t amount);
  void SelectFirst();
  void ClearContents() { ClearChildren(contents); }
  virtual void EnableAmountAndBuyButtons(bool enabled);
  virtual int64_t StockOrUnlimited() const;  // of the selected item
  virtual int Price(const JDItem& row) const = 0;
  virtual std::string AvailablePoints() const = 0;
  virtual void OnSelect();
  virtual APIService::Mutation OnItemPurchase() = 0;
  virtual void RefetchAfterPurchase() { Refetch(); }  // another member may have been faster
};

class PanelAllyShop : public AllianceShelf {
 public:
  Ptr<Node> btnMax;
  int alliancePoint = 0;
  void Start() override;

 protected:
  void EnableAmountAndBuyButtons(bool enabled) override;
  int64_t StockOrUnlimited() const override;
  int Price(const JDItem& row) const override;
  std::string AvailablePoints() const override;
  void OnSelect() override;
  APIService::Mutation OnItemPurchase() override;

 private:
  void OnAmountMax();
  void OnAllianceShopList(const JSONObject& json);
  void RefetchAfterPurchase() override;
  bool bought = false;  // resets the amount for the next item
};

class PanelAllyShopSupply : public AllianceShelf {
 public:
  int ap = 0;
  void Start() override;

 protected:
  int Price(const JDItem& row) const override;
  std::string AvailablePoints() const override;
  APIService::Mutation OnItemPurchase() override;

 private:
  void OnAllianceShopSupplyList(const JSONObject& json);
};

}  // namespace ostravel
