#include "ui/shaking.h"

#include "engine/core/loop.h"
#include "engine/core/random.h"
#include "services/core.h"
#include "services/time_manager.h"

namespace ostravel {
namespace {

Vec3 Around(Vec3 place, float reach) {
  return place + Vec3{random::Range(-reach, reach), random::Range(-reach, reach)};
}

}  // namespace

FIELDS(ShakeCamera, Root)
FIELDS(Shaker, Root)
FIELDS(DelayDestroy, Root)

Ptr<ShakeCamera> ShakeCamera::instance;

void ShakeCamera::Start() {
  instance = this;
  origin = node()->position();
}

void ShakeCamera::ShakeS() {
  frameS = SHAKE_FRAME_S;
  loop::KeepAwake(1);
}
void ShakeCamera::ShakeL() {
  frameL = SHAKE_FRAME_L;
  loop::KeepAwake(1);
}

void ShakeCamera::Frame() {
  if (frameS < 0 && frameL < 0) return;
  frameS--;
  frameL--;
  const float reach = frameL > 0 ? SHAKE_L : frameS > 0 ? SHAKE_S : 0;
  node()->SetPosition(Around(origin, reach));
}

void Shaker::Shake(float s, float t, bool h) {
  if (!shaking) origin = node()->position();
  size = s;
  time = t;
  hide = h;
  shaking = true;
  started = clock::Now();
  loop::KeepAwake(t);
}

void Shaker::Frame() {
  if (shaking && clock::Now() - started <= time) return node()->SetPosition(Around(origin, size));
  if (shaking) node()->SetPosition(origin);
  if (shaking && hide) node()->SetActive(false);
  Destroy();
}

void DelayDestroy::Start() {
  Core::time()->Invoke(Handler(this, [this] { node()->Destroy(); }), 1);
}

}  // namespace ostravel
