// The world map, from the clouds on.
#include "end_to_end/on_map.h"
#include "field/field_control.h"
#include "field/grid.h"
#include "state/core_records.h"
#include "state/data_manager.h"

namespace ostravel {
namespace {

class TheMap : public OnMap {};

TEST_F(TheMap, OpensAroundTheKingdom) {
  const auto& home = DataManager::instance->kingdom->loc;
  EXPECT_EQ(Grid::center, (Vec2{float(home[1]), float(home[2])}));
  EXPECT_TRUE(Castle());
  play.Picture("Map");
}

}  // namespace
}  // namespace ostravel
