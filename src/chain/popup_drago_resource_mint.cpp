#include "chain/popup_drago_resource_mint.h"

#include <algorithm>

#include "cards/node_drago.h"
#include "cards/node_item.h"
#include "chain/outside_handlers.h"
#include "chain/wallet_manager.h"
#include "engine/data/mapper.h"
#include "net/api_dragons.h"
#include "services/common.h"
#include "services/core.h"
#include "services/time_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/drago_codes.h"
#include "state/profile_records.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupDragoResourceMint, NestWindow, lstDrago, panelNone, btnBring, lstMint)
FIELDS(NodeResourceMint, UI, nodeDrago, objLock, objMain, txtLock, btnMint, item, slTime, txtTime,
       btnClaim, btnCancel, txtPacking, txtSent, txtFree)

static bool IsResting(const DragoData& drago) {
  return drago.lair && drago.lair->status == Consts::DragoLairStatus::joined;
}

// --- the window

void PopupDragoResourceMint::Wake() {
  NestWindow::Wake();
  for (auto& place : lstMint) SetVisible(place, false);
}

void PopupDragoResourceMint::Start() {
  AddClick(btnBring, &Nest::OpenDragoTransferWindow);
  for (const char* path : {"/drago/lair/join", "/drago/lair/leave"})
    ListenSuccess(path, &PopupDragoResourceMint::Load);
  for (const char* path : {"/nft/item/listDragoMint", "/nft/item/cancelDragoMint"})
    ListenSuccess(path, &PopupDragoResourceMint::ShowMintsAndPoll);
  ListenSuccess("/drago/lair/list", &PopupDragoResourceMint::OnResync);  // a dragon has come home
  lstDrago->SetHandler(Handler(this, &PopupDragoResourceMint::ToggleSelectedDrago));
  SetVisible(panelNone, false);
  PollAfterOutsidePages(this, {this, &PopupDragoResourceMint::OnResync});
  NestWindow::Start();
  Load();
}

void PopupDragoResourceMint::Load() {
  Query(
      lstDrago->node(), [] { return APIService::GetDragoMintList(); }, nullptr,
      dragos.empty() ? 0.f : 1.f);
}

void PopupDragoResourceMint::OnResync() {
  Query(
      nullptr, [] { return APIService::GetDragoMintList(); }, nullptr);
}

// Polls while a pack is being transferred to the wallet, which frees its place.
void PopupDragoResourceMint::ShowMintsAndPoll(const JSONObject& json) {
  constexpr float kAgain = 5;
  known = true;
  dragos = ReadList<Ref<DragoData>>(json["dragos"]);
  mintInfo = ReadList<Ref<DragoResourceMintInfo>>(json["mint"]);
  bool moves = false;
  for (auto& task : mintInfo) {
    moves = moves || task->status != 0;
    for (auto& drago : dragos)
      if (task->drago && drago->_id == task->drago->_id) task->drago = drago;
  }
  Render();
  if (moves)
    Core::time()->Invoke(Handler(this,
                                 [this, now = ++turn] {
                                   if (now == turn) OnResync();
                                 }),
                         kAgain);
}

void PopupDragoResourceMint::Render() {
  if (!known) return;
  lstDrago->Renew(dragos);
  SetVisible(panelNone, dragos.empty());
  const List<int> unlocks = Nest::UnlockingNestLevels(Nest::kWork);
  const int level = Nest::Level();
  for (int i = 0; i < lstMint.Count(); i++) {
    const int opens = i < unlocks.Count() ? unlocks[i] : 0;
    lstMint[i]->SetData(i < mintInfo.Count() ? mintInfo[i] : nullptr, opens == 0 || level < opens,
                        opens);
  }
  // A dragon that was put here, but hasn't started, moves to the next free place.
  const auto chosen = std::exchange(selectDragoData, nullptr);
  Ref<DragoData> waits;
  for (auto& drago : dragos)
    if (chosen && drago->_id == chosen->_id && IsResting(*drago)) waits = drago;
  for (auto& place : lstMint)
    if (!waits || place != FindFreePlace()) place->SetDrago(nullptr);
  waits ? PutIntoFreePlace(waits) : DeselectDrago();
}

Ptr<NodeResourceMint> PopupDragoResourceMint::FindFreePlace() const {
  return mintInfo.Count() < lstMint.Count() ? lstMint[mintInfo.Count()] : nullptr;
}

// Keeps the dragon in the next free place if the newly selected one can't work.
void PopupDragoResourceMint::ToggleSelectedDrago() {
  auto row = lstDrago->selectedItem;
  auto drago = row ? row->GetData<DragoData>() : nullptr;
  if (!drago) return;
  if (selectDragoData && selectDragoData->_id == drago->_id) return DeselectDrago();
  const bool rests = IsResting(*drago);
  if (rests && FindFreePlace()) return PutIntoFreePlace(drago);
  lstDrago->Unselect();
  Core::ui()->AddErrorToast(rests ? "not_enough_drago_mint_slot" : "invalid_drago_mint");
}

