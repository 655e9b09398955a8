// The plot in the middle of the map, with arrows to its neighbours and its owner's card.
#pragma once

#include "field/lands.h"
#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class PanelArea;

class PanelLandOwnerInfo : public UI {
 public:
  Ptr<Image> imgLand;
  Ptr<Text> txtDevPoint, txtLandLevel, txtLandId;
  Ptr<ListView> lstAttributes;
  Ptr<Text> txtUnclaimedResource, txtUnclaimedOsva, txtUnclaimedDai, txtClaimedOsva, txtClaimedDai;
  Ptr<Node> nodeUnclaimedOsva, nodeUnclaimedDai, txtUnclaimedNone;
  Ptr<Node> nodeClaimedOsva, nodeClaimedDai, txtClaimedNone;
  Ptr<Node> goKnown, btnGoLandPortal;
  Ref<LandInfoData> land;
  int gx = 0, gy = 0;

  void Show(int x, int y);
  void Start() override;
  void Render() override;

 private:
  void Load();
  void ShowOwnerAndRefetchLater(const JSONObject& json);
};

class PanelLandDetail : public UI {
 public:
  static constexpr float ZOOM = 0.74f;
  Ptr<Node> btnLeft, btnRight, btnUp, btnDown;
  Ptr<PanelLandOwnerInfo> panelLandInfo;
  Ptr<PanelArea> panelArea;
  int gx = 0, gy = 0;
  Ptr<UIPage> page;  // the map's page, hidden meanwhile

  void Show(int x, int y);
  void Move(int dx, int dy);
  bool IsStillAtFirstPlot() const;  // the player has only looked at the plot where he was
  void RestoreZoom(bool alsoView);
  void Start() override;
  void OnDestroy() override;

 private:
  Vec3 PlotCenter() const;  // middle of the plot
  float zoom = 0;       // zoom of the map before
  Vec3 from;            // view of the map before
};

}  // namespace ostravel
