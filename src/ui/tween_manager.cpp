#include "ui/tween_manager.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/core/behind.h"
#include "engine/core/loop.h"
#include "services/core.h"

namespace ostravel {
namespace {

struct MoveAction : TweenAction {
  MoveAction(const Ptr<Node>& o, Vec3 t, float s, Handler h) : TweenAction(o, t, s, std::move(h)) {
    target.z = o->WorldPosition().z;
    From(o->WorldPosition());
  }
  void Set(Vec3 value) override { gameObject->SetWorldPosition(value); }
};

struct MoveLocalAction : TweenAction {
  MoveLocalAction(const Ptr<Node>& o, Vec3 t, float s, Handler h)
      : TweenAction(o, t, s, std::move(h)) {
    target.z = o->position().z;
    From(o->position());
  }
  void Set(Vec3 value) override { gameObject->SetPosition(value); }
};

struct ScaleAction : TweenAction {
  ScaleAction(const Ptr<Node>& o, Vec3 t, float s, Handler h) : TweenAction(o, t, s, std::move(h)) {
    target.z = o->scale().z;
    From(o->scale());
  }
  void Set(Vec3 value) override { gameObject->SetScale(value); }
};

struct RotateAction : TweenAction {
  RotateAction(const Ptr<Node>& o, Vec3 t, float s) : TweenAction(o, t, s, {}) {
    From(o->rotation());
  }
  void Set(Vec3 value) override { gameObject->SetRotation(value); }
};

struct AlphaAction : TweenAction {
  AlphaAction(const Ptr<Node>& o, float from, float to, float s, Handler h)
      : TweenAction(o, {to, 0, 0}, s, std::move(h)), group(o->GetOrAdd<Group>()) {
    From({from, 0, 0});
    group->SetAlpha(from);
  }
  void Set(Vec3 value) override { group->SetAlpha(value.x); }
  Ptr<Group> group;
};

}  // namespace

FIELDS(TweenManager, Root)

Ptr<TweenManager> Core::tween() { return FindService<TweenManager>(); }
FIELDS(TweenMoveLoop, Root, m_MoveValue, m_Speed, mStartPos)

TweenAction::TweenAction(const Ptr<Node>& object, Vec3 target, float time, Handler handler)
    : gameObject(object),
      target(target),
      startTime(float(clock::Now())),
      time(std::max(0.01f, time)),
      handler(std::move(handler)) {}

void TweenAction::From(Vec3 value) {
  start = value;
  diff = target - start;
}

bool TweenAction::Process() {
  if (!gameObject || !gameObject->ActiveInTree()) return true;
  float share = (float(clock::Now()) - startTime) / time;
  if (share < 1) {
    Set(start + diff * share);
    return false;
  }
  Set(target);
  handler();
  return true;
}

void TweenManager::Start() { EveryFrame(Handler(this, &TweenManager::Step)); }

TweenManager::Action TweenManager::Begin(Action action) {
  add.Add(action);
  loop::KeepAwake(action->time);
  return action;
}

void TweenManager::Step() {
  auto gone = [this](const Action& action) { return remove.Contains(action); };
  list.insert(list.end(), add.begin(), add.end());
  add.clear();
  std::erase_if(list, gone);
  remove.clear();
  // Handlers may add and remove actions: the list itself changes only here.
  for (const Action& action : list) {
    bool over = true;
    Guarded("tween", [&] { over = action->Process(); });
    if (over) remove.Add(action);
  }
  if (remove.empty()) return;
  std::erase_if(list, gone);
  remove.clear();
  if (list.empty()) OnEnd();
}

TweenManager::Action TweenManager::Move(const Ptr<Node>& object, Vec3 target, float time,
                                        Handler handler) {
  return Begin(new MoveAction(object, target, time, std::move(handler)));
}
TweenManager::Action TweenManager::MoveLocal(const Ptr<Node>& object, Vec3 target, float time,
                                             Handler handler) {
  return Begin(new MoveLocalAction(object, target, time, std::move(handler)));
}
TweenManager::Action TweenManager::Scale(const Ptr<Node>& object, Vec3 target, float time,
                                         Handler handler) {
  return Begin(new ScaleAction(object, target, time, std::move(handler)));
}

TweenManager::Action TweenManager::Rotate(const Ptr<Node>& object, Vec3 degrees, float time) {
  Vec3 now = object->rotation(), d = degrees - now;
  Vec3 target = degrees + Vec3{ModAngle(d.x), ModAngle(d.y), ModAngle(d.z)};
  return Begin(new RotateAction(object, target, time));
}

TweenManager::Action TweenManager::MoveLocalY(const Ptr<Node>& object, float y, float time) {
  Vec3 at = object->position();
  return MoveLocal(object, {at.x, y, at.z}, time);
}
TweenManager::Action TweenManager::ScaleY(const Ptr<Node>& object, float y, float time) {
  Vec3 scale = object->scale();
  return Scale(object, {scale.x, y, scale.z}, time);
}
TweenManager::Action TweenManager::Alpha(const Ptr<Node>& object, float from, float to, float time,
                                         Handler handler) {
  return Begin(new AlphaAction(object, from, to, time, std::move(handler)));
}

float TweenManager::ModAngle(float difference) {
  return difference > 180 ? -360.f : difference < -180 ? 360.f : 0.f;
}

void TweenMoveLoop::Enabled() { vecEnablePos = node()->position(); }

void TweenMoveLoop::Start() {
  vecStartPos = node()->position();
  EveryFrame(Handler(this, &TweenMoveLoop::UpdatePosition));
}

void TweenMoveLoop::UpdatePosition() {
  if (!ActiveAndEnabled()) return;
  // All objects move in step. One that was disabled continues from its current place.
  const double turn = clock::Now() * m_Speed, round = std::floor(turn / (2 * std::numbers::pi));
  if (std::exchange(mRound, round) != round) mRests = behind::IsInIdleFrontWindow(node());
  const float wave = mRests ? 0 : float(std::sin(turn));
  node()->SetPosition((mStartPos ? vecStartPos : vecEnablePos) + m_MoveValue * wave);
}

}  // namespace ostravel
