// Handlers for items: pushes, uses, purchases, and toasts about gains.
#include "engine/data/mapper.h"
#include "net/api_account.h"
#include "net/api_items.h"
#include "net/event_manager.h"
#include "net/handlers.h"
#include "services/common.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "shop/popup_items_gain.h"
#include "shop/popup_shop.h"
#include "state/ability_codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/events.h"
#include "state/goods_state.h"
#include "state/item_codes.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "ui/reddot.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

using Item = Consts::ItemCode;

bool IsChest(int code) {
  return code == Item::silver_chest || code == Item::gold_chest || code == Item::platinum_chest;
}

int RequestedItem(const Ref<cRequest>& request) {
  return request ? request->param["code"].Int() : 0;
}

void ItemList(const Json& reply, const Ref<cRequest>& request) {
  auto data = Data();
  data->items = ReadList<Ref<ItemData>>(reply["items"]);
  data->SortItems();
  SessionState<GoodsState>()->known = true;
  // A push about loot may arrive before an older reply that doesn't include it.
  if (request && SessionState<GoodsState>()->newsAt > request->sendTime) APIService::ItemList();
}

// Shows the content of chests and letters, even if their window is closed.
void ShowGainsIfWindowClosed(const Json& reply, const Ref<cRequest>& request) {
  const auto gains = ReadList<Ref<ItemData>>(reply["gainItems"]);
  if (gains.empty() || !request || !request->IsAbandoned()) return;
  if (auto popup = Core::ui()->Popup<PopupItemsGain>()) popup->SetItems(gains);
}

void StoreFreeChestAndShowGains(const Json& reply, const Ref<cRequest>& request) {
  Tracker::Event("chest_open");
  ShowGainsIfWindowClosed(reply, request);
  Data()->kingdom->freeChest = Read<FreeChestData>(reply["freeChest"]);
}

// Subtracts used items, unless a push has done so. Reply and push come in any order, and one may be
// missing. The server uses no more items than the highest level needs.
void SubtractUsedUnlessPushed(const Json& reply, const Ref<cRequest>& request) {
  if (!request || request->param["isBuy"].Int()) return;
  const int code = RequestedItem(request);
  const int amount = (reply.Has("used") ? reply["used"] : request->param["amount"]).Int();
  if (code == 0 || amount == 0) return;
  APIService::CallbackItemUpdate("item/use", code, amount);
  const auto& taken = SessionState<GoodsState>()->takenAt;
  auto told = taken.find(code);
  const bool gone = told != taken.end() && told->second >= request->sendTime;
  if (!gone) Data()->useItem(code, amount);
}

void SubtractUsedAndShowGains(const Json& reply, const Ref<cRequest>& request) {
  if (IsChest(RequestedItem(request))) Tracker::Event("chest_open");
  ShowGainsIfWindowClosed(reply, request);
  SubtractUsedUnlessPushed(reply, request);
}

void TrackPurchase(const Ref<cRequest>& request) {
  const int code = RequestedItem(request);
  Tracker::Event("buy_shop_item");
  if (code >= Item::vip_10 && code <= Item::vip_10k) Tracker::Event("buy_vippoint");
}

// Shows what was bought, since the shop's window may be closed by now.
void ToastPurchase(const Json&, const Ref<cRequest>& request) {
  if (!request) return;
  const Json amount = request->param["amount"];  // some shops sell single pieces
  PopupShop::ToastPurchase(RequestedItem(request), amount ? amount.Int() : 1);
}

void TrackAndToastShopPurchase(const Json& reply, const Ref<cRequest>& request) {
  TrackPurchase(request);
  ToastPurchase(reply, request);
}

void TrackAndToastVipPurchase(const Json& reply, const Ref<cRequest>& request) {
  Tracker::Event("buy_vip_item");
  ToastPurchase(reply, request);
}

void TrackAndToastCaravanPurchase(const Json& reply, const Ref<cRequest>& request) {
  Tracker::Event("buy_caravan_item");
  if (!request) return;
  const std::string id = request->param["caravanItemId"].Str();
  for (auto& offer : ReadList<Ref<CaravanItemData>>(reply["caravan"]["items"]))
    if (offer->_id == id &&
        !Item::IsSeasonEventItem(offer->code))  // gains of these are shown anyway
      PopupShop::ToastPurchase(offer->code, 1);
}

void TrackBuyAndUse(const Json&, const Ref<cRequest>& request) {
  TrackPurchase(request);
  if (IsChest(RequestedItem(request))) Tracker::Event("chest_open");
}

void ReportCrystalPackChange(const ItemUpdated& news) {
  const int code = news.update->item->code;
  if (code >= Item::crystal_10 && code <= Item::crystal_10k)
    APIService::CallbackItemUpdate("callback/itemupdate", code, news.update->delta);
}

// Shows gains of collectible items for events.
void ToastEventGainOrUpdateDot(const ItemUpdated& news) {
  using Ability = Consts::AbilityCode;
  const auto& item = news.update->item;
  const int code = item->code, gained = news.update->delta;
  if (gained <= 0) return;
  auto row = item->jdItem();
  const int ability = row ? row->ability_1 : 0;
  const bool isHorn = ability == Ability::recall_monster && !Find<ShopPage>();
  if (ability == Ability::package_item)
    EventManager::TriggerEvent("s/pkgitem/new", "/pkgitem/new");
  else if (isHorn || Item::IsSeasonEventItem(code))
    Core::ui()->AddToast(Common::GetI2Text("toast_collect_item",
                                           Common::GetI2Text("item_" + std::to_string(code)),
                                           Common::ConvertCommaNumber(gained)));
}

const On<ItemUpdated> crystals{ReportCrystalPackChange}, gain{ToastEventGainOrUpdateDot};
const On<StackUsedUp> usedUp{[](const StackUsedUp&) { APIService::ItemList(); }};

int64_t CountNewItems() { return Data()->newItem; }
const DotCount dots[]{{"inventory", CountNewItems},
                      {"inventory_others", CountNewItems, {"OTHERS"}}};

const OnReply replies[]{{"/item/list", ItemList, OnReply::kRetriedSnapshot},
                        {"/item/freechest", StoreFreeChestAndShowGains},
                        {"/item/use", SubtractUsedAndShowGains},
                        {"/mail/claim/items", ShowGainsIfWindowClosed},
                        {"/mail/claim/all", ShowGainsIfWindowClosed},
                        {"/mail/delete", ShowGainsIfWindowClosed},
                        {"/mail/delete/all", ShowGainsIfWindowClosed},
                        {"/kingdom/task/speedup", SubtractUsedUnlessPushed},
                        {"/kingdom/heal/speedup", SubtractUsedUnlessPushed},
                        {"/kingdom/shop/items/buy", TrackAndToastShopPurchase},
                        {"/item/buyuse", TrackBuyAndUse},
                        {"/kingdom/caravan/buy", TrackAndToastCaravanPurchase},
                        {"/kingdom/vipshop/buy", TrackAndToastVipPurchase},
                        {"/kingdom/dsavipshop/buy", ToastPurchase},
                        {"/field/shrine/medalshop/buy", ToastPurchase}};

}  // namespace
}  // namespace ostravel
