// The window, or the picture in memory that stands for it: its size, and what it shows.
#pragma once

#include <string>

#include "engine/core/geometry.h"

namespace engine {

class Screen {
 public:
  struct Options {
    std::string title;
    int width = 1920, height = 1080;
    bool headless = false;
  };
  static bool Open(const Options& options);
  static void Close();
  static bool IsOpen();

  static Vec2 Size();  // pixels
  static void Resize(int width, int height);
  static Edges SafeArea();  // pixels that a camera hole or rounded corner covers
  static void SetSafeArea(Edges edges);

  // The screen's place in units of the game: origin in the middle, y up, 1920 by 1080 units always
  // fit; a wider screen shows more width, a narrower one more height.
  static Vec2 Units();
  static Vec2 ToUnits(Vec2 pixel);  // pixels count from the lower left corner
  static Vec2 ToPixels(Vec2 unit);

  static bool SavePicture(const std::string& file);  // what is on the screen now, as PNG
  // For tests: a pixel of the last drawn frame, counted from the upper left corner.
  static Color PixelAt(int x, int y);
};

}  // namespace engine
