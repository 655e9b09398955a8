// A plot on the map, with its owner and its resources, and arrows to its neighbours.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PanelLandDetail;

class PopupLandMode : public Popup {
 public:
  Ptr<Node> btnClose;
  Ptr<PanelLandDetail> panelLandDetail;
  Ptr<Node> popWorldMap;  // stays open behind this window

  static void GoTo(int gx, int gy);  // moves the map there
  void SetInfo(int gx, int gy, const Ptr<Node>& worldMap = nullptr);
  void Start() override;
  void Hide() override;
  void OnDestroy() override;

 private:
  void Back();
};

}  // namespace ostravel
