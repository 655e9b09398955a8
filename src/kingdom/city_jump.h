// Shows the place in the city where something can be done. Opens the city first if needed, and
// tells what is missing.
#pragma once

namespace ostravel {

struct CityJump {
  static void ToRecommendedBuilding();  // the one that is recommended for this castle level
  static void OpenFreePlaceFor(int buildingCode);  // a free place, or how to make one
  static void ToUpgrade(int code);      // of the highest building of this kind
  static void OpenResearch(int code);
  static void OpenTraining(int troopCode);
  static void OpenResourceBuildingMenu(int resource);
  // Does nothing if the kingdom has no such building.
  static void OpenBuildingWindow(int building, const char* window);
};

}  // namespace ostravel
