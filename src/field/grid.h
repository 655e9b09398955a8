// The world map's grid of cells and zones.
#pragma once

#include "state/forward.h"

namespace ostravel {

class Grid {
 public:
  static int MAP_SIZE;    // cells a side
  static int ZW, ZH, ZN;  // a zone's width and height in cells; zones a row
  static void SetCenter(int x, int y);
  static Vec2 Center();
  // The code of the object that covers a cell; 0 where the map knows none.
  static int CodeAt(int x, int y);
  static std::map<int, Ref<FieldObject>> foIndexMap;  // by GetIndex
  static int GetIndex(int x, int y) { return x + y * MAP_SIZE; }

 private:
  static Vec2 center;
};

}  // namespace ostravel
