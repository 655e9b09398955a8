#include "chain/popup_wallet.h"

#include "engine/data/mapper.h"
#include "net/api.h"
#include "services/common.h"
#include "services/core.h"
#include "state/resource_manager.h"

namespace ostravel {

FIELDS(PopupWallet, BackPopup, lstWallets, txtDesc)
FIELDS(NodeWallet, Item, imgIcon, txtWallet)

void PopupWallet::Set(Callback<std::string> h) {
  handler = std::move(h);
  Query(
      lstWallets->node(), [] { return APIService::SendQuery("/auth/wallet"); },
      &PopupWallet::ListSelectableWallets);
}

void PopupWallet::ListSelectableWallets(const JSONObject& json) {
  lstWallets->SetHandler(Handler(this, &PopupWallet::OnSelect));
  lstWallets->Set(Values(ReadList<std::string>(json["wallets"])));
  SetText(txtDesc, Common::GetI2Text("select_billing_wallet"));
}

void PopupWallet::OnSelect() {
  if (!lstWallets->selectedItem) return;
  std::string id = lstWallets->selectedItem->GetData<Value>()->value.Str();
  std::exchange(handler, {})(id);
  Close();
}

void NodeWallet::Start() { AddClick(node(), &Item::Select); }

void NodeWallet::Render() {
  std::string id = data->value.Str();
  SetText(txtWallet, Common::GetI2Text("wallet_" + id));
  SetImage(imgIcon, Core::res()->GetWalletIcon(id));
}

}  // namespace ostravel
