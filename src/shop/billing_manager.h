// Purchases with money or tokens, one at a time. A purchase is stored until the server has accepted
// or refused it, so that it survives a lost connection and a restart.
#pragma once

#include <set>

#include "net/request.h"
#include "state/forward.h"

namespace ostravel {

class BillingManager : public Object {
 public:
  std::string token;  // the store's token for the last purchase
  std::string payCode, payment, wallet;
  Ref<KingdomPkgData> data;  // at start-up

  void Init();  // once a run
  bool IsBusy() const;
  bool TryLock();  // false while another purchase is running
  // The purchase was cancelled before a payment was possible.
  void Unlock() { busy = false; }
  void Purchase(const Ref<KingdomPkgData>& offer);                           // through a store
  void Purchase(const Ref<KingdomPkgData>& offer, const std::string& link);  // through a page
  void CheckConsume();  // completes purchases of an earlier run
  // Whether a confirmation only asks if a page was paid.
  static bool IsStatusQuery(const JSONObject& confirmation);
  // Whether the server had this receipt before. If it says so, the player already has the goods.
  bool WasReceiptResent(const std::string& purchaseCode) const {
    return repeated.contains(purchaseCode);
  }

  // --- replies
  void OnPkgList();
  void OnPkgPurchaseConfirm(const JSONObject& json, const Ref<cRequest>& request);
  void OnPkgPurchaseConsume(const JSONObject& json, const Ref<cRequest>& request);

 private:
  void OnBilling(const std::string& code, const std::string& reply);
  void OnFailed(const std::string& purchaseCode, const std::string& error);
  void OnCheckConsume(std::string reply);
  bool BeginPurchaseIfStored(const Ref<KingdomPkgData>& offer, bool byPage);
  void CallHost(const std::string& command, const std::string& parameter);
  void Confirm(const std::string& code, const std::string& receipt);
  void EndFailedAttempt(const std::string& purchaseCode, const std::string& toastKey);
  void UnlockAndClosePayment(const std::string& purchaseCode);
  void CheckPagePaymentsAndScheduleNext();
  void ShowSuccessAndRefetchTimedOffers();
  bool busy = false, onPage = false;
  double since = 0, nextQuestion = 0;
  std::set<std::string> repeated;  // pay codes
};

}  // namespace ostravel
