#include "app/ui_splash.h"

#include "engine/core/redraw_later.h"
#include "engine/draw/canvas.h"
#include "engine/ui/tween.h"

namespace ostravel {

FIELDS(UISplash, UI, imgBack, imgSplash)

void UISplash::Start() {
  node()->KeepRootAcrossScenes();
  Run(Splash_Process());
}

void UISplash::Fade(float zeroOrOne, float seconds) {
  const std::function<void(float)> show = [group = Ptr(imgSplash->GetOrAdd<Group>())](float alpha) {
    // The picture fills the screen and fades slowly, so few frames are enough.
    const RedrawLater pace;
    group->SetAlpha(alpha);
  };
  show(1 - zeroOrOne);
  tween::Number(imgSplash.get(), 1 - zeroOrOne, zeroOrOne, seconds, show).Ease(Easing::kLinear);
}

Sequence UISplash::Splash_Process() {
  load = Scenes::SwitchWhenAllowed("App");
  load->allow_activation = false;
  Fade(1, 1.2f);
  co_await Seconds(1.2f);
  SetVisible(imgBack, false);
  load->allow_activation = true;
  std::function<bool()> ready = [this] { return load->progress >= 0.9f; };
  co_await Until(ready);
  co_await Seconds(0.8f);
  Fade(0, 1);
  co_await Seconds(1);
  std::function<bool()> done = [this] { return load->done; };
  co_await Until(done);
  node()->Destroy();
}

}  // namespace ostravel
