// Asks which wallet to use. Transactions are signed there.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class PopupWallet : public BackPopup {
 public:
  Ptr<ListView> lstWallets;
  Ptr<Text> txtDesc;

  void Set(Callback<std::string> h);  // called with the selected wallet

 private:
  void ListSelectableWallets(const JSONObject& json);
  void OnSelect();
  Callback<std::string> handler;
};

class NodeWallet : public ItemOf<Value> {
 public:
  Ptr<Image> imgIcon;
  Ptr<Text> txtWallet;
  void Render() override;
  void Start() override;
};

}  // namespace ostravel
