// Movements as components of the object that they move. They are removed at the end.
#pragma once

#include "engine/draw/canvas.h"
#include "state/forward.h"

namespace ostravel {

class OneWayTween : public Component {
 public:
  void Frame() override;

 protected:
  void Begin(Vec3 to, float seconds, Handler done);
  virtual double ClockNow() const;
  virtual Vec3 Value() const = 0;
  virtual void Apply(Vec3 value) = 0;

 private:
  Handler handler;
  double start = 0;
  float time = 0;
  Vec3 origin, goal;
  bool begun = false;
};

// Also moves while the game's time is paused.
class MoveTween : public OneWayTween {
 public:
  void Set(Vec3 goal, float time, Handler handler = {}, bool isLocal = false);
  void SetPos(Vec3 position) { Apply(position); }

 protected:
  double ClockNow() const override;
  Vec3 Value() const override;
  void Apply(Vec3 value) override;

 private:
  bool local = false;
};

class ScaleTween : public OneWayTween {
 public:
  void Set(Vec3 goal, float time, Handler handler = {}) { Begin(goal, time, std::move(handler)); }
  void SetScale(Vec3 scale) { Apply(scale); }

 protected:
  Vec3 Value() const override { return node()->scale(); }
  void Apply(Vec3 value) override { node()->SetScale(value); }
};

// Fades a sprite of the world.
class AlphaTween : public OneWayTween {
 public:
  void Set(float goal, float time, Handler handler = {});
  void SetAlpha(float alpha) { Apply({alpha, 0, 0}); }

 protected:
  Vec3 Value() const override;
  void Apply(Vec3 value) override;
};

}  // namespace ostravel
