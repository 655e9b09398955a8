// The map of the whole world, with a small overview.
#pragma once

#include "field/map_popup.h"

namespace ostravel {

class PopupWorldMap : public MapPopup {
 public:
  static constexpr float CELL = 4;   // units
  static constexpr float MINI = 32;  // scale of the overview

  List<Ptr<Text>> txtLabels;
  static constexpr int kPlaces = 1;  // the overlay of places; the others show lands
  List<uint8_t> shows{0, 1, 0, 0};   // visible overlays
  List<Ptr<Node>> btnOverlays, goSelects, goPanels, goOverlays, goMinimaps;
  Ptr<Node> btnServer, minimap, viewport;
  Ptr<Text> txtServer;

  PopupWorldMap();
  void Toggle(int index);
  void OnTab(int index);
  void Wake() override;
  void Start() override;
  void Render() override;

 protected:
  void OnViewChanged() override;
  std::vector<Node*> TappableMarks() const override;

 private:
  bool IsLayerAvailable(int index) const;
  void PassTapToLayersOrGoThere();
  void OnMinimapClick();
  void OnClickServer();
};

// A layer of the world map, which also paints the overview.
class MapLayer : public UI {
 public:
  Ptr<Image> minimap;  // set by the window

  // Handles a tap at this position, in map units from the lower left corner. False if the layer has
  // nothing there.
  virtual bool HandleTap(Vec2) { return false; }
};

// Objects of the world: marks on the map, and dots on the overview.
class OverlayObject : public MapLayer {
 public:
  List<Ptr<Node>> tiles;  // marks by object type
  Ptr<Node> imgShrine, container;
  List<Ref<WorldObjectData>> objects;
  Ref<Texture> minitexture;

  void Start() override;
  bool HandleTap(Vec2 place) override;

 private:
  struct Dots;
  void DrawMinimap(const Dots& dots);
  void OnObjects(const JSONObject& json);
  void AddMark(const Ptr<Node>& markTemplate, const WorldObjectData& object);
  Ptr<Node> home;  // mark of the player's castle
};

}  // namespace ostravel
