#include "shop/popup_caravan.h"

#include "cards/node_item.h"
#include "engine/core/settings.h"
#include "engine/data/mapper.h"
#include "kingdom/building_info.h"
#include "net/api_shop.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/shop_records.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupCaravan, KingdomFocusPopup, lstItems, barNextCaravan, txtNextCaravan, goMain)
FIELDS(NodeCaravanItem, Item, nodeItem, imgSale, btnBuy, goSoldOut, txtCost, imgCost)

using Code = Consts::ItemCode;

void PopupCaravan::Start() {
  // Hides the trading post's bubble until the next caravan comes.
  settings::SetText("caravan", IsoTime(Data()->GetServerTime()));
  KingdomFocusPopup::Start();
  EveryFixedFrame(Handler(this, &PopupCaravan::UpdateTime));
  // A higher trading post has more offers.
  WatchQuery(goMain, [] { return APIService::CaravanList(); }, &PopupCaravan::OnCaravanList,
             {"s/building/update"});
}

// Two shops share the building, each with its own name.
void PopupCaravan::SetInfo(int positionCode) {
  KingdomFocusPopup::SetInfo(positionCode);
  SetText(txtTitle, Common::GetI2Text("CARAVAN"));
}

void PopupCaravan::Buy(const Ref<CaravanItemData>& offer) {
  Core::sound()->Effect("osv_effect_buy");
  Mutate(
      goMain, [offer] { return APIService::CaravanBuy(offer->_id); }, &PopupCaravan::OnCaravanList);
}

void PopupCaravan::OnCaravanList(const JSONObject& json) {
  data = Read<CaravanData>(json["caravan"]);
  Render();
}

void PopupCaravan::Render() {
  if (!data) return;
  UpdateTime();
  lstItems->Renew(data->items);
}

void PopupCaravan::UpdateTime() {
  if (!data) return;
  const int64_t left = Data()->GetRemainSec(data->expired);
  if (left <= 0) return Hide();
  SetText(txtNextCaravan, Common::ConvertSecToTimeString(left));
  barNextCaravan->SetValue(data->time > 0 ? float(data->time - left) / float(data->time) : 0);
}

void NodeCaravanItem::Start() { AddClick(btnBuy, &NodeCaravanItem::OnClickBuy); }

void NodeCaravanItem::Render() {
  if (!data) return;
  auto item = Make<ItemData>();
  item->code = data->code;
  item->amount = 1;
  nodeItem->SetData(item);
  const bool there = data->amount > 0;
  SetVisible(btnBuy, there);
  SetVisible(goSoldOut, !there);
  if (there) {
    SetText(txtCost, Common::ConvertCommaNumber(data->cost));
    SetImage(imgCost, "Image/Icon/icon_item/icon_" + std::to_string(data->costItemCode));
    SetButtonImages(btnBuy, data->costItemCode == Code::crystal ? "Image/btn/btn80_orange"
                                                                : "Image/btn/btn80_yellow");
  }
  SetVisible(imgSale, data->saleRate > 0);
  if (data->saleRate > 0) SetImage(imgSale, "Image/img/img_sale-" + std::to_string(data->saleRate));
}

void NodeCaravanItem::OnClickBuy() {
  if (auto* caravan = node()->HereOrAbove<PopupCaravan>()) caravan->Buy(data);
}

}  // namespace ostravel
