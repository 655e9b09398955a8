#include "engine/draw/window_place.h"

#include <algorithm>
#include <cstdio>

#include "engine/core/settings.h"

namespace engine::window_place {
namespace {

constexpr const char* kKey = "window";
constexpr const char* kMaximized = "maximized";
constexpr int kLeastWidth = 640, kLeastHeight = 360;

// The usable area of the display at this position, or of the first one.
SDL_Rect UsableArea(const SDL_Rect& place) {
  const SDL_Point middle{place.x + place.w / 2, place.y + place.h / 2};
  SDL_Rect room{0, 0, 1920, 1080};
  SDL_GetDisplayUsableBounds(0, &room);
  for (int i = 1; i < SDL_GetNumVideoDisplays(); i++) {
    SDL_Rect other;
    if (SDL_GetDisplayUsableBounds(i, &other) == 0 && SDL_PointInRect(&middle, &other))
      room = other;
  }
  return room;
}

// Moves the window into the area: a display may be missing or smaller than before.
SDL_Rect ClampToArea(const SDL_Rect& room, SDL_Rect place) {
  place.w = std::clamp(place.w, std::min(kLeastWidth, room.w), room.w);
  place.h = std::clamp(place.h, std::min(kLeastHeight, room.h), room.h);
  place.x = std::clamp(place.x, room.x, room.x + room.w - place.w);
  place.y = std::clamp(place.y, room.y, room.y + room.h - place.h);
  return place;
}

struct FrameSize {
  SDL_Point upper_left, total;
};

FrameSize MeasureFrame(SDL_Window* window) {
  int top = 0, left = 0, bottom = 0, right = 0;
  SDL_PumpEvents();
  SDL_GetWindowBordersSize(window, &top, &left, &bottom, &right);
  return {{left, top}, {left + right, top + bottom}};
}

}  // namespace

Place RestorePlace() {
  const std::string left = settings::GetText(kKey);
  SDL_Rect place{};
  const bool isKnown =
      std::sscanf(left.c_str(), "%d %d %d %d", &place.x, &place.y, &place.w, &place.h) == 4;
  const SDL_Rect room = UsableArea(place);
  return {isKnown ? ClampToArea(room, place) : room, left.empty() || left == kMaximized};
}

void ApplyPlace(SDL_Window* window, const Place& place) {
  const auto [corner, frame] = MeasureFrame(window);
  SDL_SetWindowSize(window, place.at.w - frame.x, place.at.h - frame.y);
  SDL_SetWindowPosition(window, place.at.x + corner.x, place.at.y + corner.y);
  if (place.isMaximized) SDL_MaximizeWindow(window);
}

void SavePlace(SDL_Window* window) {
  if (SDL_GetWindowFlags(window) & SDL_WINDOW_MAXIMIZED) return settings::SetText(kKey, kMaximized);
  SDL_Rect place;
  SDL_GetWindowPosition(window, &place.x, &place.y);
  SDL_GetWindowSize(window, &place.w, &place.h);
  const auto [corner, frame] = MeasureFrame(window);
  std::string text;
  for (int value : {place.x - corner.x, place.y - corner.y, place.w + frame.x, place.h + frame.y})
    text += std::to_string(value) + " ";
  settings::SetText(kKey, text);
}

}  // namespace engine::window_place
