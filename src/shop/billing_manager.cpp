#include "shop/billing_manager.h"

#include "engine/core/loop.h"
#include "engine/core/settings.h"
#include "engine/core/wall_clock.h"
#include "net/api_packages.h"
#include "net/event_manager.h"
#include "net/network.h"
#include "services/common.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "services/time_manager.h"
#include "services/utilities.h"
#include "shop/package_codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/shop_records.h"
#include "state/shop_state.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

using Status = Consts::KingdomPackageStatus;

void ClosePaymentWindow() {
  if (auto payment = Core::ui()->Get("PopupPayment")) payment->Close();
}

// --- open purchases: for each its kingdom, payment, payCode, offer, sku, start time, whether it is
// paid on a page, and its token once it is paid

constexpr const char* kPurchases = "purchases";

std::string OwnKingdomId() {
  auto kingdom = Data()->kingdom;
  return kingdom ? kingdom->_id : "";
}

Json StoredPurchases() {
  Json list = Json::Parse(secrets::Get(kPurchases));
  return list.IsArray() ? list : Json::Array();
}

Json PurchasesWithout(const std::string& payCode) {
  Json others = Json::Array();
  StoredPurchases().Each([&](const std::string&, const Json& one) {
    if (one["payCode"].Str() != payCode) others.Add(one);
  });
  return others;
}

bool StorePurchase(const Json& purchase) {
  return secrets::Set(kPurchases,
                      PurchasesWithout(purchase["payCode"].Str()).Add(purchase).Serialize());
}

void DeletePurchase(const std::string& payCode) {
  const Json others = PurchasesWithout(payCode);
  secrets::Set(kPurchases, others.Count() ? others.Serialize() : "");
}

bool IsMine(const Json& purchase) { return purchase["kingdom"].Str() == OwnKingdomId(); }

// Also those that aren't paid yet. Only paid ones have a `token`.
List<Json> OwnUnfinishedPurchases() {
  List<Json> own;
  StoredPurchases().Each([&](const std::string&, const Json& one) {
    if (IsMine(one)) own.Add(one);
  });
  return own;
}

// The first open purchase that fits, or null.
template <class F>
Json Find(F fits) {
  Json found;
  StoredPurchases().Each([&](const std::string&, const Json& one) {
    if (!found && fits(one)) found = one;
  });
  return found;
}

Json Find(const std::string& code) {
  return Find([&](const Json& one) { return one["payCode"].Str() == code; });
}

// Whether the server has a temporary problem, so that the purchase stays open.
bool IsTemporaryError(const JSONObject& reply) {
  static const List<std::string> troubles{"server_error", "bad_request"};
  return reply["noAnswer"].Bool() || troubles.Contains(reply["err"]["code"].Str());
}

bool NeedsLoginUpdateOrCaptcha(const JSONObject& reply) {
  using Code = Network::ResponseCode;
  const int status = reply["status"].Int();
  const std::string code = reply["err"]["code"].Str();
  return status == Code::CryptFail || status == Code::OldClient || code == "no_auth" ||
         code == "need_recaptcha";
}

constexpr double kDay = 24 * 3600, kFirstQuestion = 20;  // seconds

// By the server's time, since the device's clock may be changed.
double PurchaseAge(const Json& purchase) {
  return Data()->GetServerTime() - Time{purchase["begun"].Long()};
}

// Whether a purchase may still be paid: its page may be open, or the transaction may take time.
bool IsRecent(const Json& purchase) { return purchase && PurchaseAge(purchase) < kDay; }

bool IsDelivered(const JSONObject& reply) {
  return reply["result"].Bool() || reply["err"]["code"].Str() == "duplicated_receipt";
}

}  // namespace

Ptr<BillingManager> Core::billing() { return LazyService<BillingManager>(); }

void BillingManager::Init() {
  // Also after a refusal, so that paid purchases aren't delayed.
  EventManager::StartListening(
      "/pkg/list", {this, [this](const std::string&, const JSONObject& json, const Ref<cRequest>&) {
                      if (!json["noAnswer"].Bool()) OnPkgList();
                    }});
  Core::time()->Interval(Handler(this,
                                 [this] {
                                   if (clock::RealNow() >= nextQuestion)
                                     CheckPagePaymentsAndScheduleNext();
                                 }),
                         5);
  // Checks for paid purchases when the player returns from the browser.
  application::OnFocus.Add(Callback<bool>(this, [this](bool on) {
    if (on) CheckPagePaymentsAndScheduleNext();
  }));
}

// --- one purchase at a time

// A store always replies. A page in the browser may be closed without a reply: after a while, the
// player may buy something else, and a late reply still counts.
bool BillingManager::IsBusy() const {
  constexpr double kPatience = 300;
  return busy && !(onPage && clock::RealNow() - since > kPatience);
}

