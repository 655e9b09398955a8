#include "chain/popup_nft_address.h"

#include "chain/wallet_manager.h"
#include "engine/data/text.h"
#include "services/common.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupNFTAddress, BackPopup, ddWallet, ifChat, btnConfirm)

void PopupNFTAddress::Wake() {
  BackPopup::Wake();
  network = Core::wallet()->network;
}

void PopupNFTAddress::Start() {
  BackPopup::Start();
  List<std::string> names;
  for (const std::string& id : Core::wallet()->networks)
    names.Add(Common::GetI2Text(id + "_main_net"));
  ddWallet->SetOptions(names);
  ddWallet->Select(network);
  ddWallet->OnChange.Add(Callback<int>(this, [this](int index) { network = index; }));
  Core::native()->Call("WebGLInput.setMode", "1");
  AddClick(btnConfirm, &PopupNFTAddress::OnConfirm);
}

void PopupNFTAddress::OnConfirm() {
  constexpr int kLength = 42;
  std::string address = GetText(ifChat);
  std::erase(address, ' ');  // copied addresses may contain some
  if (CharacterCount(address) != kLength)
    return Core::ui()->AddError(Common::GetI2Text("condition_characters", kLength));
  handler(network + 1, address);
  Hide();
}

}  // namespace ostravel
