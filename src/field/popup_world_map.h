// The whole world at a glance: it moves under the finger, and a tap goes there.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupWorldMap : public Popup {
 public:
  static float zoom;
  const float ZOOM_MIN, ZOOM_MAX;
  static constexpr float SCALE = 4;  // units a cell
  static constexpr float MINI = 32;  // times smaller is the small map
  const Vec2 CENTER;                 // half of the map

  Ptr<Node> container, map;
  List<Ptr<Text>> txtLabels;
  List<uint8_t> shows{0, 1, 0, 0};  // which overlays are on
  List<Ptr<Node>> btnOverlays, goSelects, goPanels, goOverlays, goMinimaps;
  Ptr<Node> btnClose, objHudMap, btnServer, minimap, viewport;
  Ptr<Text> txtServer;

  PopupWorldMap();
  void SetPos(Vec2 pos);
  void SetZoom(Vec3 point, float next);
  void Toggle(int index);
  void OnTab(int index);
  void Wake() override;
  void Start() override;
  void Render() override;
  void OnDestroy() override;

 private:
  void OnDrag();
  void OnZoom();
  void OnMapClick();
  void OnMinimapClick();
  void OnClickServer();
};

// What stands in the world: marks on the map, and dots on the small one.
class OverlayObject : public UI {
 public:
  List<Ptr<Node>> tiles;  // marks by the object's type
  Ptr<Node> imgShrine, container;
  List<Ref<WorldObjectData>> objects;
  Ptr<Image> minimap;
  Ref<Texture> minitexture;

  void Start() override;

 private:
  struct Dots;
  void Draw(const Dots& dots);
  void OnObjects(const JSONObject& json);
  void Place(const Ptr<Node>& mark, const WorldObjectData& object);
};

}  // namespace ostravel