bool BillingManager::TryLock() {
  if (IsBusy()) return false;
  onPage = false;
  return busy = true;
}

// Stores the purchase before the payment starts, so that it can be completed after a crash. If that
// fails, the purchase is cancelled.
bool BillingManager::BeginPurchaseIfStored(const Ref<KingdomPkgData>& offer, bool byPage) {
  busy = true;
  since = clock::RealNow();
  nextQuestion = since + kFirstQuestion;
  token.clear();
  if (data) data->SetStatus(Status::normal);  // the player has left the payment's page
  data = offer;
  data->SetStatus(Status::buying);
  const bool kept = StorePurchase(Json::Object()
                                      .Set("kingdom", OwnKingdomId())
                                      .Set("payment", payment)
                                      .Set("payCode", payCode)
                                      .Set("offer", data->_id)
                                      .Set("sku", data->package->sku)
                                      .Set("page", byPage)
                                      .Set("begun", Data()->GetServerTime().ms));
  if (kept) return true;
  DeletePurchase(payCode);
  Core::ui()->AddErrorToast("billing");
  UnlockAndClosePayment(payCode);
  return false;
}

void BillingManager::Purchase(const Ref<KingdomPkgData>& offer) {
  if (!BeginPurchaseIfStored(offer, false)) return;
  const auto& package = data->package;
  CallHost(payment + ".buy",
           NativeManager::Join({payCode, std::to_string(package->code), package->sku}));
}

void BillingManager::Purchase(const Ref<KingdomPkgData>& offer, const std::string& link) {
  onPage = true;
  if (!BeginPurchaseIfStored(offer, !link.empty())) return;
  ClosePaymentWindow();
  if (!link.empty()) return CallHost("system.link", link);
  // Payments from a balance on the server need no page.
  const std::string stamp = std::to_string((TimeUtil::BEGIN + clock::Wall().ms) * 10000);
  if (payment == "osvavoucher")
    Confirm(payCode, "OSVA_VOUCHER_" + stamp);
  else if (payment == "osvaonland")
    Confirm(payCode, "OSVA_ONLAND_" + stamp);
  else
    OnBilling(payCode, "error");
}

// Sends a command to the host. Its reply belongs to the current purchase, however late it comes.
void BillingManager::CallHost(const std::string& command, const std::string& parameter) {
  auto answer = [this, code = payCode](const std::string& reply) { OnBilling(code, reply); };
  auto fail = [this, code = payCode](const std::string& error) { OnFailed(code, error); };
  Core::native()->Call(command, parameter, ResponseHandler(this, answer),
                       ResponseHandler(this, fail));
}

void BillingManager::OnBilling(const std::string& code, const std::string& reply) {
  if (reply != "error" && reply != "cancel") return Confirm(code, reply);
  EndFailedAttempt(code, reply == "error" ? "billing" : "billing_cancel");
}

// The alert for the code was shown before.
void BillingManager::OnFailed(const std::string& purchaseCode, const std::string& error) {
  EndFailedAttempt(purchaseCode, error.empty() ? "billing" : "");
}

// Cancels the purchase, unless it has a page, where it may still be paid.
void BillingManager::EndFailedAttempt(const std::string& purchaseCode,
                                      const std::string& toastKey) {
  const Json purchase = Find(purchaseCode);
  if (!purchase) return;  // the purchase was delivered meanwhile
  if (!purchase["page"].Bool()) DeletePurchase(purchaseCode);
  if (!IsMine(purchase)) return;
  if (!toastKey.empty()) Core::ui()->AddErrorToast(toastKey);
  UnlockAndClosePayment(purchaseCode);
}

void BillingManager::UnlockAndClosePayment(const std::string& purchaseCode) {
  if (purchaseCode != payCode) return;
  busy = false;
  ClosePaymentWindow();
  if (data) data->SetStatus(Status::normal);
}

// --- confirmation by the server

// If another player has logged in meanwhile, the receipt waits for the buyer's next login.
void BillingManager::Confirm(const std::string& code, const std::string& receipt) {
  if (Json purchase = Find(code)) {
    StorePurchase(purchase.Set("token", receipt));
    if (!IsMine(purchase)) return;
  }
  token = receipt;
  APIService::PkgPurchaseConfirm(code, receipt);
  if (code == payCode) ClosePaymentWindow();
}

