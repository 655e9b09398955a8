#include "ui/appearance_effect.h"

#include "engine/ui/template.h"
#include "engine/ui/tween.h"

namespace ostravel {

FIELDS(AppearanceEffect, Root, kind, pivot, value, effectTime, delayTime, onEnablePlay)
OPTIONAL(AppearanceEffect, pivot)

void AppearanceEffect::Wake() {
  if (!pivot) pivot = node();
}

void AppearanceEffect::Enabled() {
  if (onEnablePlay) return Play();
  if (playing) InitPlay();
}

void AppearanceEffect::Disabled() { StopTweens(); }

void AppearanceEffect::StopTweens() {
  tween::Kill(node());
  if (pivot) tween::Kill(pivot.get());
}

void AppearanceEffect::EndAnimation() {
  if (!playing || !pivot) return;
  pivot->SetPosition(originalPos);
  pivot->SetScale(originalScale);
  playing = false;
}

void AppearanceEffect::InitPlay() {
  StopSequences();
  StopTweens();
  EndAnimation();
  group()->SetAlpha(1);
  group()->SetTouchable(true);
}

void AppearanceEffect::Play(float delay) {
  if (!pivot || !ActiveAndEnabled()) return;
  InitPlay();
  originalPos = pivot->position();
  originalScale = pivot->scale();
  playing = true;
  Run(PlayEffect(delay));
}

Sequence AppearanceEffect::PlayEffect(float delay) {
  const bool seen = kind == "bounce" || kind == "fadeout";
  group()->SetAlpha(seen ? 1 : 0);
  group()->SetTouchable(false);
  co_await RealSeconds(delay);
  originalPos = pivot->position();  // rows and columns have placed it by now
  group()->SetTouchable(true);
  Move();
  co_await RealSeconds(effectTime);
  playing = kind == "fadeout";  // after a fadeout, the object must still be reset
}

void AppearanceEffect::Move() {
  const bool leaves = kind == "fadeout";
  tween::Fade(node(), leaves ? 0 : 1, effectTime)
      .Ease(leaves ? Easing::kInCubic : Easing::kOutQuad)
      .RealTime();
  if (leaves) {
    tween::Scale(pivot.get(), value, effectTime).Ease(Easing::kInSine).RealTime();
  } else if (kind == "bounce") {
    tween::PunchScale(pivot.get(), value, effectTime);
  } else if (kind == "scale") {
    pivot->SetScale({value, value, 1});
    tween::Scale(pivot.get(), Vec2{originalScale.x, originalScale.y}, effectTime)
        .Ease(Easing::kOutBack)
        .RealTime();
  } else {
    const Vec2 away = kind == "slide_up"      ? Vec2{0, -value}
                      : kind == "slide_down"  ? Vec2{0, value}
                      : kind == "slide_left"  ? Vec2{value, 0}
                      : kind == "slide_right" ? Vec2{-value, 0}
                                              : Vec2{};
    if (away == Vec2{}) return;
    pivot->SetPosition(originalPos + Vec3{away});
    tween::Move(pivot.get(), originalPos.xy(), effectTime).Ease(Easing::kOutBack).RealTime();
  }
}

}  // namespace ostravel
