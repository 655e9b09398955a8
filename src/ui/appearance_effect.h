// Lets an object slide, grow or fade in when it appears. With `delayTime`, several objects appear
// one after the other.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class AppearanceEffect : public Component, public Appearing {
 public:
  // slide_up, slide_down, slide_left, slide_right: comes from `value` units away, in that direction
  // scale: grows from `value` times its size
  // bounce: is in view already, and its size swings by the share `value`
  // fadeout: fades away, and is `value` times as large at the end
  // Any other word: only fades in.
  std::string kind;
  Ptr<Node> pivot;  // the object that moves; where none is named, this component's own
  float value = 0;
  float effectTime = 0.2f, delayTime = 0;  // seconds, also while the game's time stands still
  bool onEnablePlay = true;                // plays whenever the object appears

  void Play() { Play(delayTime); }
  void Play(float delay) override;
  void InitPlay();  // stops the effect: the object stands at rest at once
  void Hide() { group()->SetAlpha(0); }
  void Show() { group()->SetAlpha(1); }

  void Wake() override;
  void Enabled() override;
  void Disabled() override;

 private:
  Group* group() { return node()->GetOrAdd<Group>(); }
  void StopTweens();
  void Rest();
  void Move();
  Sequence Appear(float delay);
  bool playing = false;
  Vec3 originalPos, originalScale{1, 1, 1};
};

}  // namespace ostravel
