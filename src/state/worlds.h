// The ids of worlds: continents, battlefields on which two continents meet, and the wars of all
// continents.
#pragma once

namespace ostravel {

struct Worlds {
  static constexpr int kFirstBattlefield = 10000, kFirstWar = 100000;
  static int InView();  // where the player lives now, or looks around
  static bool InBattlefield();
  static bool InWar();
  // The castle itself has gone to a battlefield or the war. Who only watches one is at home.
  static bool IsCastleOut();
  static const char* EmblemOf(int continent);  // in a war: one's own, or the others'
};

}  // namespace ostravel
