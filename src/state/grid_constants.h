// The dimensions of a board of tiles.
#pragma once

namespace ostravel {

struct GK {
  static constexpr int C = 8, R = 10;
  static constexpr float SIZEX = 66, SIZEY = 66, LEFT = -264, BOTTOM = -245, TOP = 415, CR = 4,
                         V = 1;
};

}  // namespace ostravel
