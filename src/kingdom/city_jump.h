// Leads the player to the place of the city where something can be done. The city comes first where
// he is elsewhere, and a word tells him what is in the way.
#pragma once

namespace ostravel {

struct CityJump {
  static void ToNextBuilding();         // that a lord of this level does well to have
  static void ToNewBuilding(int code);  // on free land, or to where it can be made
  static void ToNextLevel(int code);    // of the best building of this kind
  static void ToResearch(int code);
  static void ToTraining(int troopCode);
  static void ToHarvest(int resource);
  // Nothing where the kingdom has no such building.
  static void ToWindow(int building, const char* window);
};

}  // namespace ostravel
