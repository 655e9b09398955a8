// Worlds by their ids: continents, the battlefields on which two of them meet, and wars of all.
#pragma once

namespace ostravel {

struct Worlds {
  static constexpr int kFirstBattlefield = 10000, kFirstWar = 100000;
  static int InView();  // where the player lives now, or looks around
  static bool InBattlefield();
  static bool InWar();
};

}  // namespace ostravel
