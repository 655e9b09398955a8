#include "chain/panel_nft_resources.h"

#include "chain/outside_pages.h"
#include "chain/popup_use_nft_item.h"
#include "engine/data/mapper.h"
#include "kingdom/focus_popup.h"
#include "net/api_service.h"
#include "profile/popup_kingdom_profile.h"
#include "services/common.h"
#include "services/core.h"
#include "services/game_scene_manager.h"
#include "services/wallet_manager.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelNFTResources, UI, panelList, panelNone, lst, txtNone, btnBuyOpenSea, btnBuyPlayDapp,
       btnMint, btnRefresh)

namespace {

bool OnEthereum() { return Core::wallet()->network == 0; }

}  // namespace

void PanelNFTResources::Start() {
  AddClick(btnMint, Handler::Free(&PanelNFTResources::GoToNest));
  AddClick(btnRefresh, &PanelNFTResources::Reload);
  AddClick(btnBuyOpenSea, [] { OutsidePages::Open("opensea_items"); });
  AddClick(btnBuyPlayDapp, [] { OutsidePages::Open("playdapp_items"); });
  SetText(txtNone, Common::GetI2Text("nft_no", Common::GetI2Text("RESOURCES")));
  lst->SetHandler(Handler(this, &PanelNFTResources::OnSelect));
  // These replies bring the list anew.
  for (const char* path : {"/nft/item/mint/check", "/nft/item/mint/cancel"})
    Listen(path, &PanelNFTResources::OnItems);
  for (const char* path : {"/auth/klip/link", "s/wallet/link"})
    Listen(path, &PanelNFTResources::Reload);
}

void PanelNFTResources::Load(bool reload) {
  if (OnEthereum())
    Ask(
        lst->node(), [] { APIService::Request("/land/myresources"); },
        &PanelNFTResources::OnResources);
  else
    Ask(
        lst->node(), [reload] { APIService::NftItemList(0, reload); }, &PanelNFTResources::OnItems);
}

void PanelNFTResources::OnItems(const JSONObject& json) {
  if (!json["result"].Bool() || OnEthereum()) return;
  nftItems = ReadList<Ref<NftItemData>>(json["items"]);
  items.clear();
  for (auto& token : nftItems) items.Add(token->item());
  Render();
}

void PanelNFTResources::OnResources(const JSONObject& json) {
  if (!json["result"].Bool() || !OnEthereum()) return;
  resources = ReadList<Ref<ResourceNftData>>(json["myResources"]);
  items.clear();
  for (auto& token : resources) items.Add(token->item());
  Render();
}

void PanelNFTResources::Render() {
  SetVisible(btnBuyOpenSea, OutsidePages::Has("opensea_items"));
  SetVisible(btnBuyPlayDapp, OutsidePages::Has("playdapp_items"));
  if (!Core::wallet()->certified()) return;
  SetVisible(panelNone, items.empty());
  SetVisible(panelList, !items.empty());
  lst->Set(items);
}

void PanelNFTResources::OnSelect() {
  const int index = lst->selectedIndex;
  if (index < 0) return;
  if (!OnEthereum()) {
    auto card = nftItems.Get(index) ? Core::ui()->Open<PopupUseNftItem>() : nullptr;
    if (card) card->Set(nftItems[index]);
  } else if (auto token = resources.Get(index)) {
    if (auto card = Core::ui()->Open<PopupUseResourceNFT>()) card->Set(token);
  }
}

// Dragons pack what goes to the wallet.
void PanelNFTResources::GoToNest() {
  constexpr int kNest = 40100110;
  auto nest = DataManager::instance->GetMostLvBuilding(kNest);
  Core::ui()->ClosePopup<PopupKingdomProfile>();
  const int position = nest ? nest->position : 0;
  GameSceneManager::Go("Kingdom", {}, Handler::Free([position] {
                         auto popup = Core::ui()->Open("PopupDragoResourceMint");
                         if (auto* nest = dynamic_cast<KingdomFocusPopup*>(popup.get()))
                           nest->SetInfo(position);
                       }));
}

}  // namespace ostravel
