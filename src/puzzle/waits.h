// Conditions for the puzzle's sequences, and pools for its short-lived objects.
#pragma once

#include "engine/core/sequence.h"
#include "puzzle/sweet_item.h"

namespace ostravel {

// Waits until the current board is at rest. Blows that stall are repeated after a second, and given
// up after some more.
Wait WaitWhileFall();
Wait WaitWhileCollect();
Wait WaitWhileDestroying();

// Marks something that flies to a piece and will hit it. While an instance exists, the turn
// continues, and nothing counts as stalled.
class PendingHit : public Record {
 public:
  PendingHit();
  ~PendingHit() override;
  static bool Any();
};

struct DestroyDelays {
  float before = 0, beforeevery = 0, afterevery = 0, after = 0;
};
// Destroys groups of pieces one after another.
class DestroyingPipeline : public Component {
 public:
  static Ptr<DestroyingPipeline> THIS;
  void Wake() override;
  void DestroyItems(const List<Ptr<SweetItem>>& pieces, DestroyDelays delays, Callback<> done);

 private:
  struct Bunch {
    List<Ptr<SweetItem>> pieces;
    DestroyDelays delays;
    Callback<> done;
  };
  std::vector<Bunch> bunches;
  Sequence DestroyBunches();
};
Wait WaitWhileDestroyPipeline(const List<Ptr<SweetItem>>& pieces, DestroyDelays delays = {});

class ObjectPooler : public Component {
 public:
  static Ptr<ObjectPooler> Instance;
  void Wake() override;
  // Creates a piece, such as "MULTICOLOR", or an effect, from the template with that name; null if
  // there is none.
  Ptr<Node> GetPooledObject(const std::string& tag);
  void PutBack(const Ptr<Node>& object);

 private:
  Map<List<Ptr<Node>>> pooled;
};

}  // namespace ostravel
