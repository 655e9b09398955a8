// Facts about a plot that was tapped on the map of the whole world, and a button to visit it.
#pragma once

#include "field/lands.h"
#include "ui/list_view.h"

namespace ostravel {

class MapPopup;

// A line with a fact.
class NodeLandAttribute : public ItemOf<Value> {
 public:
  Ptr<Text> txtName;
  void Render() override { SetText(txtName, data->value); }
};

class PanelLandInfo : public UI {
 public:
  Ptr<Node> goSee;
  Ptr<Text> txtName;
  Ptr<ListView> lstAttributes;
  Ref<LandInfoData> land;
  int gx = 0, gy = 0;

  void Show(int x, int y);
  void Start() override;
  void Render() override;
  void LateFrame() override;
  void Disabled() override { HideAllLoading(); }  // the reply is still applied

 private:
  void Load(const Ptr<Node>& area);
  void RefetchIfShown();
  void OnLand(const JSONObject& json);
  void PositionBesidePlot();
  void HideWorldMapAndShowPlot();
  float shown = 0;  // the map's zoom when it was placed
};

}  // namespace ostravel
