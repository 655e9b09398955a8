#include "services/input_manager.h"

#include <algorithm>
#include <cmath>

#include "engine/core/loop.h"
#include "engine/draw/pace.h"
#include "engine/draw/screen.h"
#include "engine/ui/widgets.h"
#include "services/core.h"

namespace ostravel {
namespace {

// Whether the first finger scrolls a list above the map, such as that of the marches.
bool IsScrolling() {
  const Touch& touch = pointer::Touches()[0];
  const auto under = pointer::Under(touch.begun);
  auto* list = under.empty() ? nullptr : under[0]->HereOrAbove<Scroll>();
  return list && list->TouchPriority(pointer::MovedSinceStart(touch)) > 0;
}

}  // namespace

FIELDS(InputManager, Root)

Ptr<InputManager> Core::input() { return FindService<InputManager>(); }

void InputManager::Start() { EveryFrame(Handler(this, &InputManager::Process)); }

Vec2 InputManager::GetWorldPosition(Vec2 screen) { return Screen::ToUnits(screen); }

Vec2 InputManager::GetTouchPosition() const {
  const auto& touches = pointer::Touches();
  return IsZooming() || touches.empty() ? Vec2{} : GetWorldPosition(touches[0].at);
}

Vec2 InputManager::TouchPosition(Touch::Phase phase) const {
  if (IsZooming()) return {};
  for (const Touch& touch : pointer::Touches())
    if (touch.phase == phase) return GetWorldPosition(touch.at);
  return {};
}

bool InputManager::HasTouch(Touch::Phase phase) const {
  for (const Touch& touch : pointer::Touches())
    if (touch.phase == phase) return true;
  return false;
}

bool InputManager::IsZooming() const {
  const auto& touches = pointer::Touches();
  return zooming && std::any_of(touches.begin(), touches.end(), [this](const Touch& touch) {
           return touch.phase != Touch::Phase::kBegan && pinching.Contains(touch.id);
         });
}
bool InputManager::IsTouch() const { return !IsZooming() && !pointer::Touches().empty(); }
bool InputManager::IsTouchNonblockStart() const {
  return !IsZooming() && HasTouch(Touch::Phase::kBegan);
}
bool InputManager::IsTouchStart() const {
  return IsTouchNonblockStart() && !HasRaycastTag(BlockInputManager);
}
bool InputManager::IsTouchEnd() const { return !IsZooming() && HasTouch(Touch::Phase::kEnded); }

void InputManager::Process() {
  ProcessMove();
  ProcessZoom();
}

void InputManager::UpdateFrameRate(bool moves) {
  constexpr double kMoment = 0.5;
  if (moves || easing || !pointer::Touches().empty()) smooth_until = clock::RealNow() + kMoment;
  pace::Set(clock::RealNow() < smooth_until ? pace::kSmooth : pace::kCalm);
}

void InputManager::ProcessMove() {
  // Resets the state when no finger is left, also after the system cancelled a touch.
  if (pointer::Touches().empty()) moving = zooming = false;
  // another finger came down meanwhile: its drag begins now
  const bool late = zooming && !IsZooming();
  if (late) zooming = false;
  if (blocked || (busy && busy())) {
    started = moving = false;
    return;
  }
  Vec3 position = GetTouchPosition();
  if (zooming) {
    moving = easing = started = false;
    last = position;
    return;
  }
  if (IsTouchStart() || (late && !HasRaycastTag(BlockInputManager))) {
    easing = moving = false;  // also after a drag that ended somewhere else
    started = true;
    last = position;
    return;
  }
  if (started && !moving && IsTouch() && IsScrolling()) started = false;
  if (IsTouchEnd() && started) {
    direct = position - last;
    easing = direct.Length() > (moving ? 0.1f : 10);  // a trembling finger moves nothing
    started = moving = false;
    if (easing) loop::KeepAwake(0);
    return;
  }
  if (!IsTouch()) {
    if (!easing) return;
    direct = direct * 0.84f;
    if (direct.Length() < 0.1f) {
      easing = false;
      direct = {};
      return;
    }
    loop::KeepAwake(0);
    return OnDrag();
  }
  if (!started) return;
  // Small movements add up until they count as a drag; from then on every step counts.
  direct = position - last;
  if (!moving && direct.Length() <= 10) return;
  moving = true;
  last = position;
  if (direct.Length() > 0) OnDrag();
}

void InputManager::ProcessZoom() {
  zoom = 1;
  if (blocked || !IsZoom()) return;
  UpdateZoomFactorFromPinch();
  OnZoom();
}

bool InputManager::IsZoom() {
  int count = pointer::Touches().Count();
  if (count == 0) zooming = false;
  if (count < 2) zoomCenter = OUTTED;
  if (count < 2) return false;
  zooming = true;
  pinching = {pointer::Touches()[0].id, pointer::Touches()[1].id};
  return true;
}

void InputManager::UpdateZoomFactorFromPinch() {
  const auto& touches = pointer::Touches();
  Vec2 p1 = GetWorldPosition(touches[0].at), p2 = GetWorldPosition(touches[1].at);
  Vec2 q1 = GetWorldPosition(touches[0].at - touches[0].delta);
  Vec2 q2 = GetWorldPosition(touches[1].at - touches[1].delta);
  if (zoomCenter == OUTTED) {
    zoomCenter = (p1 + p2) / 2;
    spread = 0;
  }
  // Small movements of slow fingers add up.
  spread += (p1 - p2).Length() - (q1 - q2).Length();
  if (std::fabs(spread) < ZOOM_MIN) return;
  zoom = std::pow(ZOOM_LEVEL, spread / ZOOM_UNIT);
  spread = 0;
}

}  // namespace ostravel
