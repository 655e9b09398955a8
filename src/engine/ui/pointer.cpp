#include "engine/ui/pointer.h"

#include "engine/core/behind.h"
#include "engine/core/loop.h"
#include "engine/draw/scene.h"
#include "engine/ui/double_tap.h"

namespace engine {

FIELDS(Touchable, Root)

namespace {

using Is = Touch::Phase;

constexpr float kSlack = 10;  // distance in units up to which a touch is a tap
// Ids of the simulated second finger for pinching with the mouse. It presses nothing.
constexpr int kOpposite = -1, kWheelLeft = -2, kWheelRight = -3;

struct Finger {
  Touch touch;
  Ptr<Touchable> taker;
  bool settled = false;  // no other object can take it over
  double began = 0;
  int frame = 0;  // first frame after it began
  bool HasEnded() const { return touch.phase == Is::kEnded || touch.phase == Is::kCancelled; }
};

struct Report {
  Is phase;
  int id;
  Vec2 at;
  int frame = 0;  // first frame after it; 0 until then
};

std::vector<Finger> fingers;
std::vector<Report> reports;
List<Touch> touches;
Vec2 position;
std::function<void(const InputEvent&)> typing;

// A pinch that simulates a turn of the wheel.
struct Zoom {
  Vec2 at;
  float left = 0;   // remaining distance
  float apart = 0;  // current distance; 0 without a pinch
} zoom;

Finger* Find(int id) {
  for (Finger& f : fingers)
    if (f.touch.id == id) return &f;
  return nullptr;
}

void QueueReport(Is phase, int id, Vec2 at) {
  behind::RecordInputTime();
  reports.push_back({phase, id, at});
  loop::KeepAwake(0.1);
}

Vec2 Opposite(Vec2 at) { return Screen::Size() - at; }

// --- the touches of a frame

// Applies an event. False if it must wait for the next frame, since a touch can only change its
// phase once in each frame.
bool Apply(const Report& r) {
  Finger* f = Find(r.id);
  if (!f) {
    if (r.phase == Is::kBegan)
      fingers.push_back({{r.id, r.phase, r.at, {}, r.at}, {}, false, clock::RealNow(), r.frame});
    if (r.id >= 0) position = r.at;
    return true;
  }
  Touch& t = f->touch;
  if (t.phase == Is::kBegan || f->HasEnded()) return false;
  if (r.phase == Is::kBegan) {  // the end of the last touch was never reported
    t.phase = Is::kCancelled;
    return false;
  }
  t.phase = r.phase;
  if (r.phase == Is::kCancelled) return true;
  t.delta += r.at - t.at;
  t.at = r.at;
  return true;
}

void ApplyReportsToFingers() {
  std::erase_if(fingers, [](const Finger& f) { return f.HasEnded(); });
  for (Finger& f : fingers) {
    f.touch.phase = Is::kStill;
    f.touch.delta = {};
  }
  std::vector<Report> waiting;
  for (Report& r : reports) {
    if (r.frame == 0) r.frame = clock::FrameCount();
    if (!Apply(r)) waiting.push_back(r);
  }
  reports = std::move(waiting);
  touches.clear();
  for (const Finger& f : fingers) touches.push_back(f.touch);
  if (!touches.empty() && touches[0].id >= 0) position = touches[0].at;
}

// --- receivers

Touchable* OwnTouchable(const Node* node) {
  for (Component* c : node->components())
    if (auto* t = dynamic_cast<Touchable*>(c); t && t->ActiveAndEnabled() && t->AcceptsTouches())
      return t;
  return nullptr;
}

Touchable* TouchableOnOrAbove(const Node* node) {
  for (; node; node = node->parent())
    if (Touchable* t = OwnTouchable(node)) return t;
  return nullptr;
}

Node* TopmostAt(Vec2 pixel) {
  auto hits = pointer::Under(pixel);
  return hits.empty() ? nullptr : hits[0].get();
}

bool HasFinger(const Touchable* taker) {
  return std::any_of(fingers.begin(), fingers.end(),
                     [&](const Finger& f) { return f.taker.get() == taker; });
}

template <class F>
void Call(Finger& f, F&& call) {
  if (Touchable* taker = f.taker.get()) Guarded(taker->type().name, [&] { call(*taker); });
}

void TakeTouchAway(Finger& f) {
  Call(f, [](Touchable& t) { t.OnLost(); });
  f.taker = nullptr;
}

void OfferTouch(Finger& f, Touchable* taker) {
  f.taker = taker && !HasFinger(taker) && taker->Wants(f.touch) ? taker : nullptr;
  Call(f, [&](Touchable& t) { t.OnDown(f.touch); });
}

// The object with the highest priority for a finger that has moved so far.
Ptr<Touchable> HighestPriorityTaker(const Node* from, const Touch& touch) {
  Touchable* best = nullptr;
  int highest = 0;
  for (; from; from = from->parent()) {
    Touchable* t = OwnTouchable(from);
    int priority = t && t->Wants(touch) ? t->TouchPriority(pointer::MovedSinceStart(touch)) : 0;
    if (priority > highest) highest = priority, best = t;
  }
  return best;
}

void BeginTouch(Finger& f) {
  if (f.touch.id < 0 || pointer::IsAimedAtOldView(f.touch)) return;
  Node* top = TopmostAt(f.touch.at);
  Ptr<Touchable> eager = HighestPriorityTaker(top, f.touch);
  f.settled = bool(eager);
  OfferTouch(f, eager ? eager.get() : TouchableOnOrAbove(top));
}

Ptr<Touchable> HighestPriorityTakerFor(const Finger& f) {
  return HighestPriorityTaker(f.taker ? f.taker->node() : nullptr, f.touch);
}

void ChooseTaker(Finger& f) {
  if (f.settled || pointer::MovedSinceStart(f.touch).Length() <= kSlack) return;
  if (Ptr<Touchable> best = HighestPriorityTakerFor(f)) {
    f.settled = true;
    if (best == f.taker) return;
    TakeTouchAway(f);
    OfferTouch(f, best.get());
  } else if (fingers.size() > 1) {  // a pinch presses nothing
    for (Finger& other : fingers)
      if (!other.settled && !HighestPriorityTakerFor(other)) TakeTouchAway(other);
  }
}

void MoveTouch(Finger& f) {
  if (f.taker && !f.taker->ActiveAndEnabled()) TakeTouchAway(f);
  ChooseTaker(f);
  Call(f, [&](Touchable& t) { t.OnMove(f.touch); });
}

void EndTouch(Finger& f) {
  MoveTouch(f);
  if (f.taker && !f.settled && pointer::IsUnintendedPress(f.touch, f.began, f.taker->node()))
    TakeTouchAway(f);
  if (f.taker) {
    pointer::SetCurrentTap(f.touch, f.began, f.taker->node());
    Call(f,
         [&](Touchable& t) { t.OnUp(f.touch, TouchableOnOrAbove(TopmostAt(f.touch.at)) == &t); });
    pointer::EndCurrentTap(f.touch);
  }
  f.taker = nullptr;
}

// --- the wheel

// The map zooms by a tenth for every 80 units between the fingers, and ignores small steps.
constexpr float kTurn = 80, kStep = 20;

void SimulatePinchByWheel() {
  const bool on = std::abs(zoom.left) >= kStep;
  if (!on && zoom.apart == 0) return;
  Vec2 middle = Screen::ToUnits(zoom.at);
  auto tell = [&](Is phase) {
    Vec2 half{zoom.apart / 2, 0};
    QueueReport(phase, kWheelLeft, Screen::ToPixels(middle - half));
    QueueReport(phase, kWheelRight, Screen::ToPixels(middle + half));
  };
  if (zoom.apart == 0) {
    zoom.apart = zoom.left > 0 ? 200 : 2000;
    return tell(Is::kBegan);
  }
  float step = kStep * std::ceil(std::abs(zoom.left) / kTurn);
  step = std::copysign(step, zoom.left);
  if (!on || zoom.apart + step < kStep) {
    tell(Is::kEnded);
    zoom.apart = 0;
    return;
  }
  zoom.left -= step;
  zoom.apart += step;
  tell(Is::kMoved);
}

void DispatchTouches() {
  SimulatePinchByWheel();
  ApplyReportsToFingers();
  for (size_t i = 0; i < fingers.size(); i++) {
    Finger& f = fingers[i];
    switch (f.touch.phase) {
      case Is::kBegan:
        BeginTouch(f);
        break;
      case Is::kMoved:
      case Is::kStill:
        MoveTouch(f);
        break;
      case Is::kEnded:
        EndTouch(f);
        break;
      case Is::kCancelled:
        TakeTouchAway(f);
        break;
    }
  }
  if (!fingers.empty() || !reports.empty()) loop::KeepAwake(0.1);
}

void OnInput(const InputEvent& e) {
  switch (e.kind) {
    case InputEvent::Kind::kDown:
      return pointer::QueuePress(e.id, e.at, e.ctrl);
    case InputEvent::Kind::kMove:
      return pointer::QueueMove(e.id, e.at);
    case InputEvent::Kind::kUp:
      return pointer::QueueRelease(e.id, e.at);
    case InputEvent::Kind::kCancel:
      return pointer::QueueCancel();
    case InputEvent::Kind::kWheel:
      return pointer::ScrollOrZoom(e.at, e.steps);
    default:
      if (auto take = typing) return take(e);  // the handler may be replaced during the call
      if (e.key == InputEvent::Key::kReturn) application::OnReturn();
  }
}

const bool hooked =
    (loop::On(Phase::kInput, "touches", DispatchTouches, 10), Screen::SetInput(OnInput), true);

}  // namespace

namespace pointer {

List<Ptr<Node>> Under(Vec2 pixel) { return scene::TouchableNodesUnder(pixel); }

Vec2 ToLocal(const Node* node, Vec2 pixel) {
  const Canvas* canvas = nullptr;  // the outermost one determines the positions
  for (const Node* n = node; n; n = n->parent())
    if (auto* c = n->Get<Canvas>()) canvas = c;
  const Camera* camera = canvas ? canvas->camera.get() : Camera::Main();
  return node->FromWorld() * (camera ? camera->ScreenToWorld(pixel) : Screen::ToUnits(pixel));
}

Vec2 MovedSinceStart(const Touch& t) { return Screen::ToUnits(t.at) - Screen::ToUnits(t.begun); }

bool IsDrag(Vec2 moved, bool vertical) {
  float x = std::abs(moved.x), y = std::abs(moved.y);
  return moved.Length() > kSlack && (vertical ? y >= x : x >= y);
}

int FirstFrameAfterStart(const Touch& touch) {
  const Finger* f = Find(touch.id);
  return f ? f->frame : clock::FrameCount();
}

const List<Touch>& Touches() { return touches; }
Vec2 Position() { return position; }

bool Over(Node* node) { return node && Under(position).Contains(node); }

bool IsOverTag(std::string_view tag) {
  auto hits = Under(position);
  return std::any_of(hits.begin(), hits.end(), [&](const auto& hit) { return hit->tag == tag; });
}

void QueuePress(int id, Vec2 at, bool with_opposite_finger) {
  zoom.left = 0;  // a real finger ends the simulated pinch
  QueueReport(Is::kBegan, id, at);
  if (with_opposite_finger) QueueReport(Is::kBegan, kOpposite, Opposite(at));
}

void QueueMove(int id, Vec2 at) {
  QueueReport(Is::kMoved, id, at);
  QueueReport(Is::kMoved, kOpposite, Opposite(at));
}

void QueueRelease(int id, Vec2 at) {
  QueueReport(Is::kEnded, id, at);
  QueueReport(Is::kEnded, kOpposite, Opposite(at));
}

void QueueCancel() {
  reports.clear();
  for (const Finger& f : fingers) QueueReport(Is::kCancelled, f.touch.id, f.touch.at);
  zoom = {};
  ResetTap();
}

void SetTyping(std::function<void(const InputEvent&)> take) { typing = std::move(take); }

void ScrollOrZoom(Vec2 at, float wheel_steps) {
  if (wheel_steps == 0) return;
  behind::RecordInputTime();
  for (Node* n = TopmostAt(at); n; n = n->parent())
    if (Touchable* t = OwnTouchable(n); t && t->OnWheel(wheel_steps)) return;
  for (const Finger& f : fingers)
    if (f.touch.id >= 0) return;
  zoom.at = at;
  zoom.left += wheel_steps * kTurn;
  loop::KeepAwake(0.1);
}

}  // namespace pointer
}  // namespace engine
