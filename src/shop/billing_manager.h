// Purchases with real money and tokens, one at a time: from the store or wallet to the server's
// thanks. What is begun is kept until the server has accepted or refused it, also over a lost line
// and the end of the game.
#pragma once

#include <set>

#include "state/forward.h"

namespace ostravel {

class BillingManager : public Object {
 public:
  std::string token;  // the store's, of the last purchase
  std::string payCode, payment, wallet;
  Ref<KingdomPkgData> data;  // what is being bought

  void Init();  // once a run
  bool IsBusy() const;
  bool Reserve();                                   // false while another purchase runs
  void Release() { busy = false; }                  // nothing can be paid yet
  void Purchase(const Ref<KingdomPkgData>& offer);  // in a store
  void Purchase(const Ref<KingdomPkgData>& offer, const std::string& link);  // on a page
  void CheckConsume();  // what an earlier run paid and did not get
  // Only asks whether a page was paid.
  static bool IsQuestion(const JSONObject& confirmation);
  // The server has had this receipt before. If it says so, the player has the goods already.
  bool IsRepeated(const std::string& code) const { return repeated.contains(code); }

  // --- what the server says
  void OnPkgList();
  void OnPkgPurchaseConfirm(const JSONObject& json);
  void OnPkgPurchaseConsume(const JSONObject& json);

 private:
  void OnBilling(const std::string& code, const std::string& reply);
  void OnFailed(const std::string& code, const std::string& error);
  void OnCheckConsume(std::string reply);
  bool Begin(const Ref<KingdomPkgData>& offer, bool byPage);
  void AskHost(const std::string& command, const std::string& parameter);
  void Confirm(const std::string& code, const std::string& receipt);
  void GiveUp(const std::string& code, const std::string& toast);
  void End(const std::string& code);
  void AskAboutPages();
  void Thank();
  bool busy = false, onPage = false;
  double since = 0, nextQuestion = 0;
  std::set<std::string> repeated;  // pay codes
};

}  // namespace ostravel
