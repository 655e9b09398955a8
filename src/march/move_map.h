// The marches on the map, and the footprints along their ways.
#pragma once

#include "march/march_view.h"

namespace ostravel {

class MoveMap : public Component {
 public:
  static constexpr float LINE_GAP = 40;  // from one footprint to the next
  static Ptr<MoveMap> instance;

  Ptr<MarchView> GenerateMarch(const Ref<MarchObject>& data);
  Ptr<MarchTroop> GetTroop(const std::string& type);
  void ReleaseTroop(const std::string& type, const Ptr<MarchTroop>& troop);
  // If so, the next march gets its figures in the next frame.
  bool HasMadeFiguresThisFrame() const { return made; }
  void UpdateZone();

  void Wake() override;
  void Start() override;
  void LateFrame() override;  // after all pushes of the frame
  void OnDestroy() override;

 private:
  void DrawLine(const MarchObject& mo);
  Ptr<SpriteBatch> feet;                                // the footprints, below all objects
  std::map<std::string, List<Ptr<MarchTroop>>> movers;  // unused figures by template
  float times = 0;                                      // offset of the moving footprints
  bool drawn = false;                                   // there were footprints in the last frame
  bool made = false;  // a march got its figures in this frame, which takes time
};

}  // namespace ostravel
