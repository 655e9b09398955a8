// A window about one building: the city turns to it and shows it beside the window.
#pragma once

#include "kingdom/obj_building.h"
#include "ui/popup.h"

namespace ostravel {

class PanelBuildingInfo;

class KingdomFocusPopup : public MainPopup, public FocusPopup, public CityWindow {
 public:
  Ptr<Text> txtTitle;
  Ptr<PanelBuildingInfo> buildingInfo;  // the panel below the building; some windows have none
  int position = 0;

  void SetInfo(int positionCode) override;
  Ref<Buildings> GetBuilding() const;
  void Wake() override;
  void Start() override;
  void Hide() override;
  void NoAniHide() override;  // the city stays where it is: another building comes next
  void OnResync() override { UI::OnResync(); }  // and stays: the city is known

 protected:
  void CallOut();  // whoever is done inside: the window would only say so
  virtual void ShowBuilding();

 private:
  void FollowBuilding();
};

}  // namespace ostravel
