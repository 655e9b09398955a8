// Purchases with real money and tokens: from the store or wallet to the server's thanks.
#pragma once

#include "state/forward.h"

namespace ostravel {

class BillingManager : public Object {
 public:
  std::string token;  // the store's, of the last purchase
  std::string payCode, payment, wallet;
  Ref<KingdomPkgData> data;  // what is being bought

  void Init();                                                               // once a run
  void Purchase(const Ref<KingdomPkgData>& offer);                           // in a store
  void Purchase(const Ref<KingdomPkgData>& offer, const std::string& link);  // on a page
  void CheckConsume();  // what an earlier run paid and did not get

 private:
  using Reply = const JSONObject&;
  void OnPkgList(const std::string& cmd, Reply json);
  void OnPkgPurchaseConfirm(const std::string& cmd, Reply json);
  void OnPkgPurchaseConsume(const std::string& cmd, Reply json);
  void OnBilling(std::string reply);
  void OnCheckConsume(std::string reply);
};

}  // namespace ostravel
