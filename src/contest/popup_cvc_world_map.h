// The map of the continents' war: territories, holders of sites, and opening times.
#pragma once

#include "field/map_popup.h"

namespace ostravel {

// The time until a site opens.
class NodeCVCOpen : public UI {
 public:
  Ptr<Image> imgBg;
  Ptr<Text> txtOpen, txtTime;
  Ptr<Node> panelTime;
  Ptr<Slider> slTime;
  Ref<WorldObjectData> data;
  int64_t remainTime = 0;  // seconds
  void SetData(const Ref<WorldObjectData>& site) { data = site; }
  void Start() override;
  void Render() override;
};

class PopupCVCWorldMap : public MapPopup {
 public:
  List<Ptr<Node>> btnOverlays, goSelects;
  List<uint8_t> shows{1, 1};  // visible overlays
  Ptr<Node> goZone, goOverlayObject;
  List<Ptr<Text>> txtContinents;
  List<Ptr<NodeCVCOpen>> cvcOpen;                   // from the fifth gate to the temple
  List<uint8_t> checkTime{0, 0, 0, 0, 0, 0, 0, 0};  // 1 for a position whose site is known
  List<Ref<WorldObjectData>> objects;

  PopupCVCWorldMap();
  void Toggle(int index);
  void Start() override;
  void Render() override;

 protected:
  std::vector<Node*> TappableMarks() const override;

 private:
  void OnObjects(const JSONObject& json);
};

}  // namespace ostravel
