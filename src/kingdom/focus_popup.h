// A window about a building, which the city shows beside it.
#pragma once

#include "kingdom/obj_building.h"
#include "ui/popup.h"

namespace ostravel {

class PanelBuildingInfo;

class KingdomFocusPopup : public MainPopup, public FocusPopup, public CityWindow {
 public:
  Ptr<Text> txtTitle;
  Ptr<PanelBuildingInfo> buildingInfo;  // below the building; null in some windows
  int position = 0;

  void SetInfo(int positionCode) override;
  Ref<Buildings> GetBuilding() const;
  void Wake() override;
  void Start() override;
  void Hide() override;
  void NoAniHide() override;  // without moving the city back, since another building follows
  void OnResync() override { UI::OnResync(); }  // doesn't close, since the city's state is known

 protected:
  void ClaimFinished();  // claims finished troops or research first, which would block the window
  virtual void UpdateBuildingInfo();
  virtual void LeaveRoomForResourceBar();

 private:
  void UpdateInfoIfBuildingChanged();
};

}  // namespace ostravel
