#include "ui/waypoint_mover.h"

#include <cmath>

#include "engine/core/loop.h"

namespace ostravel {

FIELDS(WaypointMover, Root, speed, endless)
FIELDS(SpineWaypointMover, WaypointMover, animName)

int WaypointMover::Direction(float angle) {
  float clockwise = 90 - angle;
  if (clockwise < 0) clockwise += 360;
  return int(std::nearbyint(clockwise / 45)) % 8 * 45;
}

void WaypointMover::Walk(const List<Vec2>& points) {
  path = points;
  next = 0;
  if (!path.empty()) StartRunning();
}

void WaypointMover::Stop() {
  if (running) StopRunning(Direction(heading));
}

void WaypointMover::Frame() {
  if (!running) return;
  float left = speed * float(clock::Delta());
  // At most one round in each frame, even if the path is very short.
  for (int i = 0; i <= path.Count() && next < path.Count(); i++) {
    const Vec2 here = node()->position().xy(), way = path[next] - here;
    const float far = way.Length();
    if (far > 0) {
      heading = std::atan2(way.y, way.x) * 180 / 3.14159265f;
      SetRotationAngle(heading);
    }
    if (far > left) return node()->SetPosition(here + way * (left / far));
    left -= far;
    node()->SetPosition(path[next]);
    next++;
    if (endless && next == path.Count()) next = 0;
  }
  if (next < path.Count()) return;
  Stop();
  OnArrive();
}

bool SpineWaypointMover::FindFigure() {
  if (!spineObj) spineObj = node()->Get<objSpineAni>();
  if (!spineObj) return false;
  if (animName.empty()) {
    const std::string playing = spineObj->GetAnimationName();
    animName = playing.substr(0, playing.find('_'));
  }
  return true;
}

void SpineWaypointMover::TurnTo(int degrees) {
  angle = degrees;
  angleName = std::to_string(1000 + degrees).substr(1);
  Play();
}

void SpineWaypointMover::Play() {
  if (FindFigure()) spineObj->PlayAnimation(animName + "_" + actionName + "_" + angleName, true);
}

void SpineWaypointMover::SetRotationAngle(float plain) {
  if (const int direction = Direction(plain); direction != angle) TurnTo(direction);
}

void SpineWaypointMover::StartRunning() {
  actionName = "walk";
  Play();
  WaypointMover::StartRunning();
}

void SpineWaypointMover::StopRunning(int direction) {
  actionName = "idle";
  TurnTo(direction);
  WaypointMover::StopRunning(direction);
}

}  // namespace ostravel
