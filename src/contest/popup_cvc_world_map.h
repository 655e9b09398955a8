// The whole land of the continents' war: the continents' parts, who holds which site, and when
// sites open.
#pragma once

#include "field/map_popup.h"

namespace ostravel {

// Shows the time until a site opens, and then that the site is open.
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
  List<uint8_t> shows{1, 1};  // which overlays are on
  Ptr<Node> goZone, goOverlayObject;
  List<Ptr<Text>> txtContinents;
  List<Ptr<NodeCVCOpen>> cvcOpen;                   // from the fifth gate to the temple
  List<uint8_t> checkTime{0, 0, 0, 0, 0, 0, 0, 0};  // 1 for a place of cvcOpen whose site is known
  List<Ref<WorldObjectData>> objects;

  PopupCVCWorldMap();
  void Toggle(int index);
  void Start() override;
  void Render() override;

 protected:
  std::vector<Node*> Marks() const override;

 private:
  void OnObjects(const JSONObject& json);
};

}  // namespace ostravel
