// The marches of the opening scene. No server knows them: they set out, strike and go home by
// themselves. Places count in this object's own space, so that marches find their way also while
// the scene is zoomed.
#pragma once

#include <cmath>

#include "engine/core/sequence.h"
#include "engine/host/sound.h"
#include "march/march_troop.h"

namespace ostravel {

// The sound of a march. All marches of a rally share one sound.
struct TutorialMarchObj : Record {
  Ptr<SoundSource> sfx;
  bool muted = false;

  void PlaySound(const std::string& key);  // plays a sound again and again, in place of the last
  void StopSound();
};

class TutorialMarch : public Component {
 public:
  // Which way a figure walks or looks.
  struct Facing {
    float rotation = 0;  // of a formation
    int direction = 0;   // of a figure: a multiple of 45 degrees
    explicit Facing(Vec2 way);
    Facing Back() const;
  };
  static Vec2 StopPoint(Vec2 from, Vec2 to);                      // short of the target
  static int RowOf(float y) { return int(std::lround(y / 10)); }  // who is lower stands in front

  int cntMarch = 0;  // attacks so far

  void AttackMarch(Vec2 from, Vec2 to, float moveTime, float attackTime, int marchIdx);
  void MoveMarch(Vec2 from, Vec2 to, float duration);
  // All marches attack the same target, and then each goes to its own home.
  void RallyMarch(Vec2 from, Vec2 to, float moveTime, float attackTime, List<Vec2> homes);
  void Stop();     // all stay where they are
  void Silence();  // no march is heard
  void OnDestroy() override { Silence(); }

  // An object's place among the marches.
  Vec2 PlaceOf(const Ptr<Node>& object) const {
    return node()->FromWorld() * object->WorldPosition().xy();
  }

 private:
  using March = Ref<TutorialMarchObj>;
  March Begin(bool muted);
  Sequence Attack(March march, Vec2 from, Vec2 to, float moveTime, float attackTime, int number);
  Sequence Move(Vec2 from, Vec2 to, float duration);
  Sequence Rally(March march, Vec2 from, Vec2 to, float duration);
  Sequence Join(March march, Vec2 home, Vec2 to, float moveTime, float attackTime, int number);
  Ptr<MarchTroop> Place(const std::string& figures, int number, Vec2 at, Facing facing);
  List<March> marches;
};

}  // namespace ostravel
