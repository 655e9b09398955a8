// The progress of the sieges for the shrines, or of the war.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupShrineBattleInfo : public BackPopup {
 public:
  Ptr<Text> txtTitle, txtDesc;
  Ptr<Node> goShrines, goWarSites;
  void Start() override;
  void SwitchToWarRules();

 private:
  void FitContentHeight();
};

}  // namespace ostravel
