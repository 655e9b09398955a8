#include "ui/animated_button.h"

#include "engine/ui/tween.h"

namespace ostravel {

FIELDS(AnimatedButton, Root)

void AnimatedButton::Wake() { originScale = node()->scale(); }

void AnimatedButton::Start() {
  if (auto button = node()->Get<Button>()) {
    button->OnPress.Add(Handler(this, &AnimatedButton::OnPointerDown));
    button->OnRelease.Add(Handler(this, &AnimatedButton::OnPointerUp));
  }
}

void AnimatedButton::Disabled() {
  if (grown || moved) SetScale(1, 1, false);
  grown = false;
}

void AnimatedButton::OnPointerDown() {
  // Another component may have changed the button's size since. An animation that is still running,
  // such as the one of a new window, is finished at once.
  if (!grown) {
    tween::Kill(node(), true);
    originScale = node()->scale();
  }
  grown = true;
  SetScale(1.1f, 1.1f, true);
}
void AnimatedButton::OnPointerUp() {
  grown = false;
  SetScale(1, 1, true);
}

void AnimatedButton::SetScale(float sx, float sy, bool animate) {
  if (!moved) {
    pivot = node()->placement().pivot;
    node()->SetPivot({0.5f, 0.5f});
    moved = true;
  }
  tween::Kill(node());
  Vec2 target{originScale.x * sx, originScale.y * sy};
  if (animate) {
    tween::Scale(node(), target, 0.1f)
        .Ease(Easing::kOutQuad)
        .Then(Handler(this, &AnimatedButton::RestorePivot));
    return;
  }
  node()->SetScale({target.x, target.y, 1});
  RestorePivot();
}

void AnimatedButton::RestorePivot() {
  if (moved) node()->SetPivot(pivot);
  moved = false;
}

}  // namespace ostravel
