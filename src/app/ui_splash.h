// The first picture, shown while the game is loading.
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
  void Fade(float zeroOrOne, float seconds);
  Ref<SceneLoad> load;
};

}  // namespace ostravel
