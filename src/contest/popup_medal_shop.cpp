#include "contest/popup_medal_shop.h"

#include <algorithm>

#include "cards/node_item.h"
#include "engine/data/mapper.h"
#include "net/api_shrines.h"
#include "services/common.h"
#include "services/core.h"
#include "state/contest_records.h"
#include "state/contest_state.h"
#include "ui/onlookers.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupMedalShop, BackPopup, lstItems, txtMedal)
FIELDS(NodeMedalShopItem, Item, nodeItem, btnBuy, goSoldOut, txtCost, txtAmount, txtMultiUse,
       txtButon, imgSale, imgCost)

void PopupMedalShop::Start() {
  WatchQuery(
      lstItems->node(), [this] { return APIService::ShrineMedalShopList(foId); },
      &PopupMedalShop::OnList);
  PollForChanges(this, &PopupMedalShop::Refetch);
}

void PopupMedalShop::OnList(const JSONObject& json) {
  owner = json["owner"].Bool();
  SessionState<ContestState>()->shrineOwner = owner;
  SessionState<ContestState>()->shrineFOId = foId;
  ShowOffers(json);
}

void PopupMedalShop::Buy(int code) {
  Mutate([this, code] { return APIService::ShrineMedalShopBuy(foId, code); },
         &PopupMedalShop::ShowOffers,
         &PopupMedalShop::Refetch);  // others may have bought it
}

void PopupMedalShop::ShowOffers(const JSONObject& json) {
  data = ReadList<Ref<MedalShopItemData>>(json["shopItems"]);
  medal = json["medal"].Int();
  std::stable_sort(data.begin(), data.end(),
                   [](const auto& a, const auto& b) { return a->sort < b->sort; });
  Render();
}

void PopupMedalShop::Render() {
  lstItems->Renew(data);
  SetText(txtMedal, Common::ConvertCommaNumber(medal));
}

// --- an offer

void NodeMedalShopItem::Start() { AddClick(btnBuy, &NodeMedalShopItem::OnClickBuy); }

void NodeMedalShopItem::Render() {
  nodeItem->ShowWithoutAmount(data->code);
  SetText(txtAmount,
          data->max ? Common::GetI2Text("remain donation", Common::ConvertCommaNumber(data->remain))
                    : "");
  SetVisible(btnBuy, true);
  SetVisible(goSoldOut, false);
  SetText(txtCost, Common::ConvertCommaNumber(data->cost));
}

void NodeMedalShopItem::OnClickBuy() {
  auto shop = Core::ui()->Get<PopupMedalShop>();
  if (!shop) return;
  if (shop->owner) return shop->Buy(data->code);
  TellPlayer("", Common::GetI2Text("info_medal_shop_purchase"));
}

}  // namespace ostravel
