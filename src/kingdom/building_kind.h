// A table of the city's buildings: how they look and sound, and when their bubble appears.
#pragma once

#include "state/forward.h"

namespace ostravel {

class BuildingBubble;

struct BuildingKind {
  // kStill: not animated. kLively: lights and flags are. kMoves: the whole building is.
  enum Body { kStill, kLively, kMoves };

  int code = 0;
  const char* sound = "";  // of a tap
  Body body = kStill;
  float cheer = 1;          // size of the celebration for a new level
  const char* effect = "";  // effect over the building while a task runs inside
  int task = 0;             // kind of the task inside, besides upgrades
  bool outside = false;     // beyond the wall, with a second scaffold behind it
  Vec2 scaffold{};          // position of the front scaffold
  float scaffoldSize = 1;
  float builders = -38;  // position of the builders below the building's middle

  // The function that shows the building's bubble. With `apart`, a tap on the building itself still
  // opens the menu.
  void (BuildingBubble::*calls)() = nullptr;  // called ten times a second
  void (BuildingBubble::*tapped)() = nullptr;
  bool apart = false;

  static const BuildingKind& Of(int code);  // a plain one for an unknown code
};

}  // namespace ostravel
