#include "shop/popup_caravan.h"

#include "engine/core/settings.h"
#include "engine/core/wall_clock.h"
#include "engine/data/mapper.h"
#include "kingdom/building_info.h"
#include "net/api_service.h"
#include "net/network.h"
#include "services/common.h"
#include "services/core.h"
#include "shop/node_item.h"
#include "state/codes.h"
#include "state/data_manager.h"
#include "state/shop_records.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupCaravan, KingdomFocusPopup, lstItems, barNextCaravan, txtNextCaravan, goMain)
FIELDS(NodeCaravanItem, Item, nodeItem, imgSale, btnBuy, goSoldOut, txtCost, imgCost)

using Code = Consts::ItemCode;

void PopupCaravan::Start() {
  Listen("/kingdom/caravan/list", &PopupCaravan::OnCaravan);
  Listen("/kingdom/caravan/buy", &PopupCaravan::OnCaravan);
  Listen("s/item/update", &PopupCaravan::OnItemUpdate);
  // The trading post calls until this one has been seen.
  settings::SetText("caravan", IsoTime(clock::Wall()));
  ShowLoading(goMain, 0);
  KingdomFocusPopup::Start();
  EveryFixedFrame(Handler(this, &PopupCaravan::UpdateTime));
  APIService::CaravanList();
}

// Two shops share the building: each has its own name.
void PopupCaravan::SetInfo(int positionCode) {
  KingdomFocusPopup::SetInfo(positionCode);
  SetText(txtTitle, Common::GetI2Text("CARAVAN"));
}

void PopupCaravan::OnCaravan(const std::string& path, const JSONObject& json) {
  HideLoading(goMain);
  if (json["noAnswer"].Bool()) {
    // A purchase that got lost may be done and paid: the list tells.
    if (path == "/kingdom/caravan/list")
      Network::Retry(json);
    else
      APIService::CaravanList();
  }
  if (!json["result"].Bool()) return;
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
  const int64_t left = DataManager::instance->GetRemainSec(data->expired);
  if (left <= 0) return Hide();
  SetText(txtNextCaravan, Common::ConvertSecToTimeString(left));
  barNextCaravan->SetValue(data->time > 0 ? float(data->time - left) / float(data->time) : 0);
}

// Collectibles of a season come with a word of their own.
void PopupCaravan::OnItemUpdate() {
  static const List<int> collectibles{Code::halloween_candy, Code::christmas_decoration,
                                      Code::anniversary_decoration, Code::anniversary_decoration3,
                                      Code::valentines_chocolate};
  auto update = DataManager::instance->updateItem;
  const int code = update->item->code;
  if (update->delta > 0 && !collectibles.Contains(code))
    Core::ui()->AddToast(Common::GetI2Text(
        "toast_buy_item", Common::GetI2Text("item_" + std::to_string(code)), update->delta));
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
    SetButtonImage(btnBuy, data->costItemCode == Code::crystal ? "Image/btn/btn80_orange"
                                                               : "Image/btn/btn80_yellow");
  }
  SetVisible(imgSale, data->saleRate > 0);
  if (data->saleRate > 0) SetImage(imgSale, "Image/img/img_sale-" + std::to_string(data->saleRate));
}

void NodeCaravanItem::OnClickBuy() {
  if (auto caravan = Core::ui()->Get<PopupCaravan>()) caravan->ShowLoading(caravan->goMain, 1);
  APIService::CaravanBuy(data->_id);
}

}  // namespace ostravel
