// How the battles for the shrines go.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupShrineBattleInfo : public BackPopup {
 public:
  Ptr<Text> txtDesc;
  void Start() override;
};

}  // namespace ostravel
