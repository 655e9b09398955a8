// Finds food, wood, stone, gold or a monster near what the player sees of the map.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class NodeArrowIndicator;

class PanelFind : public UI {
 public:
  Ptr<Node> btnHide, btnFood, btnWood, btnStone, btnSilver, btnMonster, btnSearch, goContainer;

  // A code, or the first six digits of a whole family. Level 0 is any, otherwise the least. `item`
  // is what a monster should leave.
  void Find(int code, int level, int item = 0);
  void Toggle() { SetVisible(goContainer, !goContainer->active()); }
  void Fold() { SetVisible(goContainer, false); }
  void Start() override;

  // The nearest first
  static List<Ref<FieldObject>> Near(Vec2 centre, int code, int level, int item = 0);

 private:
  void PointAt(Vec2 cell);
  Handler sought;  // `Find` once more, on land that is to come
  Ptr<NodeArrowIndicator> arrow;
};

}  // namespace ostravel
