// The window, or a picture in memory in its place.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/core/callback.h"
#include "engine/core/geometry.h"

namespace engine {

struct Sprite;

// An input event of the window. Positions are in pixels from the lower left corner.
struct InputEvent {
  enum class Kind : uint8_t {
    kDown,
    kMove,
    kUp,
    kCancel,   // the system has cancelled the touches
    kWheel,    // `steps` up
    kText,     // typed text
    kCompose,  // text that an input method is still composing; "" ends it
    kKey,      // only for the keys in Key
  };
  enum class Key : uint8_t {
    kNone,
    kReturn,
    kTab,
    kBackspace,
    kDelete,
    kLeft,
    kRight,
    kUp,
    kDown,
    kHome,
    kEnd,
    kCopy,
    kCut,
    kPaste,
    kSelectAll,
  };
  Kind kind = Kind::kDown;
  int id = 0;  // of the finger; 0 for the mouse
  Vec2 at{};
  float steps = 0;
  bool ctrl = false, shift = false;
  Key key = Key::kNone;
  std::string text{};
};

class Screen {
 public:
  struct Options {
    std::string title;
    // 0 by 0 restores the window's last size, or fills the display the first time.
    int width = 1920, height = 1080;
    bool headless = false;
  };
  static bool Open(const Options& options);
  static void Close();
  static bool IsOpen();
  static void SetIcon(const Sprite& picture);  // the window's icon on the desktop
  // While the window isn't visible, nothing is drawn, but the game continues.
  static void SetUnseen(bool unseen);
  // Runs frames until the application quits, and sleeps while nothing moves.
  static void Run();

  static Vec2 Size();  // in pixels
  static void ResizeWindow(int width, int height);

  // The screen's size in game units, with the origin in the middle and y up. At least 1920 by 1080
  // units are visible; a wider screen shows more width, a narrower one more height.
  static Vec2 Units();
  static Vec2 ToUnits(Vec2 pixel_position);  // pixels are counted from the lower left corner
  static Vec2 ToPixels(Vec2 unit_position);

  // Sets the receiver of all input events, once.
  static void SetInput(std::function<void(const InputEvent&)> on_touch_or_key);
  // A key was released, no matter which field receives the text.
  static Event<InputEvent::Key> OnKeyUp;
  // Opens the system's keyboard and input method, whose suggestions don't cover `field` (in
  // pixels).
  static void StartTyping(const Rect& field);
  static void StopTyping();
  static std::string Clipboard();
  static void SetClipboard(const std::string& text);

  static bool SavePicture(const std::string& file);  // saves the current picture as PNG
  // For tests: draws a frame now.
  static void Paint();
  // For tests: a pixel of the last frame, counted from the upper left corner.
  static Color PixelAt(int x, int y);
  static int FramesDrawn();
  static int Batches();           // of the last drawn frame
  static double PictureMemory();  // megabytes of pictures from files on the renderer

 private:
  static const std::vector<uint8_t>& Screenshot();
};

}  // namespace engine
