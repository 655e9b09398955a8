// Figures that walk from point to point: people in the streets.
#pragma once

#include "state/forward.h"
#include "ui/obj_spine_ani.h"

namespace ostravel {

class WaypointMover : public Component {
 public:
  float speed = 60;      // units a second
  bool endless = false;  // goes on from the last point to the first
  Handler OnArrive;      // at the last point

  // The points are relative to the figure's position, in its parent's space.
  void Walk(const List<Vec2>& points);
  void Stop();
  bool IsRunning() const { return running; }
  void Frame() override;

  // The direction as figures' animations name it: 0 away from the viewer, then clockwise in steps
  // of 45. `angle` is anticlockwise from the right.
  static int Direction(float angle);

 protected:
  virtual void SetRotationAngle(float /*angle*/) {}
  virtual void StartRunning() { running = true; }
  virtual void StopRunning(int /*direction*/) { running = false; }

 private:
  List<Vec2> path;
  int next = 0;
  float heading = -90;
  bool running = false;
};

// Shows a figure that walks or stands, turned to its direction. The animations have names like
// "farmer_walk_045" and "farmer_idle_045".
class SpineWaypointMover : public WaypointMover {
 public:
  std::string animName, actionName = "idle", angleName = "000";
  int angle = -1;

 protected:
  void SetRotationAngle(float plain) override;
  void StartRunning() override;
  void StopRunning(int direction) override;

 private:
  bool FindFigure();
  void TurnTo(int degrees);
  void Play();
  Ptr<objSpineAni> spineObj;
};

}  // namespace ostravel
