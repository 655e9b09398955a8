// The ways to pay for an offer, and the wait for whoever takes the money.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class PopupPayment : public BackPopup {
 public:
  // Stores that sell through the host; other ways to pay have a page.
  static const List<std::string> STORES;
  Ref<KingdomPkgData> data;
  Ptr<ListView> lstPayments;
  Ptr<Text> txtDesc;
  Ptr<Node> goWaiting;
  std::string payment, wallet;
  float usd2osva = 1;  // tokens for a dollar

  // Called by every buy button. Nothing is bought while another purchase runs. `warn`: the stock is
  // small, and the player is told so first.
  static void Buy(const Ref<KingdomPkgData>& offer, bool warn = false);
  void Set(const Ref<KingdomPkgData>& offer);
  bool IsEthereum() const { return !STORES.Contains(payment); }
  void Start() override;
  void Hide() override;
  void OnDestroy() override;
  void OnResync() override {}  // no purchase begins twice

 private:
  void OnPkgPayment(const JSONObject& json);
  void OnSelectPayment();
  void OnWallet(std::string id);
  void OnPkgPurchaseStart(const JSONObject& json);
  void Choose(const std::string& method);
  bool IsPriced() const;
  void Confirm(const char* text, const std::string& have, const std::string& need);
  void Purchase();
  bool started = false;   // the server is asked for a pay code
  bool handedOn = false;  // the purchase goes on without this window
};

// A way to pay, with what the player has there.
class NodePayment : public ItemOf<Value> {
 public:
  Ptr<Image> imgIcon;
  Ptr<Text> txtAmount, txtStore;
  float balance = 0;
  bool isKnown = false;  // on a slow line nobody reads that he has nothing

  void SetData(const Ref<Record>& record) override;
  void Render() override;
  void Start() override;

 private:
  void OnUnclaimed(const JSONObject& json);
};

}  // namespace ostravel
