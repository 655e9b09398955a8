// Chooses the payment method for an offer, and waits for its provider.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class PopupPayment : public BackPopup {
 public:
  // Stores that sell through the host. Other methods have a page.
  static const List<std::string> STORES;
  Ref<KingdomPkgData> data;
  Ptr<ListView> lstPayments;
  Ptr<Text> txtDesc;
  Ptr<Node> goWaiting;
  std::string payment, wallet;
  float usd2osva = 1;  // price of a dollar in tokens

  // Called by every buy button. Does nothing while another purchase is running.
  // `warnOfPurchaseCountLimit`: tells first that few are left.
  static void OpenFor(const Ref<KingdomPkgData>& offer, bool warnOfPurchaseCountLimit = false);
  void Set(const Ref<KingdomPkgData>& offer);
  bool IsEthereum() const { return !STORES.Contains(payment); }
  void Start() override;
  void Hide() override;
  void OnDestroy() override;
  void OnResync() override {}  // otherwise a purchase might begin twice

 private:
  void OnPkgPayment(const JSONObject& json);
  void HideUnlessStarted();
  void OnSelectPayment();
  void OnWallet(std::string id);
  void OnPkgPurchaseStart(const JSONObject& json);
  void ShowErrorAndClose(const JSONObject& json);
  void SetMethodAndClearWallet(const std::string& method);
  bool CheckPriced() const;
  void Confirm(const char* text, const std::string& have, const std::string& need);
  void Purchase();
  bool started = false;   // a pay code was requested
  bool handedOn = false;  // the purchase continues without this window
};

// A payment method, with the player's balance.
class NodePayment : public ItemOf<Value> {
 public:
  Ptr<Image> imgIcon;
  Ptr<Text> txtAmount, txtStore;
  float balance = 0;
  bool isKnown = false;  // whether the balance is known

  void SetData(const Ref<Record>& record) override;
  void Render() override;
  void Start() override;

 private:
  void OnUnclaimed(const JSONObject& json);
};

}  // namespace ostravel
