// The marches on the map: where they are, and the footprints along their ways.
#pragma once

#include "march/march_view.h"

namespace ostravel {

class MoveMap : public Component {
 public:
  static constexpr float LINE_GAP = 40;  // from one footprint to the next
  static const List<int> COLORS;         // own, allied, hostile, others
  static constexpr Vec2 OUTTED{-10000, -10000};
  static Ptr<MoveMap> instance;

  Ptr<MarchView> GenerateMarch(const Ref<MarchObject>& data);
  Ptr<MarchTroop> GetTroop(const std::string& type);
  void ReleaseTroop(const std::string& type, const Ptr<MarchTroop>& troop);
  void UpdateZone();

  void Wake() override;
  void Start() override;
  void LateFrame() override;  // after all news of the frame
  void OnDestroy() override;

 private:
  void DrawLine(const Ref<MarchObject>& mo);
  Ptr<SpriteBatch> feet;
  std::map<std::string, List<Ptr<MarchTroop>>> movers;  // idle ones, by template
  float times = 0;                                      // how far the footprints have crept
};

}  // namespace ostravel