void PopupDragoResourceMint::PutIntoFreePlace(const Ref<DragoData>& drago) {
  auto place = FindFreePlace();
  if (!place || place->IsLock()) return DeselectDrago();
  place->SetCancelCallback(
      Callback<Ref<DragoData>>(this, [this](Ref<DragoData>) { DeselectDrago(); }));
  place->SetDrago(drago);
  selectDragoData = drago;
  MarkFreePlace();
}

void PopupDragoResourceMint::DeselectDrago() {
  selectDragoData = nullptr;
  auto place = FindFreePlace();
  if (place && !place->IsLock()) place->SetDrago(nullptr);
  lstDrago->Unselect();
  MarkFreePlace();
}

// Only one place at a time shows that it needs a dragon.
void PopupDragoResourceMint::MarkFreePlace() {
  for (auto& place : lstMint)
    SetVisible(place->txtFree, place == FindFreePlace() && !selectDragoData && !dragos.empty());
}

// --- a place

void NodeResourceMint::Start() {
  AddClick(btnMint, &NodeResourceMint::OpenMintWindow);
  AddClick(btnCancel, &NodeResourceMint::AskToCancel);
  AddClick(btnClaim, &NodeResourceMint::SelectWalletAndClaim);
  EveryFixedFrame(Handler(this, &NodeResourceMint::UpdateProgressAndButtons));
}

void NodeResourceMint::SetData(const Ref<DragoResourceMintInfo>& task, bool locked, int level) {
  data = task;
  isLock = locked;
  lockLv = level;
  if (data) dragoData = nullptr;
  Render();
}

void NodeResourceMint::SetDrago(const Ref<DragoData>& drago) {
  dragoData = drago;
  Render();
}

void NodeResourceMint::SetCancelCallback(Callback<Ref<DragoData>> callback) {
  nodeDrago->SetCancelCallback(std::move(callback));
}

void NodeResourceMint::Render() {
  SetVisible(objLock, isLock);
  SetVisible(objMain, !isLock);
  if (isLock) SetText(txtLock, Common::GetI2Text("from_level", lockLv));
  auto drago = data ? data->drago : dragoData;
  SetVisible(nodeDrago, bool(drago));
  if (data) nodeDrago->SetCancelCallback({});
  if (drago) nodeDrago->SetData(drago);
  SetVisible(btnMint, !data && dragoData);
  SetVisible(item, bool(data));
  if (data) item->ShowWithoutAmount(data->itemCode);
  SetVisible(txtPacking, false);
  SetVisible(txtSent, data && data->status != 0);
  SetActive(true);
  UpdateProgressAndButtons();
}

// Keeps the buttons while the list is reloaded, since a finger may be on one.
void NodeResourceMint::UpdateProgressAndButtons() {
  const bool known = data && data->status == 0 && !isLock;
  const int64_t left = known ? Data()->GetRemainSec(data->expectedEnded) : 0;
  const bool works = left >= 1;
  if (works) {
    slTime->SetValue(float(data->time - left) / float(std::max(1, data->time)));
    SetText(txtTime, Common::ConvertSecToTimeString(left));
  }
  SetVisible(Ptr<Node>(slTime->node()->parent()), works);
  SetVisible(btnCancel, works);
  SetVisible(btnClaim, known && !works);
}

void NodeResourceMint::OpenMintWindow() {
  if (auto popup = Core::ui()->Open<PopupDragoResourceMintInfo>()) popup->SetInfo(dragoData);
}

void NodeResourceMint::AskToCancel() {
  if (!data) return;
  const std::string id = data->drago->_id;
  auto send = [this, id] {
    dragoData = nullptr;
    Mutate([id] { return APIService::CancelDragoMint(id); }, &NodeResourceMint::OnChanged);
  };
  KeepOpenWhile(AskPlayer("", Common::GetI2Text("mint_cancel_desc"), Handler(this, send)),
                [place = Ptr<NodeResourceMint>(this), id] {
                  return place && place->data && place->data->drago->_id == id &&
                         place->btnCancel->active();
                });
}

void NodeResourceMint::SelectWalletAndClaim() {
  if (!data) return;
  dragoData = nullptr;
  auto send = [this, dragon = data->drago->_id](const std::string& id) {
    wallet = id;
    Mutate([dragon, id] { return APIService::ClaimDragoMint(dragon, id); },
           &NodeResourceMint::OnChanged);
  };
  Core::wallet()->Select(Callback<std::string>(this, send));
}

// Hides the button after the claim.
void NodeResourceMint::OnChanged(const JSONObject& json) {
  txCode = json["txCode"].Str();
  node()->HereOrAbove<PopupDragoResourceMint>()->Load();
}

}  // namespace ostravel
