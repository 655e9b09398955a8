// The first picture, while the game wakes up behind it.
#pragma once

#include "engine/core/scenes.h"
#include "ui/ui.h"

namespace ostravel {

class UISplash : public UI {
 public:
  Ptr<Node> imgBack, imgSplash;
  void Start() override;

 private:
  Sequence Splash_Process();
  void Fade(float to, float seconds);
  Ref<SceneLoad> load;
};

}  // namespace ostravel
