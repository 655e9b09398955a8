// Handlers for offers and purchases, and for refusals because something is missing.
#include <algorithm>

#include "engine/core/scenes.h"
#include "net/api_packages.h"
#include "net/handlers.h"
#include "services/common.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "services/sound_manager.h"
#include "shop/billing_manager.h"
#include "shop/package_codes.h"
#include "shop/popup_buy_blue_crystal.h"
#include "shop/popup_need_items.h"
#include "shop/popup_package.h"
#include "shop/popup_payment.h"
#include "shop/popup_time_package.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/events.h"
#include "state/item_codes.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/shop_state.h"
#include "state/table.h"
#include "ui/popup_message.h"
#include "ui/reddot.h"
#include "ui/ui_manager.h"
#include "ui/unasked.h"

namespace ostravel {
namespace {

// --- offers

// Reads the offers of a reply. Skips offers without a product.
List<Ref<KingdomPkgData>> ReadOffers(const Json& list) {
  auto offers = ReadList<Ref<KingdomPkgData>>(list);
  std::erase_if(offers, [](const auto& offer) { return !offer || !offer->package; });
  return offers;
}

void AddAndShowOffer(const Ref<KingdomPkgData>& pkg) {
  if (!pkg->package) ThrowMissing("package in an offer");
  SessionState<ShopState>()->AddPopupPkg(pkg);
  // Not during lessons and the puzzle: the icon waits.
  if (Data()->IsTutorial() || Scenes::Active() == "gameStatic") return;
  if (auto popup = Core::ui()->Popup<PopupTimePackage>()) {
    popup->SetInfo(pkg);
    BlockTapsBriefly();
  }
}

void UpdateOrRemoveOffer(const Ref<KingdomPkgData>& pkg) {
  SessionState<ShopState>()->UpdatePkg(pkg);
}

void PkgList(const Json& reply) {
  using Type = Consts::PkgType;
  auto offers = ReadOffers(reply["pkgs"]);
  if (offers.empty()) return;
  const int type = offers[0]->package->type;
  if (type == Type::popup || type == Type::treasureHunt)
    SessionState<ShopState>()->popupPkgs = offers;
}

void PkgRecommend(const Json& reply) {
  const Json one = reply["recommend"];
  SessionState<ShopState>()->recommendPkgs =
      ReadOffers(one ? Json::Array().Add(one) : reply["recommends"]);
}

// --- purchases

void TrackPurchase(const Json& reply, const Ref<cRequest>& request) {
  if (!request || !reply["result"].Bool()) return;
  const Json cost = request->param["costCode"];
  Tracker::Event("purchase", {"product_id", "osv_pkg_" + cost.Str(), "costCode", cost, "platform",
                              Data()->platform});
}

void TrackAndHandleConfirmation(const Json& reply, const Ref<cRequest>& request) {
  TrackPurchase(reply, request);
  Core::billing()->OnPkgPurchaseConfirm(reply, request);
}

void TrackAndConsumeInStore(const Json& reply, const Ref<cRequest>& request) {
  TrackPurchase(reply, request);
  Core::billing()->OnPkgPurchaseConsume(reply, request);
}

// After midnight, counts another day in a row.
void StoreLoginStreak(const Json& reply) {
  if (const int days = reply["vip"]["numSeriesLogin"].Int()) Data()->kingdom->numSeriesLogin = days;
}

void PlayVipSound(const VIPUpdated& vip) {
  Core::sound()->Effect("osv_effect_vip_point");
  if (vip.rose) Core::sound()->Effect("osv_effect_vip_levelup");
}

// The first blue crystals unlock the platinum hunt, whose icon comes with the offers.
void RefetchOffersOnFirstBlueCrystals(const ItemUpdated& news) {
  const ItemData& item = *news.update->item;
  if (item.code == Consts::ItemCode::blue_crystal && item.amount > 0 &&
      item.amount == news.update->delta)
    APIService::PkgList(Consts::PkgType::popup);
}

const On<ItemUpdated> blueCrystals{RefetchOffersOnFirstBlueCrystals};
const On<DataManagerStarted> begins{[](const DataManagerStarted&) { Core::billing()->Init(); }};
const On<VIPUpdated> vip{PlayVipSound};

// --- refusals

using Refused = OnRefusal::Refused;

void Confirm(const std::string& code, Handler action) {
  AskPlayer("", Common::GetI2Text("error_" + code), action);
}

void ClosePaymentWithError(const Refused& refused) {
  if (BillingManager::IsStatusQuery(refused.request->param)) return;
  if (auto payment = Core::ui()->Get<PopupPayment>()) payment->Close();
  Core::ui()->AddErrorCode(refused.code);
}

// The server refuses a receipt that it has booked. After a retry that means success, so only a
// first attempt shows the error.
void ClosePaymentWithErrorUnlessResent(const Refused& refused) {
  const bool again = refused.request->cmd == "/pkg/purchase/consume" ||
                     Core::billing()->WasReceiptResent(refused.request->param["payCode"].Str());
  if (!again) ClosePaymentWithError(refused);
}

void OfferCrystals(const Refused& refused) {
  Confirm(refused.code, Handler::Detached([] {
            Core::ui()->ClearPopups();
            Core::ui()->Open<PopupPackage>();
          }));
}

void OfferBlueCrystals(const Refused& refused) {
  Confirm(refused.code, Handler::Detached([] { Core::ui()->Open<PopupBuyBlueCrystal>(); }));
}

void OfferItems(const Refused& refused) {
  const Json first = refused.err["insufficientItems"][0];
  if (first["code"].Int() == Consts::ItemCode::dsa)
    return Core::ui()->AddToast(Common::GetI2Text("error_not_enough_dsa"));
  auto row = Table::GetItemByCode(first["code"].Int());
  if (row && row->cost <= 0)  // no shop sells it, such as a dragon's soul
    return Core::ui()->AddToast(Common::GetI2Text("error_insufficient_items"),
                                "Image/Icon/icon_item/" + row->asset);
  if (auto popup = Core::ui()->Popup<PopupNeedItems>())
    popup->SetInfo(first["code"].Int(),
                   int(std::clamp<int64_t>(first["amount"].Long(), 0, INT32_MAX)));
}

int64_t CountVipDots() {
  auto kingdom = Data()->kingdom;
  const bool isClaimed = kingdom && kingdom->vip && kingdom->vip->isClaimed;
  return isClaimed ? 0 : DotCount::Sum({Consts::ReddotIdx::vip_bonus});
}

using Dot = Consts::ReddotIdx;
const DotCount dots[]{{"vip", {Dot::vip_bonus}},
                      {"vip_bonus", CountVipDots},
                      {"package_subscription", {Dot::pkg_subscription}},
                      {"package_limited", {Dot::pkg_limited}},
                      {"package", {Dot::pkg_subscription, Dot::pkg_limited}}};

const OnPush pushes[]{{"/pkg/new", AddAndShowOffer}, {"/pkg/update", UpdateOrRemoveOffer}};
const OnReply replies[]{
    {"/pkg/list", PkgList, OnReply::kRetriedSnapshot, {"/pkg/new", "/pkg/update"}},
    {"/pkg/recommend", PkgRecommend, OnReply::kRetriedSnapshot},
    {"/kingdom/vip/info", StoreLoginStreak},
    {"/kingdom/vip/claim", StoreLoginStreak},
    {"/pkg/purchase/confirm", TrackAndHandleConfirmation, OnReply::kAll},
    {"/pkg/purchase/consume", TrackAndConsumeInStore, OnReply::kAll}};
const OnRefusal refusals[]{{"duplicated_receipt", ClosePaymentWithErrorUnlessResent},
                           {"fail_verify", ClosePaymentWithError},
                           {"insufficient_crystal", OfferCrystals},
                           {"insufficient_blue_crystal", OfferBlueCrystals},
                           {"insufficient_items", OfferItems}};

}  // namespace
}  // namespace ostravel
