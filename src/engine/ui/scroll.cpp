#include "engine/core/loop.h"
#include "engine/ui/widgets.h"

namespace engine {

FIELDS(Scroll, Touchable, OnScroll, content, bar, horizontal, vertical, inertia, locked)

namespace {

constexpr float kFling = 2;   // friction: the speed falls by a factor e in half a second
constexpr float kWheel = 12;  // higher friction after a turn of the wheel
constexpr float kWheelStep = 120;
constexpr float kSpring = 12;      // stiffness at the ends
constexpr float kGive = 0.55f;     // beyond an end, the content follows the finger by half
constexpr float kStandstill = 20;  // speed that isn't visible any more, in units a second

// Distance of the content from its limits.
float OutsideBy(float low, float high) { return low > 0 ? low : high < 0 ? high : 0; }

// Converts the finger's distance beyond an end to that of the content, and back.
float WithResistance(float way, float window) {
  return window > 0 ? way * window * kGive / (window + kGive * std::abs(way)) : 0;
}
float WithoutResistance(float shown, float window) {
  float rest = std::max(window - std::abs(shown), window / 100);
  return window > 0 ? shown * window / (kGive * rest) : 0;
}

}  // namespace

Node* Scroll::Content() const {
  if (content) return content.get();
  for (Node* child : node()->children())
    if (!bar || !bar->IsSameOrBelow(child)) return child;
  return nullptr;
}

Scroll::Span Scroll::RoomToScroll(bool y) const {
  const Node* inner = Content();
  if (!inner) return {0, 0, 0};
  const Matrix to = node()->FromWorld() * inner->ToWorld();
  const Rect r = inner->rect(), window = node()->rect();
  const Vec2 a = to * r.min(), b = to * Vec2{r.right(), r.top()};
  float Vec2::*along = y ? &Vec2::y : &Vec2::x;
  const float size = window.size().*along;
  float low = std::min(a.*along, b.*along) - window.min().*along;
  float high = std::max(a.*along, b.*along) - window.min().*along - size;
  if (float spare = low - high; spare > 0) {  // small content is aligned by its pivot
    low -= spare * (inner->placement().pivot.*along);
    high = low;
  }
  return {low, high, size};
}

void Scroll::Start() {
  if (!node()->Get<Graphic>()) node()->Add<TouchArea>();
  if (!node()->Get<Mask>()) node()->Add<Mask>();
}

// If everything fits, the end counts as visible, and stays so when a line is added: 0.
Vec2 Scroll::Position() const {
  auto share = [](Span s) {
    float room = s.high - s.low;
    return room > 0.5f ? -s.low / room : 0;
  };
  return {share(RoomToScroll(false)), share(RoomToScroll(true))};
}

void Scroll::SetPosition(Vec2 position) {
  auto way = [](Span s, float share) {
    return std::isfinite(share) ? std::clamp(share, 0.f, 1.f) * (s.low - s.high) - s.low : 0;
  };
  Stop();
  MoveUnclamped({horizontal ? way(RoomToScroll(false), position.x) : 0,
                 vertical ? way(RoomToScroll(true), position.y) : 0});
}

void Scroll::MoveUnclamped(Vec2 way) {
  Node* inner = Content();
  if (!inner || way == Vec2{}) return;
  inner->SetPosition(inner->position() + Vec3(way));
  OnScroll(Position());
}

int Scroll::TouchPriority(Vec2 moved) const {
  if (locked) return 0;
  // a touch stops the movement
  if (moved == Vec2{}) return velocity_.Length() > kStandstill ? 2 : 0;
  int priority = 0;
  for (bool y : {false, true}) {
    if (!(y ? vertical : horizontal) || !pointer::IsDrag(moved, y)) continue;
    Span s = RoomToScroll(y);
    bool room = (y ? moved.y : moved.x) > 0 ? s.low < -1 : s.high > 1;
    if (room || movement == Movement::kUnrestricted) return 2;
    if (movement == Movement::kElastic) priority = 1;
  }
  return priority;
}

void Scroll::OnDown(const Touch&) {
  Stop();
  held_ = true;
  dragging_ = false;
}

void Scroll::OnMove(const Touch& touch) {
  if (locked) return;
  const Vec2 at = pointer::ToLocal(node(), touch.at);
  if (!dragging_) {
    dragging_ = TouchPriority(pointer::MovedSinceStart(touch)) > 0;
    finger_ = at;
    return;
  }
  auto pull = [&](Span s, float way) {
    if (movement == Movement::kUnrestricted) return way;
    float shown = OutsideBy(s.low, s.high);
    float free = WithoutResistance(shown, s.window) - shown + way;
    float over = OutsideBy(s.low + free, s.high + free);
    return free - over + (movement == Movement::kElastic ? WithResistance(over, s.window) : 0);
  };
  const Vec2 moved = at - finger_;
  finger_ = at;
  const Vec2 way{horizontal ? pull(RoomToScroll(false), moved.x) : 0,
                 vertical ? pull(RoomToScroll(true), moved.y) : 0};
  MoveUnclamped(way);
  const float time = float(clock::RealDelta());
  if (time <= 0 || (touch.phase == Touch::Phase::kEnded && moved == Vec2{})) return;
  velocity_ += (way / time - velocity_) * (1 - std::exp(-25 * time));
}

void Scroll::OnUp(const Touch&, bool) {
  held_ = dragging_ = false;
  by_wheel_ = false;
  if (!inertia || velocity_.Length() < 3 * kStandstill) Stop();
}

void Scroll::OnLost() {
  held_ = dragging_ = false;
  Stop();
}

void Scroll::Disabled() { OnLost(); }

bool Scroll::OnWheel(float steps) {
  if (locked) return false;
  Span s = RoomToScroll(vertical);
  float& speed = vertical ? velocity_.y : velocity_.x;
  float way = (vertical ? -steps : steps) * kWheelStep;
  if (way > 0 ? s.low > -1 : s.high < 1)  // at its end, the surrounding list continues
    return !node()->parent() || !node()->parent()->HereOrAbove<Scroll>();
  if (by_wheel_) way += speed / kWheel;
  by_wheel_ = true;
  speed = std::clamp(way, -std::max(s.high, 0.f), -std::min(s.low, 0.f)) * kWheel;
  loop::KeepAwake(0.1);
  return true;
}

// The formulas are exact for any frame length. A frame after a long sleep counts as a short one.
void Scroll::Frame() {
  if (held_ || locked || !Content()) return;
  const float time = float(std::min(clock::RealDelta(), 0.05));
  auto glide = [&](Span s, float& speed) {
    float over = movement == Movement::kUnrestricted ? 0 : OutsideBy(s.low, s.high);
    if (over != 0 && movement == Movement::kClamped) {
      speed = 0;
      return -over;
    }
    if (over != 0) {  // a damped spring
      float push = speed + kSpring * over, fade = std::exp(-kSpring * time);
      float next = (over + push * time) * fade;
      speed = (speed - kSpring * push * time) * fade;
      if (std::abs(next) > 0.5f || std::abs(speed) > kStandstill) return next - over;
      speed = 0;
      return -over;
    }
    if (speed == 0) return 0.f;
    const float before = speed, slowing = by_wheel_ ? kWheel : kFling;
    speed *= std::exp(-slowing * time);
    float way = (before - speed) / slowing;
    if (std::abs(speed) < kStandstill) speed = 0;
    return way;
  };
  MoveUnclamped({horizontal ? glide(RoomToScroll(false), velocity_.x) : 0,
                 vertical ? glide(RoomToScroll(true), velocity_.y) : 0});
}

void Scroll::UpdateBar() {
  if (!Content()) return;
  Span s = RoomToScroll(vertical);
  if (!held_ && !locked && movement != Movement::kUnrestricted && OutsideBy(s.low, s.high) != 0)
    loop::KeepAwake(0.1);  // the content has become smaller and moves back
  if (!bar) return;
  Node* track = bar->parent();
  const float room = s.high - s.low;
  if (track != node()) track->SetActive(room > 0.5f);
  if (room <= 0.5f) return;
  const float length = std::max(s.window / (s.window + room), 0.1f);
  const float from = std::clamp(-s.low / room, 0.f, 1.f) * (1 - length);
  Placement place = bar->placement();
  float Vec2::*along = vertical ? &Vec2::y : &Vec2::x;
  place.anchor_min.*along = from;
  place.anchor_max.*along = from + length;
  place.place.*along = place.size.*along = 0;
  if (place != bar->placement()) bar->SetPlacement(place);
}

namespace {

void UpdateBars() {
  const auto& all = InstancesOf(ClassOf<Scroll>());
  for (size_t i = 0; i < all.size(); i++)
    if (all[i]->ActiveAndEnabled()) static_cast<Scroll*>(all[i])->UpdateBar();
}

const bool hooked = (loop::On(Phase::kLayout, "scroll areas", UpdateBars, 100), true);

}  // namespace
}  // namespace engine
