// The window, or the picture in memory that stands for it: its size, and what it shows.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/core/callback.h"
#include "engine/core/geometry.h"

namespace engine {

struct Sprite;

// What the window reports. Positions in pixels from the lower left corner.
struct InputEvent {
  enum class Kind : uint8_t {
    kDown,
    kMove,
    kUp,
    kCancel,   // the system took the touches away
    kWheel,    // `steps` up
    kText,     // typed text
    kCompose,  // text that an input method still works on; "" ends it
    kKey,      // only the keys that Key names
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
    // Of 0: the window comes back as the player left it, at first with all the room of the display.
    int width = 1920, height = 1080;
    bool headless = false;
  };
  static bool Open(const Options& options);
  static void Close();
  static bool IsOpen();
  static void SetIcon(const Sprite& picture);  // by which the desktop shows the window in its lists
  // Nothing is drawn while nobody sees the window; everything else goes on.
  static void SetUnseen(bool unseen);
  // Frames until the application quits, sleeping while nothing moves.
  static void Run();

  static Vec2 Size();  // pixels
  static void Resize(int width, int height);

  // The screen's place in units of the game: origin in the middle, y up, 1920 by 1080 units always
  // fit; a wider screen shows more width, a narrower one more height.
  static Vec2 Units();
  static Vec2 ToUnits(Vec2 pixel);  // pixels count from the lower left corner
  static Vec2 ToPixels(Vec2 unit);

  // Takes touches and typing; the interface sets it once.
  static void SetInput(std::function<void(const InputEvent&)> input);
  // A key was let go, wherever the typing goes.
  static Event<InputEvent::Key> OnKeyUp;
  // The system's keyboard and input method; `field` (pixels) stays clear of its suggestions.
  static void StartTyping(const Rect& field);
  static void StopTyping();
  static std::string Clipboard();
  static void SetClipboard(const std::string& text);

  static bool SavePicture(const std::string& file);  // what is on the screen now, as PNG
  // For tests: draws what is there now, while nothing else happens.
  static void Paint();
  // For tests: a pixel of the last drawn frame, counted from the upper left corner.
  static Color PixelAt(int x, int y);
  static int FramesDrawn();
  static int Batches();           // of the last drawn frame
  static double PictureMemory();  // megabytes that pictures from files take on the renderer

 private:
  static const std::vector<uint8_t>& Shot();
};

}  // namespace engine
