// The shop for VIP players, with offers by level.
#pragma once

#include "kingdom/focus_popup.h"
#include "ui/list_view.h"

namespace ostravel {

class NodeItem;
class PopupBase;

class PopupVIPShop : public KingdomFocusPopup {
 public:
  Ptr<PopupBase> mPopupBase;
  Ptr<Node> panelDsa;
  Ptr<Text> txtDsaAmount;
  Ptr<Node> objBuyAll, objImgCheck;
  Ptr<ListView> lstItems;
  Ptr<Slider> barNextCaravan;
  Ptr<Text> txtNextCaravan;
  Ptr<Node> goMain;
  Ref<VIPShopInfo> data;
  bool buyAll = false;

  void Buy(const Ref<VIPShopData>& offer, int amount);
  void SetInfo(int positionCode) override;
  void Start() override;
  void Render() override;

 private:
  void ChangeTab();
  void OnVIPShopBuy(const JSONObject& json);
  void OnVIPShopList(const std::string& path, const JSONObject& json);
  void OnClickBuyAll();
  void UpdateTime();
  void ShowDsaBalance();
  void PassBuyAllToRows();
};

class NodeVIPShopItem : public ItemOf<VIPShopData> {
 public:
  Ptr<NodeItem> nodeItem;
  Ptr<Image> imgSale;
  Ptr<Node> btnBuy, objBtnMultiUse, goSoldOut;
  Ptr<Text> txtMultiUse, txtCost;
  Ptr<Image> imgCost;
  Ptr<Text> txtVIP, txtAmount, txtButon, txtBuy;
  int numMultiUse = 0;
  bool showMulty = false, buyAll = false;

  void BuyAll(bool all);
  void Start() override;
  void Render() override;

 private:
  bool IsForPledged() const;
  void ShowPriceAndBuyButtons();
  void Buy(int amount);
};

}  // namespace ostravel
