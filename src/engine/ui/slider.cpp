#include "engine/draw/font.h"
#include "engine/ui/widgets.h"

namespace engine {

FIELDS(Slider, Touchable, OnChange, whole, vertical, interactable, fill, handle)

namespace {
bool FromRight(const Slider& slider) { return !slider.vertical && fonts::IsRightToLeft(); }
}  // namespace

void Slider::SetRange(float min, float max) {
  min_ = min;
  max_ = std::max(min, max);
  value_ = std::clamp(value_, min_, max_);
  Show();
}

void Slider::SetValue(float value) {
  if (whole) value = std::round(value);
  value = std::max(min_, std::min(value, max_));  // NaN becomes the minimum
  if (value == value_) return;
  value_ = value;
  Show();
  OnChange(value);
}

int Slider::TouchPriority(Vec2 moved) const { return pointer::IsDrag(moved, vertical) ? 3 : 0; }

void Slider::OnDown(const Touch& touch) {
  dragging_ = false;
  track_ = handle->parent()->WorldRect().min();
  bool on_handle = handle->rect().Contains(pointer::ToLocal(handle.get(), touch.at));
  grip_ = on_handle ? Share() - UnclampedShareAt(touch.at) : 0;
}

void Slider::OnMove(const Touch& touch) {
  // A push may move the row during a drag: continues relative to the new position.
  if (const Vec2 now = handle->parent()->WorldRect().min(); now != std::exchange(track_, now))
    grip_ = Share() - UnclampedShareAt(touch.at - touch.delta);
  dragging_ = dragging_ || TouchPriority(pointer::MovedSinceStart(touch)) > 0;
  if (dragging_ && touch.phase != Touch::Phase::kStill)
    SetShare(UnclampedShareAt(touch.at) + grip_);
}

void Slider::OnUp(const Touch& touch, bool inside) {
  if (inside && !dragging_ && grip_ == 0) SetShare(UnclampedShareAt(touch.at));
}

float Slider::UnclampedShareAt(Vec2 pixel) const {
  const Node* track = handle->parent();
  Vec2 at = pointer::ToLocal(track, pixel) - track->rect().min();
  Vec2 size = track->size();
  float length = vertical ? size.y : size.x;
  if (length <= 0) return 0;
  const float share = (vertical ? at.y : at.x) / length;
  return FromRight(*this) ? 1 - share : share;
}

void Slider::Show() {
  const float start = FromRight(*this) ? 1 : 0, end = std::abs(start - Share());
  auto place = [&](Node* node, bool from_start) {
    if (!node) return;
    Vec2 low = node->placement().anchor_min, high = node->placement().anchor_max;
    float Vec2::*along = vertical ? &Vec2::y : &Vec2::x;
    low.*along = from_start ? std::min(start, end) : end;
    high.*along = from_start ? std::max(start, end) : end;
    node->SetAnchors(low, high);
  };
  place(fill.get(), true);
  if (fill) fill->SetActive(Share() > 0);  // the round ends would be visible at 0
  place(handle.get(), false);
}

}  // namespace engine
