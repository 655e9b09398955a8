#include "chain/panel_profile_resources.h"

#include "chain/popup_mint_item.h"
#include "chain/popup_mint_resources.h"
#include "chain/wallet_manager.h"
#include "net/api_account.h"
#include "services/common.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "state/core_records.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelProfileResources, TokenTab, txtKey, btnLoad, btnLink, btnLine, btnKlay, btnUnlink,
       tabPanel, tabNetwork, panelLinked, panelUnlinked, panelNoNFT, panelUnlinkedKlay,
       panelNoNFTKlay, lstItem)

TokenTab::Kind PanelProfileResources::Shown() const {
  return tabPanel->selectedTab == 0 ? kResources : kItems;
}

// Items exist only on Polygon.
bool PanelProfileResources::ShowsEthereumTokens() const {
  return Shown() == kResources && tabNetwork->selectedTab == 0;
}

void PanelProfileResources::Start() {
  TokenTab::Start();
  for (auto& tabs : {tabPanel, tabNetwork})
    tabs->SetHandler(Handler(this, &PanelProfileResources::OnTab));
  lstItem->SetHandler(Handler(this, [this] { OpenCard(lstItem->selectedIndex); }));
  AddClick(btnLoad, [this] { Reload(); });
  AddClick(btnMint, &PanelProfileResources::OpenMintWindowOfTab);
  AddClick(btnLink, [this] { Core::wallet()->Link(this); });
  AddClick(btnUnlink, [this] { Core::wallet()->Unlink(this); });
  AddClick(btnKlay, [] { Core::wallet()->LinkKlip(); });
  AddClick(btnLine, &PanelProfileResources::LinkSocialAccount);
  SetVisible(btnLine, false);
  EveryFixedFrame({this, [this] {
                     if (ending.FiresOnceEachDay()) Reload();  // the daily limit starts again
                   }});
  ShowWalletAddressOrLinkButton();
  Load(false);
}

void PanelProfileResources::OnTab() {
  if (loaded == std::pair(tabPanel->selectedTab, tabNetwork->selectedTab)) return;
  CancelQueries();  // a late reply would mix items and resources
  Load(false);
}

void PanelProfileResources::Load(bool reload) {
  ending.IgnorePastEnds();
  loaded = {tabPanel->selectedTab, tabNetwork->selectedTab};
  FetchItems(Shown(), reload && Shown() == kResources, node(), 1);
}

void PanelProfileResources::ShowWalletAddressOrLinkButton() {
  auto wallet = Core::wallet();
  SetVisible(panelLinked, wallet->certified());
  SetVisible(panelUnlinked, !wallet->certified());
  for (auto& panel : {panelUnlinkedKlay, panelNoNFTKlay}) SetVisible(panel, false);
  SetText(txtKey, Common::GetI2Text("linked public key", wallet->publicKey));
}

void PanelProfileResources::Render() {
  ShowWalletAddressOrLinkButton();
  if (!Core::wallet()->certified()) return;
  lstItem->Renew(items);
  SetVisible(panelNoNFT, items.empty());
}

void PanelProfileResources::OpenMintWindowOfTab() {
  if (!canMint) return Core::ui()->AddErrorCode("cant_mint_today");
  if (Shown() == kItems)
    Core::ui()->Open<PopupMintItem>();
  else if (auto popup = Core::ui()->Open<PopupMintResources>())
    popup->Set(tabNetwork->selectedTab);
}

// Links a login of another provider. No button calls this at present.
void PanelProfileResources::LinkSocialAccount() {
  const std::string type = "line";
  Core::native()->Call(type + ".login",
                       ResponseHandler(this, [this, type](const std::string& token) {
                         if (token.empty() || token == "cancel") return;
                         Mutate([&] { return APIService::SocialLink(type, token); },
                                &PanelProfileResources::ShowWalletAddressOrLinkButton);
                       }));
}

}  // namespace ostravel
