#include "chain/panel_nft_resources.h"

#include "chain/outside_pages.h"
#include "chain/wallet_manager.h"
#include "kingdom/focus_popup.h"
#include "profile/popup_kingdom_profile.h"
#include "services/common.h"
#include "services/core.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/game_scene_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelNFTResources, TokenTab, panelList, panelNone, lst, txtNone, btnBuyOpenSea,
       btnBuyPlayDapp, btnRefresh)

bool PanelNFTResources::ShowsEthereumTokens() const { return Core::wallet()->network == 0; }

void PanelNFTResources::Start() {
  TokenTab::Start();
  AddClick(btnMint, Handler::Detached(&PanelNFTResources::GoToCityAndOpenDragoMint));
  AddClick(btnRefresh, [this] { Reload(); });
  AddClick(btnBuyOpenSea, [] { OutsidePages::Open("opensea_items"); });
  AddClick(btnBuyPlayDapp, [] { OutsidePages::Open("playdapp_items"); });
  SetText(txtNone, Common::GetI2Text("nft_no", Common::GetI2Text("RESOURCES")));
  lst->SetHandler(Handler(this, [this] {
    OpenCard(lst->selectedIndex);
    lst->Unselect();
  }));
}

void PanelNFTResources::Render() {
  SetVisible(btnBuyOpenSea, OutsidePages::Has("opensea_items"));
  SetVisible(btnBuyPlayDapp, OutsidePages::Has("playdapp_items"));
  if (!Core::wallet()->certified()) return;
  SetVisible(panelNone, items.empty());
  SetVisible(panelList, !items.empty());
  lst->Renew(items);
}

// Dragons pack resources for the wallet.
void PanelNFTResources::GoToCityAndOpenDragoMint() {
  constexpr int kNest = Consts::BuildingCode::dragonest;
  auto nest = Data()->GetMostLvBuilding(kNest);
  Core::ui()->ClosePopup<PopupKingdomProfile>();
  const int position = nest ? nest->position : 0;
  GameSceneManager::Go("Kingdom", {}, Handler::Detached([position] {
                         auto popup = Core::ui()->Open("PopupDragoResourceMint");
                         if (auto* nest = dynamic_cast<KingdomFocusPopup*>(popup.get()))
                           nest->SetInfo(position);
                       }));
}

}  // namespace ostravel
