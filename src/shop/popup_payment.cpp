#include "shop/popup_payment.h"

#include <cmath>

#include "chain/wallet_manager.h"
#include "engine/data/mapper.h"
#include "net/api_packages.h"
#include "services/common.h"
#include "services/core.h"
#include "shop/billing_manager.h"
#include "shop/popup_time_package.h"
#include "state/data_manager.h"
#include "state/shop_records.h"
#include "state/shop_state.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupPayment, BackPopup, lstPayments, txtDesc, goWaiting)
FIELDS(NodePayment, Item, imgIcon, txtAmount, txtStore)

const List<std::string> PopupPayment::STORES{"playstore", "bazaar", "appstore",
                                             "paypalpay", "card",   "galaxy"};

namespace {

// The path for the player's balance of a payment method, or "".
std::string BalanceRequestPath(const std::string& method) {
  if (method == "dai") return "/land/unclaimed";
  if (method == "osvaonland") return "/land/unclaimedOsva";
  return method == "osvavoucher" ? "/item/osvavoucher" : "";
}

std::string FormatMoney(float amount) { return FormatValue(amount, "0.00"); }

}  // namespace

void PopupPayment::OpenFor(const Ref<KingdomPkgData>& offer, bool warnOfPurchaseCountLimit) {
  if (!offer) return;
  if (Core::billing()->IsBusy()) return Core::ui()->AddToast(Common::GetI2Text("waiting_billing"));
  auto pay = Handler::Detached([offer] {
    if (auto payment = Core::ui()->Open<PopupPayment>()) payment->Set(offer);
  });
  if (!warnOfPurchaseCountLimit) return pay();
  TellPlayer(Common::GetI2Text("WARNING"), Common::GetI2Text("pkg_limit_warning"), pay);
}

void PopupPayment::Start() {
  lstPayments->SetHandler(Handler(this, &PopupPayment::OnSelectPayment));
  BackPopup::Start();
}

// If the player closes the window after choosing a method, tells him that nothing was bought.
void PopupPayment::Hide() {
  if (started && !handedOn) Core::ui()->AddErrorToast("billing_cancel");
  BackPopup::Hide();
}

// Releases the purchase if there is no pay code yet: then nothing can be paid.
void PopupPayment::OnDestroy() {
  if (auto billing = Core::billing(); billing && started && !handedOn) billing->Unlock();
  BackPopup::OnDestroy();
}

void PopupPayment::Set(const Ref<KingdomPkgData>& offer) {
  data = offer;
  Query(
      lstPayments->node(), [] { return APIService::PkgPayment(); }, &PopupPayment::OnPkgPayment,
      &PopupPayment::HideUnlessStarted);
}

// --- choice

void PopupPayment::HideUnlessStarted() {
  if (!started) Hide();
}

void PopupPayment::OnPkgPayment(const JSONObject& json) {
  if (started) return;  // the list was refetched after the player had chosen
  if (json["usd2osva"]) usd2osva = json["usd2osva"].Float();
  auto methods = ReadList<std::string>(json["payments"]);
  lstPayments->Set(Values(methods));
  SetText(txtDesc, Common::GetI2Text("select_billing_option"));
  if (methods.Count() != 1) return;
  SetMethodAndClearWallet(methods[0]);
  if (CheckPriced()) Purchase();
}

void PopupPayment::SetMethodAndClearWallet(const std::string& method) {
  payment = Core::billing()->payment = method;
  wallet = Core::billing()->wallet = "";
}

// Whether the price is known, which a payment from a balance needs.
bool PopupPayment::CheckPriced() const {
  if (BalanceRequestPath(payment).empty() || data->package->price()) return true;
  Core::ui()->AddErrorToast("billing");
  return false;
}

