// The ids of worlds: continents, battlefields between two continents, and wars of all continents.
#pragma once

namespace ostravel {

struct Worlds {
  static constexpr int kFirstBattlefield = 10000, kFirstWar = 100000;
  static int IdInView();  // the world that the map shows
  static bool IsBattlefieldInView();
  static bool IsWarInView();
  // The castle is in a battlefield or war. False for players who only watch one.
  static bool IsCastleOut();
  // in a war: the player's own emblem, or that of the others
  static const char* OwnOrForeignEmblem(int continent);
};

}  // namespace ostravel
