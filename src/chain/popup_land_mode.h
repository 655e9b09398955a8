// One land on the map, with its owner and what it brings in; arrows lead to its neighbours.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PanelLandDetail;

class PopupLandMode : public Popup {
 public:
  Ptr<Node> btnClose;
  Ptr<PanelLandDetail> panelLandDetail;
  Ptr<Node> popWorldMap;  // waits behind

  static void GoTo(int gx, int gy);  // on the map
  void SetInfo(int gx, int gy, const Ptr<Node>& worldMap = nullptr);
  void Start() override;
  void Hide() override;
  void OnDestroy() override;

 private:
  void Back();
};

}  // namespace ostravel
