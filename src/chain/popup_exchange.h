// Asks before tokens leave the game for the player's own wallet.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupExchange : public BackPopup {
 public:
  double amount = 0;
  std::string publicKey;
  Handler handler;
  bool isOsva = true;  // the game's token, not ZOD
  bool isWrapped = false;

  void SetData(double howMany, const std::string& key, Handler yes, bool osva, bool wrapped) {
    amount = howMany;
    publicKey = key;
    handler = std::move(yes);
    isOsva = osva;
    isWrapped = wrapped;
    Render();
  }
};

}  // namespace ostravel
