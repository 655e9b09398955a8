// The world map that the player sees.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class FieldControl : public Page {
 public:
  static Ptr<FieldControl> instance;
  void SetGrid(Vec2 cell);
  void SetZoom(Vec2 point, float before, float zoom, bool sync);
  void PrepareTiles();
};

}  // namespace ostravel
