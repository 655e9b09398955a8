// What sets the city's buildings apart, a line for each: how they look, what a tap sounds like,
// and what they call the player for.
#pragma once

#include "state/forward.h"

namespace ostravel {

class BuildingBubble;

struct BuildingKind {
  enum Body { kStill, kLively, kMoves };  // lights and flags move on it, or all of it does

  int code = 0;
  const char* sound = "";  // of a tap
  Body body = kStill;
  float cheer = 1;          // size of the applause for a new level
  const char* effect = "";  // over it, while somebody works inside
  int task = 0;             // what is done inside, besides building
  bool outside = false;     // beyond the wall: a second scaffold stands behind it
  Vec2 scaffold{};          // where the one in front stands
  float scaffoldSize = 1;
  float builders = -38;  // how far below its middle they work

  // Its bubble. `apart`: a tap on the building itself still opens the menu.
  void (BuildingBubble::*calls)() = nullptr;  // ten times a second
  void (BuildingBubble::*tapped)() = nullptr;
  bool apart = false;

  static const BuildingKind& Of(int code);  // a plain one for a code that nobody knows
};

}  // namespace ostravel
