// Asks for the network and contract address of a collection that the game doesn't know.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupNFTAddress : public BackPopup {
 public:
  Ptr<Dropdown> ddWallet;
  Ptr<Input> ifChat;
  Ptr<Node> btnConfirm;
  int network = 0;  // index in the wallet's `networks`
  // called with 1 for Ethereum or 2 for Polygon, and the address
  Callback<int, std::string> handler;

  void Set(Callback<int, std::string> action) { handler = std::move(action); }
  void Wake() override;
  void Start() override;

 private:
  void OnConfirm();
};

}  // namespace ostravel
