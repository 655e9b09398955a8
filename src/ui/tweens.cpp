#include "ui/tweens.h"

#include "engine/core/loop.h"

namespace ostravel {

FIELDS(MoveTween, Root)
FIELDS(ScaleTween, Root)
FIELDS(AlphaTween, Root)

void OneWayTween::Begin(Vec3 to, float seconds, Handler done) {
  handler = std::move(done);
  time = seconds;
  start = ClockNow();
  origin = Value();
  goal = to;
  begun = true;
  loop::KeepAwake(seconds);
}

double OneWayTween::ClockNow() const { return clock::Now(); }

void OneWayTween::Frame() {
  if (!begun) return;
  const float gone = float(ClockNow() - start);
  if (gone < time) return Apply(origin + (goal - origin) * (gone / time));
  Apply(goal);
  begun = false;
  handler();
  if (!begun) Destroy();  // unless the callback has started it again
}

void MoveTween::Set(Vec3 goal, float time, Handler handler, bool isLocal) {
  local = isLocal;
  Begin(goal, time, std::move(handler));
}

double MoveTween::ClockNow() const { return clock::RealNow(); }
Vec3 MoveTween::Value() const { return local ? node()->position() : node()->WorldPosition(); }
void MoveTween::Apply(Vec3 value) {
  local ? node()->SetPosition(value) : node()->SetWorldPosition(value);
}

void AlphaTween::Set(float goal, float time, Handler handler) {
  Begin({goal, 0, 0}, time, std::move(handler));
}
Vec3 AlphaTween::Value() const { return {node()->Get<WorldSprite>()->color().a, 0, 0}; }
void AlphaTween::Apply(Vec3 value) {
  auto* sprite = node()->Get<WorldSprite>();
  sprite->SetColor(sprite->color().Alpha(value.x));
}

}  // namespace ostravel
