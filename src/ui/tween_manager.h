// Moves, scales, rotates and fades objects linearly.
#pragma once

#include "engine/draw/canvas.h"
#include "state/forward.h"

namespace ostravel {

struct TweenAction : Record {
  static constexpr int MOVE = 1, ROTATE = 2, SCALE = 3;
  Ptr<Node> gameObject;
  Vec3 start, diff, target;
  float startTime, time;
  int type = 0;
  Handler handler;  // called at the end, but not if the object was destroyed before

  TweenAction(const Ptr<Node>& object, Vec3 target, float time, Handler handler);
  virtual void Set(Vec3) {}
  bool Process();  // true once the movement is over

 protected:
  void From(Vec3 value);
};

class TweenManager : public Component {
 public:
  using Action = Ref<TweenAction>;
  Handler OnEnd;  // called when no action is left

  Action Move(const Ptr<Node>& object, Vec3 target, float time, Handler handler = {});
  Action MoveLocal(const Ptr<Node>& object, Vec3 target, float time, Handler handler = {});
  Action Scale(const Ptr<Node>& object, Vec3 target, float time, Handler handler = {});
  Action Rotate(const Ptr<Node>& object, Vec3 degrees, float time);  // takes the shorter direction
  Action MoveLocalY(const Ptr<Node>& object, float y, float time);
  Action ScaleY(const Ptr<Node>& object, float y, float time);
  Action Alpha(const Ptr<Node>& object, float from, float to, float time, Handler handler = {});
  void Remove(const Action& action) { remove.Add(action); }
  static float ModAngle(float difference);

  void Start() override;

 private:
  Action Begin(Action action);
  void Step();
  List<Action> add, list, remove;
};

// Moves its object up and down, or along any axis.
class TweenMoveLoop : public Component {
 public:
  Vec3 m_MoveValue;
  float m_Speed = 5;
  // Moves around the object's position at the start, not around the one when it was last enabled.
  bool mStartPos = true;
  void Start() override;
  void Enabled() override;

 private:
  void UpdatePosition();
  Vec3 vecStartPos, vecEnablePos;
  double mRound = 0;
  bool mRests = false;
};

}  // namespace ostravel
