// Asks for a collection that the game doesn't know: its network and its contract's address.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupNFTAddress : public BackPopup {
 public:
  Ptr<Dropdown> ddWallet;
  Ptr<Input> ifChat;
  Ptr<Node> btnConfirm;
  int network = 0;                     // a place in the wallet's `networks`
  Callback<int, std::string> handler;  // gets 1 for Ethereum or 2 for Polygon, and the address

  void Set(Callback<int, std::string> action) { handler = std::move(action); }
  void Wake() override;
  void Start() override;

 private:
  void OnConfirm();
};

}  // namespace ostravel
