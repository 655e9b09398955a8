// The marches of the opening scene, which run without a server. Positions are in this object's
// space, so that marches stay in place while the scene is zoomed.
#pragma once

#include <cmath>

#include "engine/core/sequence.h"
#include "engine/host/sound.h"
#include "march/march_troop.h"

namespace ostravel {

// The sound of a march. All marches of a rally share one.
struct TutorialMarchObj : Record {
  Ptr<SoundSource> sfx;
  bool muted = false;

  void PlaySound(const std::string& key);  // loops a sound, replacing the last one
  void StopSound();
};

class TutorialMarch : public Component {
 public:
  // The direction in which a figure walks or looks.
  struct Facing {
    float rotation = 0;  // of a formation
    int direction = 0;   // of a figure, in steps of 45 degrees
    explicit Facing(Vec2 way);
    Facing Back() const;
  };
  static Vec2 StopPointBypassingCastle(Vec2 from, Vec2 target);  // a point before the target
  // Lower figures are in front.
  static int DrawingRowAt(float y) { return int(std::lround(y / 10)); }

  int cntMarch = 0;  // number of attacks so far

  void AttackMarch(Vec2 from, Vec2 to, float moveTime, float attackTime, int marchIdx);
  void MoveMarch(Vec2 from, Vec2 to, float duration);
  // All marches attack the same target, and then return to their own castles.
  void RallyMarch(Vec2 from, Vec2 to, float moveTime, float attackTime, List<Vec2> homes);
  void StopInPlace();  // stops all marches
  void StopMarchSounds();
  void OnDestroy() override { StopMarchSounds(); }

  // The position of an object relative to the marches.
  Vec2 PlaceOf(const Ptr<Node>& object) const {
    return node()->FromWorld() * object->WorldPosition().xy();
  }

 private:
  using March = Ref<TutorialMarchObj>;
  March AddMarchSoundPlayer(bool muted);
  Sequence AttackAndReturn(March march, Vec2 from, Vec2 to, float moveTime, float attackTime,
                           int index);
  Sequence Move(Vec2 from, Vec2 to, float duration);
  Sequence Rally(March march, Vec2 from, Vec2 to, float duration);
  Sequence Join(March march, Vec2 home, Vec2 to, float moveTime, float attackTime, int index);
  Ptr<MarchTroop> AddTroop(const std::string& figures, int index, Vec2 at, Facing facing);
  List<March> marches;
};

}  // namespace ostravel
