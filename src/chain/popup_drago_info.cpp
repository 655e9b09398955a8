#include "chain/popup_drago_info.h"

#include "cards/node_item.h"
#include "chain/nest.h"
#include "chain/obj_drago.h"
#include "chain/panel_drago_info.h"
#include "engine/data/mapper.h"
#include "net/api_dragons.h"
#include "services/common.h"
#include "services/core.h"
#include "state/chain_state.h"
#include "state/core_records.h"
#include "state/drago_codes.h"
#include "state/item_codes.h"
#include "state/profile_records.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupDragoInfo, BackPopup, panelMain, txtTitle, goBg, goBackEffect, panelItem, nodeItem,
       txtAmount, spineDrago, txtDragoNum, txtLevel, txtUpgrade, panelDragoInfo, btnOk, btnNest,
       btnWallet)

void PopupDragoInfo::Start() {
  BackPopup::Start();
  AddClick(btnOk, &PopupDragoInfo::Close);
  AddClick(btnNest, &PopupDragoInfo::Join);
  AddClick(btnWallet, &PopupDragoInfo::LeaveNestAndClose);
  ListenSuccess("/drago/lair/list", &PopupDragoInfo::RenderUpdatedDrago);
}

// The dragon may come home from a march meanwhile.
void PopupDragoInfo::RenderUpdatedDrago() {
  if (!dragoData || result) return;
  for (auto& drago : SessionState<ChainState>()->dragos)
    if (drago->_id == dragoData->_id) dragoData = drago;
  Render();
}

void PopupDragoInfo::Show(const Ref<DragoData>& data, const Ptr<Node>& button) {
  dragoData = data;
  result = false;
  for (auto& each : {btnOk, btnNest, btnWallet}) SetVisible(each, each == button);
  Render();
}

void PopupDragoInfo::SetDragoInfo(const Ref<DragoData>& data) {
  Show(data, btnOk);
  FetchDrago();
}

void PopupDragoInfo::SetWalletDragoInfo(const Ref<DragoData>& data, bool full) {
  slotFull = full;
  Show(data, btnNest);
  FetchDrago();
}

void PopupDragoInfo::SetNestDragoInfo(const Ref<DragoData>& data) { Show(data, btnWallet); }

void PopupDragoInfo::SetDragoFusionResult(const Ref<DragoData>& data, bool success,
                                          const List<Ref<ItemData>>& items) {
  Show(data, btnOk);
  result = true;
  fusionResult = success;
  fusionResultItems = items;
  Render();
}

void PopupDragoInfo::FetchDrago() {
  if (!dragoData || dragoData->_id.empty()) return;
  Query(
      panelMain, [id = dragoData->_id] { return APIService::GetDragoInfo(id); },
      &PopupDragoInfo::OnInfo, 1);
}

void PopupDragoInfo::OnInfo(const JSONObject& json) {
  if (auto drago = Read<DragoData>(json["drago"])) dragoData = drago;
  Render();
}

void PopupDragoInfo::Render() {
  const bool won = result && fusionResult, lost = result && !fusionResult;
  SetText(txtTitle, Common::GetI2Text(won ? "congratulation" : lost ? "fail" : "drago"));
  SetVisible(goBg, won);
  SetVisible(goBackEffect, won);
  SetVisible(panelItem, lost && !fusionResultItems.empty());
  if (panelItem->active()) {
    nodeItem->ShowWithoutAmount(Consts::ItemCode::dsa);
    SetText(txtAmount, "X " + Common::ConvertCommaNumber(fusionResultItems[0]->amount));
  }
  if (!dragoData || dragoData->_id.empty()) return;
  spineDrago->SetData(dragoData);
  SetText(txtDragoNum, "#" + std::to_string(dragoData->tokenId));
  SetText(txtLevel, "Lv. " + std::to_string(dragoData->level));
  SetText(txtUpgrade, Nest::FusionLevelText(*dragoData));
  panelDragoInfo->SetData(dragoData);
}

// After a lost reply, closes: the window behind gets the same replies and shows where the dragon
// is.
void PopupDragoInfo::OnResync() { std::exchange(doubted, false) ? Close() : UI::OnResync(); }

void PopupDragoInfo::Join() {
  if (slotFull) return Core::ui()->AddErrorToast("not_enough_drago_slot");
  Mutate([id = dragoData->_id] { return APIService::JoinDragoLair(id); }, &PopupDragoInfo::Close,
         &PopupDragoInfo::Close);
}

void PopupDragoInfo::LeaveNestAndClose() {
  const bool rests = dragoData->lair && dragoData->lair->status == Consts::DragoLairStatus::joined;
  if (!rests) return Core::ui()->AddToast(Common::GetI2Text("drago_cannot_be_move"));
  Mutate([id = dragoData->_id] { return APIService::LeaveDragoLair(id); }, &PopupDragoInfo::Close,
         &PopupDragoInfo::Close);
}

}  // namespace ostravel
