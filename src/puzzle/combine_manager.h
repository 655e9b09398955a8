// Finds what matches on a board, and which bonus piece a match leaves.
#pragma once

#include "puzzle/sweet_item.h"

namespace ostravel {

// Pieces that go off together: a line, or a shape that leaves a bonus piece.
class Combine : public Record {
 public:
  List<Ptr<SweetItem>> items;
  int color = 0;
  ItemsTypes nextType = ItemsTypes::NONE;  // the bonus piece that the match leaves

  // The matches among pieces of one colour that hang together, the largest first. Where a shape
  // fits in several ways, the match includes `moved`.
  static List<Ref<Combine>> Among(const List<Ptr<SweetItem>>& pieces,
                                  const Ptr<SweetItem>& moved = nullptr);
};

// The matches of the whole board, the largest first.
List<Ref<Combine>> GetCombines(const Ptr<FieldBoard>& field);

// A swap that does something.
struct Move {
  Ptr<SweetItem> piece;
  Vec2 direction;              // y runs up
  List<Ptr<SweetItem>> items;  // what goes off, the moved one first
};
// All moves that the board allows: lines first, then squares, then bonus pieces that go off
// together.
List<Move> FindMoves(const Ptr<FieldBoard>& field);

// Looks for a move, and shows it to a player who hesitates.
class AI : public Component {
 public:
  static Ptr<AI> THIS;
  Move tip;  // the move to show next

  void Wake() override;
  void CheckPossibleCombines();  // does nothing while a search runs

 private:
  // Lasts as long as the search, however that ends.
  struct Searching {
    Ptr<AI> ai;
    ~Searching() {
      if (ai) ai->searching = false;
    }
  };
  bool searching = false;
  Sequence Search();
};

}  // namespace ostravel
