// A kingdom's profile: the player's own, or another one's.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupKingdomProfile : public BackPopup {
 public:
  bool isMine = true;
  int arrowType = 0;  // an arrow points at the name (1) or at the picture (2)
  std::string kingdomId;

  void SetMyProfile(int arrow) {
    isMine = true;
    arrowType = arrow;
  }
  void SetOtherProfile(const std::string& id) {
    isMine = false;
    kingdomId = id;
  }
};

}  // namespace ostravel
