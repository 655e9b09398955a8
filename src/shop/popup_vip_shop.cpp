#include "shop/popup_vip_shop.h"

#include <algorithm>

#include "cards/node_item.h"
#include "engine/data/mapper.h"
#include "kingdom/building_info.h"
#include "net/api_shop.h"
#include "services/capitals.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/shop_records.h"
#include "state/table.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupVIPShop, KingdomFocusPopup, mPopupBase, panelDsa, txtDsaAmount, objBuyAll, objImgCheck,
       lstItems, barNextCaravan, txtNextCaravan, goMain)
FIELDS(NodeVIPShopItem, Item, nodeItem, imgSale, btnBuy, objBtnMultiUse, goSoldOut, txtMultiUse,
       txtCost, imgCost, txtVIP, txtAmount, txtButon, txtBuy, showMulty)

using Code = Consts::ItemCode;

namespace {

enum Tab { kVip, kDsa };

}  // namespace

void PopupVIPShop::Start() {
  Listen("s/item/update", &PopupVIPShop::ShowDsaBalance);
  SetVisible(objImgCheck, buyAll);
  AddClick(objBuyAll, Handler(this, &PopupVIPShop::OnClickBuyAll), false);
  mPopupBase->SetChangeTabIdxCB(Handler(this, &PopupVIPShop::ChangeTab));
  EveryFixedFrame(Handler(this, &PopupVIPShop::UpdateTime));
  KingdomFocusPopup::Start();
  ChangeTab();
}

void PopupVIPShop::SetInfo(int positionCode) {
  KingdomFocusPopup::SetInfo(positionCode);
  SetText(txtTitle, Common::GetI2Text("VIP SHOP"));
}

void PopupVIPShop::ChangeTab() {
  const bool dsa = mPopupBase->GetSelectTabIdx() == kDsa;
  SetVisible(panelDsa, dsa);
  lstItems->Set(List<Ref<Record>>());  // clears the list, in case there is no reply
  Query(
      goMain, [dsa] { return dsa ? APIService::DsaVIPShopList() : APIService::VIPShopList(); },
      &PopupVIPShop::OnVIPShopList);
}

void PopupVIPShop::OnVIPShopList(const std::string& path, const JSONObject& json) {
  data = Read<VIPShopInfo>(json[path == "/kingdom/dsavipshop/list" ? "dsaVipShop" : "vipShop"]);
  Render();
}

void PopupVIPShop::Buy(const Ref<VIPShopData>& offer, int amount) {
  const bool dsa = offer->vip <= 0;
  Core::sound()->Effect("osv_effect_buy");
  Mutate(
      goMain,
      [dsa, code = offer->code, amount] {
        return dsa ? APIService::DsaVIPShopBuy(code, amount) : APIService::VIPShopBuy(code, amount);
      },
      &PopupVIPShop::OnVIPShopBuy);
}

void PopupVIPShop::OnVIPShopBuy(const JSONObject& json) {
  // The player may have opened the other tab.
  const bool dsa = mPopupBase->GetSelectTabIdx() == kDsa;
  for (const char* name : {"vipShopItem", "dsaVipShop", "dsaVipShopItem"})
    if (auto now = dsa == (*name == 'd') ? Read<VIPShopData>(json[name]) : nullptr)
      for (auto& offer : data->items)
        if (offer->code == now->code) offer = now;
  lstItems->Renew(data->items);
}

void PopupVIPShop::Render() {
  if (!data) return;
  UpdateTime();
  lstItems->Set(data->items);
  PassBuyAllToRows();
  ShowDsaBalance();
}

void PopupVIPShop::PassBuyAllToRows() {
  for (auto& item : lstItems->items)
    if (auto* row = dynamic_cast<NodeVIPShopItem*>(item.get())) row->BuyAll(buyAll);
}

void PopupVIPShop::ShowDsaBalance() {
  SetText(txtDsaAmount, Common::ConvertCommaNumber(Data()->GetNumItem(Code::dsa)));
}

void PopupVIPShop::UpdateTime() {
  if (!data) return;
  const int64_t left = Data()->GetRemainSec(data->expired);
  if (left <= 0) return Hide();
  SetText(txtNextCaravan, Common::ConvertSecToTimeString(left));
  barNextCaravan->SetValue(data->time > 0 ? float(data->time - left) / float(data->time) : 0);
}

void PopupVIPShop::OnClickBuyAll() {
  buyAll = !buyAll;
  SetVisible(objImgCheck, buyAll);
  PassBuyAllToRows();
}

// --- an offer

bool NodeVIPShopItem::IsForPledged() const { return data->vip <= 0; }

void NodeVIPShopItem::Start() {
  AddClick(btnBuy, [this] { Buy(buyAll ? data->numRemain : 1); });
  AddClick(objBtnMultiUse, [this] {
    if (numMultiUse > 0 && data->numRemain > 0) Buy(numMultiUse);
  });
}

void NodeVIPShopItem::BuyAll(bool all) {
  buyAll = all;
  Render();
}

void NodeVIPShopItem::Render() {
  if (!data) return;
  nodeItem->ShowWithoutAmount(data->code);
  SetText(txtVIP, IsForPledged() ? ToUpperCase(Common::GetI2Text("dsa_pledging_lv", data->pledging))
                                 : "VIP " + std::to_string(data->vip));
  SetText(txtAmount, Common::GetI2Text("remain donation", data->numRemain));
  const bool open = !data->lockState && data->numRemain > 0 && !data->needs.empty();
  SetVisible(btnBuy, open);
  SetVisible(objBtnMultiUse, open && showMulty && data->numRemain > 1);
  SetVisible(goSoldOut, !open);
  if (open)
    ShowPriceAndBuyButtons();
  else if (!data->lockState)
    SetText(txtButon, Common::GetI2Text("Sold Out"));
  else
    SetText(txtButon, IsForPledged() ? ToUpperCase(Common::GetI2Text(
                                           "dsa_pledging_vip_shop_limited", data->pledging))
                                     : Common::GetI2Text("vip shop limited", data->vip));
  const int sale = int(data->discount * 100);
  SetVisible(imgSale, data->discount > 0);
  if (data->discount > 0) SetImage(imgSale, "Image/img/img_sale-" + std::to_string(sale));
}

void NodeVIPShopItem::ShowPriceAndBuyButtons() {
  auto price = data->needs[0];
  SetImage(imgCost, price->code == Code::dsa
                        ? "Image/Icon/icon100_dsa"
                        : "Image/Icon/icon_item/icon_" + std::to_string(price->code));
  SetText(txtCost, Common::ConvertCommaNumber(
                       Table::TotalPrice(price->amount, buyAll ? data->numRemain : 1)));
  SetText(txtBuy, Common::GetI2Text(buyAll ? "buyAll" : "BUY"));
  SetButtonImages(
      btnBuy, price->code == Code::crystal ? "Image/btn/btn80_orange" : "Image/btn/btn80_yellow");
  numMultiUse = std::min(10, data->numRemain);
  SetText(txtMultiUse, "X" + std::to_string(numMultiUse));
}

void NodeVIPShopItem::Buy(int amount) {
  if (auto* shop = node()->HereOrAbove<PopupVIPShop>()) shop->Buy(data, amount);
}

}  // namespace ostravel