void BillingManager::OnPkgPurchaseConfirm(const JSONObject& json, const Ref<cRequest>& request) {
  const std::string code = request ? request->param["payCode"].Str() : payCode;
  const std::string receipt = request ? request->param["token"].Str() : token;
  if (NeedsLoginUpdateOrCaptcha(json)) return;
  const bool question = request && IsStatusQuery(request->param);
  if (IsTemporaryError(json)) {
    // The confirmation may have arrived. The server delivers only once, however often it gets the
    // same receipt.
    repeated.insert(code);
    if (question)
      nextQuestion = clock::RealNow() + kFirstQuestion;
    else if (request)
      Network::instance->ScheduleRetry(request);
    return;
  }
  Json purchase = Find(code);
  if (!IsDelivered(json) && purchase["page"].Bool() && IsRecent(purchase)) {
    if (question) return;
    purchase.Remove("token");
    StorePurchase(purchase);
    return UnlockAndClosePayment(code);
  }
  const std::string method = purchase ? purchase["payment"].Str() : payment;
  DeletePurchase(code);
  UnlockAndClosePayment(code);
  if (!IsDelivered(json)) return;
  if (json["result"].Bool() || (purchase && WasReceiptResent(code)))
    ShowSuccessAndRefetchTimedOffers();
  if (method == "playstore") Core::native()->Call("playstore.consume", receipt);
}

bool BillingManager::IsStatusQuery(const JSONObject& confirmation) {
  const std::string code = confirmation["payCode"].Str();
  return !code.empty() && confirmation["token"].Str() == code;
}

void BillingManager::ShowSuccessAndRefetchTimedOffers() {
  TellPlayer(Common::GetI2Text("success_billing_title"), Common::GetI2Text("success_billing"));
  if (std::exchange(SessionState<ShopState>()->buyTimePkg, false))
    APIService::PkgList(Consts::PkgType::popup);
}

// --- payment pages

// Asks the server whether purchases on pages were paid, less and less often, for a day.
void BillingManager::CheckPagePaymentsAndScheduleNext() {
  double youngest = kDay;
  auto data = Data();
  if (data && !data->authToken.empty())
    for (const Json& page : OwnUnfinishedPurchases()) {
      if (!page["page"].Bool() || page.Has("token")) continue;
      youngest = std::min(youngest, PurchaseAge(page));
      repeated.insert(page["payCode"].Str());
      APIService::PkgPurchaseConfirm(page["payCode"].Str(), page["payCode"].Str());
    }
  nextQuestion = clock::RealNow() + std::max(kFirstQuestion, youngest / 3);
}

// --- purchases from an earlier run

// Once for each login, since every kingdom has its own purchases.
void BillingManager::OnPkgList() {
  const std::string& login = Data()->authToken;
  if (std::exchange(SessionState<ShopState>()->checked, login) == login) return;
  busy = false;  // the player of the running purchase has logged out
  CheckConsume();
}

void BillingManager::CheckConsume() {
  CheckPagePaymentsAndScheduleNext();
  for (const Json& one : OwnUnfinishedPurchases()) {
    const std::string code = one["payCode"].Str(), method = one["payment"].Str();
    if (one.Has("token")) {
      repeated.insert(code);
      Confirm(code, one["token"].Str());
    }
    if (one.Has("token") || one["page"].Bool()) continue;
    // The store may still send a result.
    auto answer = [this, code](const std::string& reply) { OnBilling(code, reply); };
    auto fail = [this, code](const std::string& error) { OnFailed(code, error); };
    Core::native()->ListenForReply(method + ".buy", ResponseHandler(this, answer),
                                   ResponseHandler(this, fail));
  }
  Core::native()->Call("playstore.check", ResponseHandler(this, &BillingManager::OnCheckConsume));
}

// The reply contains the product and its token.
void BillingManager::OnCheckConsume(std::string reply) {
  size_t end = reply.find('^');
  if (end == std::string::npos || reply.find('^', end + 1) != std::string::npos) return;
  const std::string sku = reply.substr(0, end), receipt = reply.substr(end + 1);
  const Json purchase = Find([&](const Json& one) {
    return one.Has("token") ? one["token"].Str() == receipt
                            : one["payment"].Str() == "playstore" && one["sku"].Str() == sku;
  });
  if (purchase && !IsMine(purchase)) return;      // the purchase will be delivered to its kingdom
  if (purchase && purchase.Has("token")) return;  // already being sent to the server
  token = receipt;
  if (purchase)
    Confirm(purchase["payCode"].Str(), receipt);
  else
    APIService::PkgPurchaseConsume(sku, receipt);
}

void BillingManager::OnPkgPurchaseConsume(const JSONObject& json, const Ref<cRequest>& request) {
  const std::string receipt = request ? request->param["token"].Str() : token;
  if (IsDelivered(json)) Core::native()->Call("playstore.consume", receipt);
}

}  // namespace ostravel
