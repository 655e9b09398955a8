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
  // `news` is what the server said: it may bring effects that show once.
  void ShowObject(const Ref<FieldObject>& fo, const Ref<FieldObject>& news);
};

}  // namespace ostravel
