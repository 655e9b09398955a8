// Asks for a collection that the game doesn't know: its network and its contract's address.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupNFTAddress : public BackPopup {
 public:
  Callback<int, std::string> handler;

  void Set(Callback<int, std::string> action) { handler = std::move(action); }
};

}  // namespace ostravel
