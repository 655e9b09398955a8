#include "chain/popup_drago_manage.h"

#include "chain/outside_handlers.h"
#include "chain/popup_drago_info.h"
#include "chain/popup_wallet_info.h"
#include "chain/wallet_manager.h"
#include "engine/data/mapper.h"
#include "net/api_dragons.h"
#include "net/api_wallet.h"
#include "services/common.h"
#include "services/core.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/drago_codes.h"
#include "state/profile_records.h"
#include "state/resource_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupDragoManage, NestWindow, txtSlot, objImageNone, objImageLock, lstDrago, traContent,
       lstWalletDrago, btnWallet, imgWallet, imgNetwork, txtMainNet, txtAddress, panelLinked,
       panelUnlinked, btnLinkWallet)

void PopupDragoManage::Wake() {
  NestWindow::Wake();
  SetVisible(panelLinked, false);
  SetVisible(panelUnlinked, false);
}

void PopupDragoManage::Start() {
  for (const char* path : {"/auth/wallet/info", "/auth/wallet/network/change"})
    ListenSuccess(path, &PopupDragoManage::ReloadWallet);
  // A wallet may also have been linked while the connection was lost: then the kingdom is entered
  // again.
  for (const char* news : {"/auth/wallet/unlink", "/kingdom/enter"})
    ListenSuccess(news, &PopupDragoManage::Load);
  Listen("s/wallet/link", &PopupDragoManage::Load);
  for (const char* path : {"/drago/lair/join", "/drago/lair/leave"})
    Listen(path, &PopupDragoManage::LoadWallet);
  for (const char* path : {"/drago/lair/list", "/drago/lair/join", "/drago/lair/leave"})
    ListenSuccess(path, &PopupDragoManage::OnNest);
  AddPopup<PopupWalletInfo>(btnWallet);
  AddClick(btnLinkWallet, [this] { Core::wallet()->Link(this); });
  lstDrago->SetHandler(Handler(this, &PopupDragoManage::OpenNestDragoInfo));
  lstWalletDrago->SetHandler(Handler(this, &PopupDragoManage::OpenWalletDragoInfo));
  PollAfterOutsidePages(this, {this, [this] {
                                 if (Core::wallet()->certified())
                                   Query(
                                       nullptr, [] { return APIService::GetNftDragoList(); },
                                       &PopupDragoManage::OnWallet);
                               }});
  NestWindow::Start();
  LoadNest();
  Load();
}

void PopupDragoManage::Load() {
  Query(
      Ptr<Node>(panelLinked->parent()), [] { return APIService::GetWalletInfo(); },
      &PopupDragoManage::ReloadWallet, &PopupDragoManage::ReloadWallet, 1);
}

void PopupDragoManage::LoadNest() {
  Query(
      lstDrago->node(), [] { return APIService::GetDragoLairList(); }, nullptr,
      dragos.empty() ? 0.f : 1.f);
}

void PopupDragoManage::LoadWallet() {
  if (Core::wallet()->certified())
    Query(
        lstWalletDrago->node(), [] { return APIService::GetNftDragoList(); },
        &PopupDragoManage::OnWallet, walletDragos.empty() ? 0.f : 1.f);
}

void PopupDragoManage::ReloadWallet() {
  ShowWalletAddressOrLinkButton();
  if (!Core::wallet()->certified()) walletDragos.clear();
  LoadWallet();
}

void PopupDragoManage::OnNest(const JSONObject& json) {
  dragos = ReadList<Ref<DragoData>>(json["dragos"]);
  isTold = true;
  Render();
}

void PopupDragoManage::OnWallet(const JSONObject& json) {
  walletDragos.clear();
  for (auto& drago : ReadList<Ref<DragoData>>(json["dragos"]))
    if (drago && drago->status == Consts::DragoStatus::drago) walletDragos.Add(drago);
  ShowWalletDragosOutsideNest();
}

void PopupDragoManage::ShowWalletAddressOrLinkButton() {
  auto wallet = Core::wallet();
  const bool linked = wallet->certified();
  SetVisible(panelLinked, linked);
  SetVisible(panelUnlinked, !linked);
  if (!linked) return;
  const std::string& address = wallet->publicKey;
  SetImage(imgWallet, Core::res()->GetWalletIcon(wallet->wallet));
  SetImage(imgNetwork,
           wallet->network == 0 ? "Image/Icon/icon40_ethereum" : "Image/Icon/icon40_polygon");
  SetText(txtMainNet, Common::GetI2Text(wallet->networks[wallet->network] + "_main_net"));
  SetText(txtAddress,
          address.substr(0, 5) + "..." + address.substr(std::max<size_t>(4, address.size()) - 4));
}

void PopupDragoManage::Render() {
  constexpr int kHighest = 30;
  if (!isTold) return;
  auto nest = GetBuilding();
  availableSlot = Nest::SlotCount(Nest::kHome, nest ? nest->level : 0);
  SetText(txtSlot, Common::GetI2Text("slot") + " " + std::to_string(dragos.Count()) + "/" +
                       std::to_string(availableSlot));
  lstDrago->Set(dragos);  // replaces the cells for free places, too
  AddPlaces(objImageNone, availableSlot - dragos.Count());
  AddPlaces(objImageLock, Nest::SlotCount(Nest::kHome, kHighest) - availableSlot);
  // The nest may have been upgraded while a dragon's card was open.
  if (auto card = Core::ui()->Get<PopupDragoInfo>()) card->slotFull = IsFull();
  ShowWalletDragosOutsideNest();
}

void PopupDragoManage::ShowWalletDragosOutsideNest() {
  List<Ref<DragoData>> outside;
  for (auto& drago : walletDragos)
    if (!drago->lair || drago->lair->status == Consts::DragoLairStatus::none) outside.Add(drago);
  lstWalletDrago->Unselect();  // the selected dragon may have moved
  lstWalletDrago->Renew(outside);
}

void PopupDragoManage::AddPlaces(const Ptr<Node>& placeToClone, int count) {
  for (int i = 0; i < count; i++) placeToClone->Clone(traContent.get())->SetActive(true);
}

void PopupDragoManage::OpenNestDragoInfo() {
  auto row = lstDrago->selectedItem;
  lstWalletDrago->Unselect();
  auto drago = row ? row->GetData<DragoData>() : nullptr;
  auto card = drago ? Core::ui()->Open<PopupDragoInfo>() : nullptr;
  if (card) card->SetNestDragoInfo(drago);
}

void PopupDragoManage::OpenWalletDragoInfo() {
  auto row = lstWalletDrago->selectedItem;
  lstDrago->Unselect();
  auto drago = row ? row->GetData<DragoData>() : nullptr;
  auto card = drago ? Core::ui()->Open<PopupDragoInfo>() : nullptr;
  if (card) card->SetWalletDragoInfo(drago, IsFull());
}

}  // namespace ostravel
