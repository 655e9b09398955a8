#include "chain/panel_profile_nft.h"

#include "chain/popup_wallet_info.h"
#include "chain/wallet_manager.h"
#include "net/api_wallet.h"
#include "services/common.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "state/resource_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelProfileNFT, UI, panelLinked, panelUnlinked, panels, btnNFTs, imgTabOffs, imgTabOns,
       btnWallet, btnLink, btnVerify, imgWallet, imgNetwork, txtMainNet, txtAddress)

namespace {

// The panels of the tabs in order. Each loads its content when it is shown.
const char* const kPanels[] = {"PanelNFTResources", "PanelNFTDrago",   "PanelNFTLand",
                               "PanelNFTSkin",      "PanelNFTPackage", "PanelNFTDST"};

}  // namespace

void PanelProfileNFT::Start() {
  for (const char* path : {"/auth/wallet/info", "/auth/wallet/network/change"})
    ListenSuccess(path, &PanelProfileNFT::RenderIfWalletOrNetworkChanged);
  // A wallet may also have been linked while the connection was lost: then the kingdom is entered
  // again.
  for (const char* news : {"/auth/wallet/unlink", "/auth/klip/link", "/kingdom/enter"})
    ListenSuccess(news, &PanelProfileNFT::Load);
  Listen("s/wallet/link", &PanelProfileNFT::Load);
  WalletManager::PollCountsAfterOutsidePages(this);
  for (int i = 0; i < panels.Count(); i++) {
    SetVisible(btnNFTs[i], bool(Core::ui()->AddPanel(kPanels[i], panels[i])));
    AddClick(btnNFTs[i], [this, i] { Select(i); });
  }
  AddPopup<PopupWalletInfo>(btnWallet);
  AddClick(btnLink, [this] { Core::wallet()->Link(this); });
  AddClick(btnVerify, [this] {
    Mutate([] { return APIService::GetWalletVerifyKey(); }, &PanelProfileNFT::CopyVerifyKey);
  });
  SetVisible(panelLinked, false);
  SetVisible(panelUnlinked, false);
  Load();
}

void PanelProfileNFT::Load() {
  Query(
      node(), [] { return APIService::GetWalletInfo(); },
      &PanelProfileNFT::RenderIfWalletOrNetworkChanged,
      &PanelProfileNFT::RenderIfWalletOrNetworkChanged, drawn.empty() ? 0.f : 1.f);
}

// Keeps the current tab if the wallet hasn't changed.
void PanelProfileNFT::RenderIfWalletOrNetworkChanged() {
  auto wallet = Core::wallet();
  const std::string now =
      wallet->publicKey + " " + wallet->wallet + " " + std::to_string(wallet->network);
  if (std::exchange(drawn, now) != now) Render();
}

void PanelProfileNFT::Render() {
  auto wallet = Core::wallet();
  SetVisible(panelUnlinked, !wallet->certified());
  SetVisible(panelLinked, wallet->certified());
  if (!wallet->certified()) {
    for (auto& panel : panels) SetVisible(panel, false);
    return;
  }
  const int last = panels.Count() - 1;
  int tab = panels[selectedTabIndex]->active() ? selectedTabIndex : 0;
  while (tab < last && !btnNFTs[tab]->active()) tab++;
  Select(tab);
  const std::string &network = wallet->networks[wallet->network], &address = wallet->publicKey;
  SetImage(imgWallet, Core::res()->GetWalletIcon(wallet->wallet));
  SetImage(imgNetwork,
           wallet->network == 0 ? "Image/Icon/icon40_ethereum" : "Image/Icon/icon40_polygon");
  SetText(txtMainNet, Common::GetI2Text(network + "_main_net"));
  SetText(txtAddress,
          address.substr(0, 5) + "..." + address.substr(std::max<size_t>(4, address.size()) - 4));
}

void PanelProfileNFT::Select(int index) {
  auto show = [this](int tab, bool chosen) {
    SetVisible(imgTabOns[tab], chosen);
    SetVisible(imgTabOffs[tab], !chosen);
    SetVisible(panels[tab], chosen);
  };
  show(selectedTabIndex, false);
  selectedTabIndex = index;
  show(index, true);
}

void PanelProfileNFT::CopyVerifyKey(const JSONObject& json) {
  Core::native()->Call("system.copy", json["verifyId"].Str());
  Core::ui()->AddToast(Common::GetI2Text("copied"));
}

}  // namespace ostravel
