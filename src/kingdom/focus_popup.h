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
  // Claims finished troops or research, which would block the window.
  void ClaimFinishedOnceNothingInDoubt();
  virtual void UpdateBuildingInfo();
  virtual bool LeavesRoomForResourceBar() const { return true; }

 private:
  void ShrinkBelowResourceBar();
  void UpdateInfoIfBuildingChanged();
};

}  // namespace ostravel
