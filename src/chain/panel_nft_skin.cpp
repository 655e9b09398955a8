#include "chain/panel_nft_skin.h"

#include <algorithm>

#include "chain/outside_handlers.h"
#include "chain/outside_pages.h"
#include "chain/popup_mint_item.h"
#include "chain/wallet_manager.h"
#include "engine/core/loop.h"
#include "engine/data/mapper.h"
#include "net/api_skins.h"
#include "services/common.h"
#include "services/core.h"
#include "services/time_manager.h"
#include "state/core_records.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelNFTSkin, UI, panelList, panelAction, panelNone, panelReady, lst, txtNone, btnBuyOpenSea,
       btnBuyPlayDapp, btnMint, btnRefresh)

void PanelNFTSkin::Start() {
  AddPopup<PopupMintItem>(btnMint);
  AddClick(btnRefresh, [this] { Load(true); });
  AddClick(btnBuyOpenSea, [] { OutsidePages::Open("opensea_skins"); });
  AddClick(btnBuyPlayDapp, [] { OutsidePages::Open("playdapp_skins"); });
  SetText(txtNone, Common::GetI2Text("nft_no", Common::GetI2Text("SKIN")));
  PollAfterOutsidePages(this, {this, &PanelNFTSkin::OnResync});
}

void PanelNFTSkin::Load(bool reload) {
  Query(
      lst->node(), [reload] { return APIService::NftSkinList(reload); },
      &PanelNFTSkin::ShowSkinsAndPoll);
}

void PanelNFTSkin::ShowSkinsAndPoll(const JSONObject& json) {
  items = ReadList<Ref<ItemData>>(json["skins"]);
  // Polls while a skin is being transferred, also after a restart.
  if (std::ranges::any_of(items, [](const auto& skin) { return skin && skin->nftStatus == 1; }))
    WalletManager::outsideAt = clock::Now();
  const bool preparing = json["ready"].Bool();
  const Handler again(this, &PanelNFTSkin::OnResync);
  Core::time()->ClearInvoke(again);
  if (preparing) Core::time()->Invoke(again, 5);
  SetVisible(panelReady, preparing);
  SetVisible(panelAction, !preparing);
  if (!preparing) return Render();
  SetVisible(panelNone, false);
  SetVisible(panelList, false);
}

void PanelNFTSkin::OnResync() {
  if (node()->ActiveInTree())
    Query(
        nullptr, [] { return APIService::NftSkinList(true); }, &PanelNFTSkin::ShowSkinsAndPoll);
}

void PanelNFTSkin::Render() {
  SetVisible(btnBuyOpenSea, OutsidePages::Has("opensea_skins"));
  SetVisible(btnBuyPlayDapp, OutsidePages::Has("playdapp_skins"));
  if (!Core::wallet()->certified()) return;
  SetVisible(panelNone, items.empty());
  SetVisible(panelList, !items.empty());
  lst->Renew(items);
}

}  // namespace ostravel
