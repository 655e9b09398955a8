#include "chain/popup_skin_info.h"

#include "cards/node_item.h"
#include "chain/wallet_manager.h"
#include "net/api_skins.h"
#include "services/common.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupSkinInfo, BackPopup, item, txtItemName, lstAbility, btnMintCancel)

void PopupSkinInfo::Start() {
  BackPopup::Start();
  AddClick(btnMintCancel, &PopupSkinInfo::AskToBringIntoGame);
}

void PopupSkinInfo::SetData(const Ref<ItemData>& skin) {
  itemData = skin;
  item->SetData(skin);
  item->StopUpdate();
  SetVisible(btnMintCancel, skin->nftStatus == 0);  // hidden during a transfer
  if (auto row = Table::GetItemByCode(skin->code))
    SetText(txtItemName, Core::res()->GetItemName(row));
  List<Ref<Abilities>> abilities;
  for (const auto& told : skin->abilities) {
    auto ability = Make<Abilities>();
    ability->code = int(told.Get(0));
    ability->type = int(told.Get(1));
    ability->value = told.Get(2);
    abilities.Add(ability);
  }
  lstAbility->Set(abilities);
}

void PopupSkinInfo::AskToBringIntoGame() {
  if (!itemData) return;
  auto put = [this, id = itemData->_id](const std::string& wallet) {
    Mutate([&] { return APIService::NftSkinPut(wallet, id); }, &PopupSkinInfo::Close);
  };
  auto choose = [this, put] { Core::wallet()->Select(Callback<std::string>(this, put)); };
  AskPlayer("", Common::GetI2Text("confirm_skin_put"), Handler(this, choose));
}

}  // namespace ostravel