void PopupPayment::OnSelectPayment() {
  auto* row = dynamic_cast<NodePayment*>(lstPayments->selectedItem.get());
  if (started || !row) return;
  SetMethodAndClearWallet(row->data->value.Str());
  if (payment == "ethereum" || payment == "osva")
    return Core::wallet()->Select(Callback<std::string>(this, &PopupPayment::OnWallet));
  if (BalanceRequestPath(payment).empty()) return Purchase();
  if (!CheckPriced()) return;
  if (!row->isKnown) {
    row->SetData(row->data);  // refetches a balance that is unknown
    return Core::ui()->AddToast(Common::GetI2Text("waiting_billing"));
  }

  const auto price = data->package->price();
  if (payment == "osvavoucher") {
    // In hundredths, with single precision like the server: 4.99 gives 498.
    const float exact = *price * 100 * usd2osva;
    const auto have = int64_t(std::floor(row->balance)), need = int64_t(std::floor(exact));
    if (need > have) return Core::ui()->AddErrorCode("no_osvavoucher");
    return Confirm("confirm_purchase_by_osvavoucher", std::to_string(have), std::to_string(need));
  }
  const float need = payment == "dai" ? *price : *price * usd2osva;
  if (need > row->balance) return Core::ui()->AddErrorCode(payment == "dai" ? "no_dai" : "no_osva");
  Confirm(payment == "dai" ? "confirm_purchase_by_dai" : "confirm_purchase_by_osvaonland",
          FormatMoney(row->balance), FormatMoney(need));
}

void PopupPayment::Confirm(const char* text, const std::string& have, const std::string& need) {
  AskPlayer("", Common::GetI2Text(text, have, need), Handler(this, &PopupPayment::Purchase));
}

void PopupPayment::OnWallet(std::string id) {
  wallet = Core::billing()->wallet = id;
  Purchase();
}

// --- payment

void PopupPayment::Purchase() {
  if (started || !Core::billing()->TryLock()) return;
  started = true;
  lstPayments->Set(Values(List<std::string>{wallet.empty() ? payment : wallet}));
  SetText(txtDesc, Common::GetI2Text("waiting_billing"));
  SetVisible(goWaiting, true);
  // This request costs nothing: only what its reply names can be paid.
  Query(
      nullptr, [this] { return APIService::PkgPurchaseStart(data->_id, payment, wallet); },
      &PopupPayment::OnPkgPurchaseStart, &PopupPayment::ShowErrorAndClose);
}

// Also shows an error without a text of its own: the player must know that nothing was bought.
void PopupPayment::ShowErrorAndClose(const JSONObject& json) {
  if (!UIManager::HasErrorText(json["err"]["code"].Str())) Core::ui()->AddErrorToast("billing");
  BackPopup::Hide();
}

void PopupPayment::OnPkgPurchaseStart(const JSONObject& json) {
  handedOn = true;
  auto billing = Core::billing();
  billing->payCode = json["payCode"].Str();
  if (IsEthereum())
    billing->Purchase(data, json["url"].Str());
  else
    billing->Purchase(data);
  if (auto offer = Core::ui()->Get<PopupTimePackage>()) {
    SessionState<ShopState>()->buyTimePkg = true;
    offer->Close();
  }
}

// --- a way to pay

void NodePayment::Start() { AddClick(node(), &Item::Select); }

void NodePayment::SetData(const Ref<Record>& record) {
  data = record.As<Value>();
  const std::string path = BalanceRequestPath(data->value.Str());
  if (!path.empty()) {
    Query(
        nullptr, [path] { return APIService::SendQuery(path); }, &NodePayment::OnUnclaimed);
  }
  Render();
}

void NodePayment::OnUnclaimed(const JSONObject& json) {
  balance = json["unclaimed"].Float();
  isKnown = true;
  Render();
}

void NodePayment::Render() {
  const std::string method = data->value.Str();
  SetVisible(txtAmount, isKnown);
  SetText(txtAmount, method == "osvavoucher" ? FormatValue(balance, "0.##") : FormatMoney(balance));
  SetText(txtStore, Common::GetI2Text("billing_" + method));
  SetImage(imgIcon, "Image/packages/icon/icon_" + method);
}

}  // namespace ostravel
