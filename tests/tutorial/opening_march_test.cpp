// Routes of the marches in the opening scene.
#include "harness/basic.h"
#include "tutorial/tutorial_march.h"

namespace ostravel {

TEST(OpeningMarch, GoesAroundTheCastle) {
  const struct {
    Vec2 from, to, stop;
  } ways[] = {
      {{100, 0}, {0, 100}, {30.9f, 95.1f}},  // a quarter of a circle
      {{100, 0}, {300, 0}, {260, 0}},        // in one line
      {{0, 380}, {0, -340}, {0, -196}},      // opposite each other, so both ways are equally long
      {{0, 0}, {0, 100}, {0, 80}},
  };
  for (auto& [from, to, stop] : ways) {
    const Vec2 found = TutorialMarch::StopPointBypassingCastle(from, to);
    EXPECT_NEAR(found.x, stop.x, 0.1f) << from.x << " " << from.y;
    EXPECT_NEAR(found.y, stop.y, 0.1f) << from.x << " " << from.y;
  }
}

TEST(OpeningMarch, FacesItsDirection) {
  const struct {
    Vec2 way;
    int direction;
    float rotation;
  } ways[] = {{{0, 1}, 0, 0},      {{1, 1}, 45, -45},  {{1, 0}, 90, -90},
              {{0, -1}, 180, 180}, {{-1, 0}, 270, 90}, {{-0.1f, 1}, 0, 5.7f}};
  for (auto& [way, direction, rotation] : ways) {
    const TutorialMarch::Facing facing(way);
    EXPECT_EQ(facing.direction, direction) << way.x << " " << way.y;
    EXPECT_NEAR(facing.rotation, rotation, 0.1f) << way.x << " " << way.y;
    EXPECT_EQ(facing.Back().direction, (direction + 180) % 360);
  }
}

}  // namespace ostravel
