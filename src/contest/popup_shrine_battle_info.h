// How the battles for the shrines go, or the war of continents.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupShrineBattleInfo : public BackPopup {
 public:
  Ptr<Text> txtTitle, txtDesc;
  Ptr<Node> goShrines, goWarSites;
  void Start() override;
  void TellOfWar();

 private:
  void Fit();
};

}  // namespace ostravel
