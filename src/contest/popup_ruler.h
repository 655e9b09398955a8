// What the world's king grants: titles, bounties and skills.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupRuler : public BackPopup {
 public:
  int selectTab = 0;

  void OpenTabTitle() { selectTab = 0; }
  void OpenTabBounty() { selectTab = 1; }
};

}  // namespace ostravel
