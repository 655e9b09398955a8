#include "services/billing_manager.h"

#include "net/api_service.h"
#include "net/event_manager.h"
#include "services/common.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "state/codes.h"
#include "state/data_manager.h"
#include "state/shop_records.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

using Status = Consts::KingdomPackageStatus;

void ClosePayment() {
  if (auto payment = Core::ui()->Get("PopupPayment")) payment->Close();
}

}  // namespace

void BillingManager::Init() {
  auto listen = [this](const char* path,
                       void (BillingManager::*method)(const std::string&, Reply)) {
    EventManager::StartListening(path, Listener(this, method));
  };
  listen("/pkg/purchase/confirm", &BillingManager::OnPkgPurchaseConfirm);
  listen("/pkg/purchase/consume", &BillingManager::OnPkgPurchaseConsume);
  listen("/pkg/list", &BillingManager::OnPkgList);
}

// --- a purchase

void BillingManager::Purchase(const Ref<KingdomPkgData>& offer) {
  data = offer;
  data->status = Status::buying;
  const auto& package = data->package;
  Core::native()->Call(payment + ".buy",
                       NativeManager::Join({payCode, std::to_string(package->code), package->sku}),
                       ResponseHandler(this, &BillingManager::OnBilling));
}

void BillingManager::Purchase(const Ref<KingdomPkgData>& offer, const std::string& link) {
  data = offer;
  data->status = Status::buying;
  ClosePayment();
  Core::native()->Call("system.link", link, ResponseHandler(this, &BillingManager::OnBilling));
}

void BillingManager::OnBilling(std::string reply) {
  if (reply == "error" || reply == "cancel") {
    ClosePayment();
    Core::ui()->AddErrorToast(reply == "error" ? "billing" : "billing_cancel");
    if (data) data->status = Status::normal;
    return;
  }
  token = reply;
  APIService::PkgPurchaseConfirm(payCode, token);
  ClosePayment();
}

void BillingManager::OnPkgPurchaseConfirm(const std::string&, Reply json) {
  if (!json["result"].Bool()) return;
  if (auto thanks = Core::ui()->Popup<PopupMessage>())
    thanks->Alert(Common::GetI2Text("success_billing_title"), Common::GetI2Text("success_billing"));
  if (std::exchange(DataManager::instance->buyTimePkg, false))
    APIService::PkgList(Consts::PkgType::popup);
  if (payment == "playstore") Core::native()->Call("playstore.consume", token);
}

// --- purchases that an earlier run left unfinished

void BillingManager::OnPkgList(const std::string&, Reply) {
  EventManager::StopListening("/pkg/list", Listener(this, &BillingManager::OnPkgList));
  CheckConsume();
}

void BillingManager::CheckConsume() {
  Core::native()->Call("playstore.check", ResponseHandler(this, &BillingManager::OnCheckConsume));
}

// The product and its token
void BillingManager::OnCheckConsume(std::string reply) {
  size_t end = reply.find('^');
  if (end == std::string::npos || reply.find('^', end + 1) != std::string::npos) return;
  token = reply.substr(end + 1);
  APIService::PkgPurchaseConsume(reply.substr(0, end), token);
}

void BillingManager::OnPkgPurchaseConsume(const std::string&, Reply json) {
  if (json["result"].Bool()) Core::native()->Call("playstore.consume", token);
}

}  // namespace ostravel
