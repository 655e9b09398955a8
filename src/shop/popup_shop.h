// The item shop in the trading post, with prices in crystals.
#pragma once

#include "kingdom/focus_popup.h"
#include "ui/list_view.h"

namespace ostravel {

class NodeItem;
class PopupBase;

// Marks the page of a shop, which shows its own sales.
class ShopPage : public Component {};

class PopupShop : public KingdomFocusPopup {
 public:
  Ptr<PopupBase> popupBase;
  Ptr<ListView> lstItems;
  Ptr<NodeItem> nodeSelectedItem;
  Ptr<Text> txtSelectedItemName, txtSelectedItemDesc;
  Ptr<Node> btnMinus, btnPlus;
  Ptr<Input> inputField;
  Ptr<Node> btnBuy;
  Ptr<Text> txtCost;
  Ptr<Node> goMain;
  List<Ref<ItemData>> data;
  int selectedAmount = 1;
  Ref<ItemData> selectedItem;

  // Shows the bought items. Only for purchases, not for other gains.
  static void ToastPurchase(int code, int amount);
  void Start() override;
  void Render() override;

 private:
  void OnShopItemsList(const JSONObject& json);
  void ChangeTab();
  void OnSelect();
  void SetAmount(int amount);
  void OnItemBuy();
  List<Ref<ItemData>> FilterList(int category) const;
  static void SortingList(List<Ref<ItemData>>& list);
};

}  // namespace ostravel
