// What a shrine sells for medals.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupMedalShop : public BackPopup {
 public:
  std::string foId;  // of the shrine

  void SetInfo(const std::string& id) { foId = id; }
};

}  // namespace ostravel
