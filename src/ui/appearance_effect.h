// Lets something slide, grow or fade in when it appears. Others can wait for their turn.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class AppearanceEffect : public Component, public Appearing {
 public:
  // slide_up, slide_down, slide_left, slide_right: from `value` units away, in that direction
  // scale: from this share of its size
  // bounce: it is there already, and swings by this share
  // fadeout: it goes, and is `value` times as large at the end
  // Anything else only fades in.
  std::string kind;
  Ptr<Node> pivot;  // what moves: its own object, where none is named
  float value = 0;
  float effectTime = 0.2f, delayTime = 0;  // seconds, also while the game's time stands still
  bool onEnablePlay = true;                // whenever its object comes up

  void Play() { Play(delayTime); }
  void Play(float delay) override;
  void InitPlay();  // as it is at rest, at once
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
