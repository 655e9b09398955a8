// Animates an object when it appears: it slides, grows or fades in. With `delayTime`, several
// objects appear one after another.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class AppearanceEffect : public Component, public Appearing {
 public:
  // slide_up, slide_down, slide_left, slide_right: moves in that direction, from `value` units away
  // scale: grows from `value` times its size
  // bounce: is visible at once, and its size swings by the share `value`
  // fadeout: fades away, and is `value` times as large at the end
  // Any other word: only fades in.
  std::string kind;
  Ptr<Node> pivot;  // the object that moves; by default, the component's own
  float value = 0;
  float effectTime = 0.2f, delayTime = 0;  // in seconds of real time
  bool onEnablePlay = true;                // plays whenever the object appears

  void Play() { Play(delayTime); }
  void Play(float delay) override;
  void InitPlay();  // ends the animation at once
  void Hide() { group()->SetAlpha(0); }
  void Show() { group()->SetAlpha(1); }

  void Wake() override;
  void Enabled() override;
  void Disabled() override;

 private:
  Group* group() { return node()->GetOrAdd<Group>(); }
  void StopTweens();
  void EndAnimation();
  void Move();
  Sequence PlayEffect(float delay);
  bool playing = false;
  Vec3 originalPos, originalScale{1, 1, 1};
};

}  // namespace ostravel
