// Compares a window's pixels with the same frame drawn whole.
#pragma once

#include <chrono>
#include <thread>

#include "engine/draw/screen.h"
#include "harness/x_server.h"

namespace harness {

// Where the window at the upper left corner of the display differs from the frame by more than one
// level of 255; empty if nowhere. Looks at one pixel in `step` of each row, and at one row in
// `step`. A difference one or two pixels high doesn't count: OpenGL counts the rows of a window and
// of a texture from opposite ends, and so an edge through the middle of a pixel may move by a row.
inline std::string WindowError(const XServer& server, int step = 1) {
  using engine::Screen;
  const int width = int(Screen::Size().x), height = int(Screen::Size().y);
  const auto levels = [&](int x, int y) {
    const engine::Color frame = Screen::PixelAt(x, y);
    const uint32_t shown = server.Row(y)[size_t(x)];
    const auto distance = [](float share, uint32_t byte) {
      return std::abs(int(share * 255 + 0.5f) - int(byte & 255));
    };
    return std::max(
        {distance(frame.r, shown >> 16), distance(frame.g, shown >> 8), distance(frame.b, shown)});
  };
  const auto compare = [&]() -> std::string {
    int left = width, top = height, right = -1, bottom = -1, most = 0;
    for (int y = 1; y < height - 1; y += step)
      for (int x = 0; x < width; x += step) {
        const int here = levels(x, y);
        if (here <= 1 || levels(x, y - 1) <= 1 || levels(x, y + 1) <= 1) continue;
        left = std::min(left, x), right = std::max(right, x);
        top = std::min(top, y), bottom = std::max(bottom, y);
        most = std::max(most, here);
      }
    if (!most) return "";
    return std::to_string(most) + " levels between " + std::to_string(left) + "," +
           std::to_string(top) + " and " + std::to_string(right) + "," + std::to_string(bottom);
  };
  // The display server draws asynchronously.
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
  std::string error = compare();
  while (!error.empty() && std::chrono::steady_clock::now() < end) {
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    error = compare();
  }
  return error;
}

}  // namespace harness
