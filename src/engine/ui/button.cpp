#include "engine/core/loop.h"
#include "engine/ui/widgets.h"

namespace engine {

FIELDS(Button, Touchable, OnClick, interactable, normal, pressed, disabled, face, hold)

namespace {
constexpr double kRepeat = 0.1;  // seconds between two steps of a held button
constexpr float kDepth = 5;
}  // namespace

void Button::Start() { Show(); }

void Button::Click() {
  if (interactable) OnClick();
}

void Button::SetInteractable(bool on) {
  interactable = on;
  if (!on) SetPressedAndNotify(false);
  Show();
}

void Button::OnDown(const Touch&) {
  if (!interactable) return;
  held_ = false;
  next_hold_ = clock::RealNow() + hold;
  SetPressedAndNotify(true);
}

void Button::OnMove(const Touch&) {
  if (!pressed_ || hold <= 0 || clock::RealNow() < next_hold_) return;
  held_ = true;
  next_hold_ = clock::RealNow() + kRepeat;
  OnHold();
}

void Button::OnUp(const Touch&, bool inside) {
  if (!pressed_) return;
  SetPressedAndNotify(false);
  if (inside && !held_) Click();
}

void Button::OnLost() { SetPressedAndNotify(false); }
void Button::Disabled() { SetPressedAndNotify(false); }

void Button::SetPressedAndNotify(bool on) {
  if (pressed_ == on) return;
  pressed_ = on;
  Show();
  on ? OnPress() : OnRelease();
}

void Button::Show() {
  if (face) {
    if (sunk_ != pressed_)
      face->SetPosition(face->position() + Vec3(0, pressed_ ? -kDepth : kDepth));
    sunk_ = pressed_;
    if (!interactable || face->Get<Group>()) {
      face->GetOrAdd<Group>()->SetAlpha(interactable ? 1 : 0.7f);
      // The letters' outline has the colour of the background, and disappears with it.
      for (auto& text : face->AllHereOrBelow<Text>())
        text->SetColorEffect(interactable ? ColorEffect::kNormal : ColorEffect::kGrey);
    }
  }
  Image* image = node()->Get<Image>();
  if (!image) return;
  const Ref<Sprite> now = image->sprite();
  // other code has set a new picture: it becomes the normal one
  if (now && now != pressed && now != disabled) normal = now;
  const Ref<Sprite>& next = !interactable ? disabled : pressed_ ? pressed : normal;
  image->SetSprite(next ? next : normal);
}

}  // namespace engine
