// The player's world at a glance, with a small map of it all.
#pragma once

#include "field/map_popup.h"

namespace ostravel {

class PopupWorldMap : public MapPopup {
 public:
  static constexpr float CELL = 4;   // units
  static constexpr float MINI = 32;  // times smaller is the small map

  List<Ptr<Text>> txtLabels;
  static constexpr int kPlaces = 1;  // the overlay of places; the other overlays show lands
  List<uint8_t> shows{0, 1, 0, 0};   // which overlays are on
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
  void OnMoved() override;
  std::vector<Node*> Marks() const override;

 private:
  bool Has(int index) const;
  void OnTap();
  void OnMinimapClick();
  void OnClickServer();
};

// An overlay of the world map. It also paints the small map.
class MapLayer : public UI {
 public:
  Ptr<Image> minimap;  // given by the window

  // The map was tapped at this place, in the map's units from the lower left corner. False when the
  // tap isn't for this layer.
  virtual bool OnTap(Vec2) { return false; }
};

// What stands in the world: marks on the map, and dots on the small one.
class OverlayObject : public MapLayer {
 public:
  List<Ptr<Node>> tiles;  // marks by the object's type
  Ptr<Node> imgShrine, container;
  List<Ref<WorldObjectData>> objects;
  Ref<Texture> minitexture;

  void Start() override;
  bool OnTap(Vec2 place) override;

 private:
  struct Dots;
  void Fetch();
  void Draw(const Dots& dots);
  void OnObjects(const JSONObject& json);
  void Place(const Ptr<Node>& mark, const WorldObjectData& object);
  Ptr<Node> home;  // the own castle's mark
};

}  // namespace ostravel
