// Marks on the map of the continents' war: sites with their holders, and arrows from gates.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class CVCOverlayObject : public UI {
 public:
  static constexpr float SCALE = 1.535f;  // units for a cell
  const Vec2 CENTER{1000, 1000};          // in cells
  List<Ptr<Node>> tiles;                  // marks by object type
  Ptr<Node> imgAllyArea, container, traZone;
  Ptr<Image> imgGateArea;  // the arrow
  List<Ref<WorldObjectData>> objects;
  void Start() override;

 private:
  void OnObjects(const JSONObject& json);
  void AddMarker(const WorldObjectData& object);
  void AddGateArrows(const WorldObjectData& gate, Vec2 place);
};

class NodeCVCGate : public UI {
 public:
  Ptr<Image> imgLv, imgObj;
  Ptr<Node> objContinent;
  Ptr<Text> txtContinent;
  Ref<WorldObjectData> data;
  void SetData(const Ref<WorldObjectData>& site);
  void Render() override;
};

}  // namespace ostravel
