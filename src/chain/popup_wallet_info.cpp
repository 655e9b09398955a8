#include "chain/popup_wallet_info.h"

#include "chain/popup_wallet_activity.h"
#include "chain/wallet_manager.h"
#include "engine/host/host.h"
#include "net/api_wallet.h"
#include "services/common.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupWalletInfo, BackPopup, imgWallet, txtAddress, txtLand, txtResource, txtSkin, txtDrago,
       btnCopy, btnOpenSea, btnActivity, txtDisconnect, ddWallet)

// marketplace inside the wallet's application
static constexpr const char* kMarket = "facewallet.opensea";

void PopupWalletInfo::Start() {
  BackPopup::Start();
  ListenSuccess("/auth/wallet/unlink", &PopupWalletInfo::Close);
  for (const char* path : {"/auth/wallet/info", "/auth/wallet/network/change"})
    ListenSuccess(path, &PopupWalletInfo::RenderOrClose);
  // Also updates the nest's window behind this one, which doesn't poll the counts itself.
  WalletManager::PollCountsAfterOutsidePages(this);
  AddClick(btnCopy, [this] {
    Core::native()->Call("system.copy", GetText(txtAddress));
    Core::ui()->AddToast(Common::GetI2Text("copied"));
  });
  AddClick(btnOpenSea, [] { Core::native()->Call(kMarket); });
  AddPopup<PopupWalletActivity>(btnActivity);
  AddClick(txtDisconnect, [this] { Core::wallet()->Unlink(this); });
  const bool embedded = Data()->user->wallet == "facewallet";
  SetVisible(btnOpenSea, embedded && TheHost().Supports(kMarket));
  List<std::string> names;
  for (const std::string& network : Core::wallet()->networks)
    names.Add(Common::GetI2Text(network + "_main_net"));
  ddWallet->SetOptions(names);
  Render();
  ddWallet->OnChange.Add(Callback<int>(this, &PopupWalletInfo::SendNetworkChange));
}

// The wallet may have been unlinked meanwhile.
void PopupWalletInfo::RenderOrClose() { Core::wallet()->certified() ? Render() : Close(); }

void PopupWalletInfo::Render() {
  auto wallet = Core::wallet();
  SetImage(imgWallet, Core::res()->GetWalletIcon(wallet->wallet));
  SetText(txtAddress, wallet->publicKey);
  // A newly linked wallet has no counts yet.
  auto tell = [](auto& text, int count) { SetText(text, count < 0 ? "-" : std::to_string(count)); };
  tell(txtLand, wallet->land), tell(txtResource, wallet->resources);
  tell(txtSkin, wallet->skin), tell(txtDrago, wallet->drago);
  ddWallet->Select(wallet->network);
}

void PopupWalletInfo::SendNetworkChange(int index) {
  auto wallet = Core::wallet();
  if (index == wallet->network) return;  // selected by the code, not by the player
  const std::string id = wallet->networks[index];
  Mutate([&] { return APIService::ChangeWalletNetwork(id); }, &PopupWalletInfo::Render,
         &PopupWalletInfo::Render);
}

List<APIService::Query> PopupWalletInfo::SendResyncQueries() {
  return {APIService::GetWalletInfo()};
}

}  // namespace ostravel
