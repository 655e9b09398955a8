// The root object at start-up: timing, canvases, and the host's messages.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class App : public UI {
 public:
  static Ptr<App> instance;
  static constexpr Vec2 BASE_SIZE{1920, 1080};
  static Vec2 SIZE;  // current size of the canvases

  static void InitCanvas();
  static void ShowTitle(bool flag);  // the title's picture, behind its buttons
  static void Init();                // tells the host that the game has started

  void Wake() override;
  void Start() override;
};

}  // namespace ostravel
