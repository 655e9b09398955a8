// What the sequences of the puzzle wait for, and the pools that its short-lived objects come from.
#pragma once

#include "engine/core/sequence.h"
#include "puzzle/sweet_item.h"

namespace ostravel {

// Of the board in play. What stalls is destroyed anew after a second, and given up after some more.
Wait WaitWhileFall();
Wait WaitWhileCollect();
Wait WaitWhileDestroying();

// Something flies that will strike a piece. While a Flight exists the turn stays open, and nothing
// that takes long counts as stalled.
class Flight : public Record {
 public:
  Flight();
  ~Flight() override;
  static bool Any();
};

struct DestroyDelays {
  float before = 0, beforeevery = 0, afterevery = 0, after = 0;
};
// Destroys bunches of pieces one after the other.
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
  Sequence Work();
};
Wait WaitWhileDestroyPipeline(const List<Ptr<SweetItem>>& pieces, DestroyDelays delays = {});

class ObjectPooler : public Component {
 public:
  static Ptr<ObjectPooler> Instance;
  void Wake() override;
  // A piece, such as "MULTICOLOR", or an effect, made from the template of that name; none when
  // there is no such template.
  Ptr<Node> GetPooledObject(const std::string& tag);
  void PutBack(const Ptr<Node>& object);

 private:
  Map<List<Ptr<Node>>> pooled;
};

}  // namespace ostravel
