// What sets the city's buildings apart, a line for each: how they look, what a tap sounds like,
// and what they call the player for.
#pragma once

#include "state/forward.h"

namespace ostravel {

class BuildingBubble;

struct BuildingKind {
  // kStill: nothing moves. kLively: lights and flags do. kMoves: the whole building does.
  enum Body { kStill, kLively, kMoves };

  int code = 0;
  const char* sound = "";  // of a tap
  Body body = kStill;
  float cheer = 1;          // size of the applause for a new level
  const char* effect = "";  // the effect over the building, while somebody works inside
  int task = 0;             // what is done inside, besides building
  bool outside = false;     // beyond the wall: a second scaffold stands behind it
  Vec2 scaffold{};          // where the front scaffold stands
  float scaffoldSize = 1;
  float builders = -38;  // how far below the building's middle the builders work

  // The building's bubble. `apart`: a tap on the building itself still opens the menu.
  void (BuildingBubble::*calls)() = nullptr;  // ten times a second
  void (BuildingBubble::*tapped)() = nullptr;
  bool apart = false;

  static const BuildingKind& Of(int code);  // a plain one for a code that nobody knows
};

}  // namespace ostravel
