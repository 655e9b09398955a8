// Finds what matches on a board, and which bonus piece a match leaves.
#pragma once

#include "puzzle/sweet_item.h"

namespace ostravel {

class Combine : public Record {
 public:
  List<Ptr<SweetItem>> items;
  int vCount = 0, hCount = 0;  // the longest run down and across
  int color = 0;
  ItemsTypes nextType = ItemsTypes::NONE;

  static Ref<Combine> ConvertToCombine(const List<Ptr<SweetItem>>& pieces);
  bool IsMatch() const { return hCount > 2 || vCount > 2; }
};

class CombineManager : public Record {
 public:
  // Of the whole board, the largest first.
  List<Ref<Combine>> GetCombines(const Ptr<FieldBoard>& field,
                                 ItemsTypes prioritiseItem = ItemsTypes::NONE);
  List<List<Ptr<SweetItem>>> GetCombinedItems(const Ptr<FieldBoard>& field, bool setNextItemType);
  // Merges what shares a piece, names the bonus, and leaves lines and shapes only.
  List<Ref<Combine>> CheckCombines(const List<Ref<Combine>>& found);
};

// Looks for a move, and shows it to who hesitates.
class AI : public Component {
 public:
  static Ptr<AI> THIS;
  bool gotTip = false, allowShowTip = false;
  int tipID = 0;
  List<Ptr<SweetItem>> currentPreCombine;  // the pieces of the tip
  Ptr<SweetItem> tipItem;                  // the one to move
  Vec2 vDirection;                         // and where to

  void Wake() override;
  void CheckPossibleCombines();  // one search at a time
  List<Ptr<SweetItem>> GetMarmaladeCombines();
};

}  // namespace ostravel
