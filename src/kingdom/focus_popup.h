// A window about one building: the city turns to it and shows it beside the window.
#pragma once

#include "kingdom/obj_building.h"
#include "ui/popup.h"

namespace ostravel {

class KingdomFocusPopup : public MainPopup, public FocusPopup, public CityWindow {
 public:
  Ptr<Node> btnBack;
  Ptr<Text> txtTitle;
  int position = 0;

  void SetInfo(int positionCode) override { position = positionCode; }
  Ref<Buildings> GetBuilding() const;
  void Start() override;
  void Hide() override;
  void NoAniHide() override;  // the city stays where it is: another building comes next
};

}  // namespace ostravel
