// Finds matches on a board, and the bonus pieces that they give.
#pragma once

#include "puzzle/sweet_item.h"

namespace ostravel {

// A match: a line, or a shape that gives a bonus piece.
class Combine : public Record {
 public:
  List<Ptr<SweetItem>> items;
  int color = 0;
  ItemsTypes nextType = ItemsTypes::NONE;  // the bonus piece

  // The matches in a connected group of one colour, largest first. If a shape fits in several ways,
  // the match includes `moved`.
  static List<Ref<Combine>> FindCombines(const List<Ptr<SweetItem>>& pieces,
                                         const Ptr<SweetItem>& moved = nullptr);
};

// The matches of the whole board, the largest first.
List<Ref<Combine>> GetCombines(const Ptr<FieldBoard>& field);

// A swap with an effect.
struct Move {
  Ptr<SweetItem> piece;
  Vec2 direction;              // y is up
  List<Ptr<SweetItem>> items;  // pieces that are destroyed, the moved one first
};
// All possible moves: lines first, then squares, then pairs of bonus pieces.
List<Move> FindMoves(const Ptr<FieldBoard>& field);

// Finds a possible move and shows it to a hesitating player.
class AI : public Component {
 public:
  static Ptr<AI> THIS;
  Move tip;  // the move to show next

  void Wake() override;
  void CheckPossibleCombines();  // does nothing while a search is running

 private:
  // Exists during a search, however it ends.
  struct Searching {
    Ptr<AI> ai;
    ~Searching() {
      if (ai) ai->searching = false;
    }
  };
  bool searching = false;
  Sequence ShowHintsOrReshuffle();
};

}  // namespace ostravel
