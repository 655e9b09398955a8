// The treasure house in the city, with the same tabs.
#pragma once

#include "kingdom/focus_popup.h"
#include "ui/list_view.h"

namespace ostravel {

class PanelChest;
class PanelTreasure;
class PopupBase;

class PopupTreasureHouse : public KingdomFocusPopup {
 public:
  Ptr<PopupBase> mPopupBase;
  Ptr<PanelTreasure> panelTreasure;
  Ptr<PanelChest> panelChest;
  List<Ptr<Node>> panelTreasureHouse;  // one for each tab

  void SetInfo(int position) override { SetInfo(position, 0); }
  void SetInfo(int position, int selectTab) override;
  void Start() override;

 private:
  void ChangeTab();
};

}  // namespace ostravel
