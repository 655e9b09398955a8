#include "chain/popup_mint_item.h"

#include "cards/node_item.h"
#include "chain/outside_handlers.h"
#include "chain/wallet_manager.h"
#include "engine/data/mapper.h"
#include "net/api_skins.h"
#include "services/common.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/item_codes.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupMintItem, BackPopup, lstSkin, btnMint)
FIELDS(NodeMintItem, Item, nodeItem, imgCheck)

void PopupMintItem::Start() {
  BackPopup::Start();
  AddClick(btnMint, &PopupMintItem::AskToMintSkin);
  SetButtonInteractive(btnMint, false);  // until a skin is selected
  WatchQuery(
      lstSkin->node(), [] { return APIService::SkinList(1); }, &PopupMintItem::OnSkins);
  PollAfterOutsidePages(this, {this, &PopupMintItem::Refetch});
}

void PopupMintItem::OnSkins(const JSONObject& json) {
  auto skins = ReadList<Ref<ItemData>>(json["skins"]);
  std::erase_if(skins,
                [](const auto& skin) { return !skin || skin->grade < Consts::ItemGrade::legend; });
  worn = json["equipped"]["_id"].Str();
  lstSkin->Renew(skins);
  SetButtonInteractive(btnMint, !skins.empty());
}

void PopupMintItem::AskToMintSkin() {
  if (!lstSkin->selectedItem) return Core::ui()->AddToast(Common::GetI2Text("mint_choose_skin"));
  const auto skin = lstSkin->selectedItem->GetData<ItemData>();
  const std::string id = skin->_id;
  if (skin->nftStatus > 0 || id == worn) return Core::ui()->AddErrorToast("locked_skin");
  auto take = [this, id](const std::string& wallet) {
    Mutate([&] { return APIService::NftSkinTake(wallet, id); }, &PopupMintItem::Close);
  };
  auto choose = [this, take] { Core::wallet()->Select(Callback<std::string>(this, take)); };
  AskPlayer("", Common::GetI2Text("confirm_skin_take"), Handler(this, choose));
}

void NodeMintItem::Start() { AddClick(node(), &Item::Select); }

void NodeMintItem::Render() {
  if (nodeItem->data != data) nodeItem->SetData(data);
  SetVisible(imgCheck, selected());
}

}  // namespace ostravel
