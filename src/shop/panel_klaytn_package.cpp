#include "shop/panel_klaytn_package.h"

#include "chain/klaytn_records.h"
#include "chain/popup_invite_klaytn.h"
#include "services/common.h"
#include "shop/popup_payment.h"
#include "state/core_records.h"
#include "state/shop_records.h"
#include "state/shop_state.h"

namespace ostravel {

FIELDS(panelKlaytnPackage, UI, goMain, txtPeriod, lstPackage)
FIELDS(NodeKlaytnPackage, Item, txtName, txtLimit, txtKlay, txtCost, imgMain, lstItems, btnPurchase,
       btnWait)

void panelKlaytnPackage::Wake() {
  ListenSuccess("/event/klaytn/list", &panelKlaytnPackage::OnCampaign);
  for (const char* news : {"s/pkg/update", "s/pkg/new", "/pkg/list"})
    Listen(news, &panelKlaytnPackage::Render);
}

void panelKlaytnPackage::Enabled() {
  auto* popup = node()->HereOrAbove<PopupInviteKlaytn>();
  if (popup && popup->campaign) OnCampaign(popup->campaign);
}

void panelKlaytnPackage::OnCampaign(const JSONObject& json) {
  if (auto told = KlaytnDashboard::From(json["dashboard"])) klaytnDashboard = told;
  Render();
}

void panelKlaytnPackage::Render() {
  if (klaytnDashboard) SetText(txtPeriod, klaytnDashboard->CampaignPeriodText());
  List<Ref<KingdomPkgData>> paying;
  for (auto& offer : SessionState<ShopState>()->popupPkgs)
    if (offer->package->klay > 0) paying.Add(offer);
  lstPackage->Set(paying);
}

void NodeKlaytnPackage::Start() {
  AddClick(btnPurchase, [this] { PopupPayment::OpenFor(data); });
}

void NodeKlaytnPackage::Render() {
  if (!data) return;
  ShowBanner(imgMain);
  ShowName(txtName);
  ShowPrice(txtCost);
  SetVisible(btnPurchase, data->numRemain != 0 && !IsBuying());
  SetVisible(btnWait, data->numRemain != 0 && IsBuying());
  lstItems->Set(data->package->items);
  SetText(txtKlay, "+ " + Common::GetKlayText(data->package->klay));
  ShowLimit();
}

void NodeKlaytnPackage::ShowLimit() {
  const int left = data->numRemain;
  SetVisible(txtLimit, left >= 0);
  if (left == 0)
    SetText(txtLimit, Common::GetI2Text("Sold Out"));
  else if (data->package->limitDaily >= 1)
    SetText(txtLimit, Common::GetI2Text("pkg_remaining_limit", left));
  else if (data->package->limit >= 1)
    SetText(txtLimit, Common::GetI2Text("pkg_lifetime_limit", left));
}

}  // namespace ostravel
