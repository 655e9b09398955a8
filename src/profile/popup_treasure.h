// The window for treasures and chests, opened from the profile.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PanelChest;
class PanelTreasure;
class PopupBase;

class PopupTreasure : public BackPopup {
 public:
  Ptr<PopupBase> mPopupBase;
  Ptr<PanelTreasure> panelTreasure;
  Ptr<PanelChest> panelChest;

  void Start() override;

 private:
  void ChangeTab();
};

}  // namespace ostravel
