#include "chain/popup_use_invite.h"

#include "chain/klip.h"
#include "engine/data/mapper.h"
#include "net/api_tokens.h"
#include "services/common.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupUseInvite, BackPopup, lstItem)
FIELDS(NodeInviteItem, Item, imgItem, imgBackground, imgFrame, goSelectedFrame, txtName)

void PopupUseInvite::Start() {
  BackPopup::Start();
  lstItem->SetHandler(Handler(this, &PopupUseInvite::OnSelect));
  Query(
      lstItem->node(), [] { return APIService::NftInviteList(); }, &PopupUseInvite::OnCards,
      &PopupUseInvite::Close);
}

void PopupUseInvite::OnCards(const JSONObject& json) {
  lstItem->Set(ReadList<Ref<NftItemData>>(json["items"]));
}

void PopupUseInvite::OnSelect() {
  if (!lstItem->selectedItem) return;
  const auto card = lstItem->selectedItem->GetData<NftItemData>();
  auto use = [this, id = card->tokenId] {
    Mutate([id] { return APIService::NftInviteUse(id); }, &PopupUseInvite::ContinueInKlipAndClose);
  };
  AskPlayer(Common::GetI2Text("invitation_use"),
            Common::GetI2Text("invitation_use_confirm", card->mintKingdomName), Handler(this, use));
}

// The card may have to be released in the wallet first.
void PopupUseInvite::ContinueInKlipAndClose(const JSONObject& json) {
  const std::string key = json["key"].Str();
  if (key.empty() || key == "used")
    Core::ui()->AddToast(Common::GetI2Text("invitation_used"));
  else
    Klip::Confirm(Klip::kInvite, key);
  Close();
}

void NodeInviteItem::Start() { AddClick(node(), &Item::Select); }

void NodeInviteItem::Render() {
  if (auto item = Table::GetItemByCode(data->itemCode)) {
    SetImage(imgItem, Core::res()->GetItemIcon(item));
    SetImage(imgBackground, Core::res()->GetItemBG(item));
    SetImage(imgFrame, Core::res()->GetItemFrame(item));
  }
  SetVisible(goSelectedFrame, selected());
  SetText(txtName, Common::GetI2Text("invitation_card", data->mintKingdomName));
}

}  // namespace ostravel
