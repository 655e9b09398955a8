// Finds a resource field or a monster near the current view.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class NodeArrowIndicator;

class PanelFind : public UI {
 public:
  Ptr<Node> btnHide, btnFood, btnWood, btnStone, btnSilver, btnMonster, btnSearch, goContainer;

  // `code` may be the first six digits of a family. `level` is the lowest level, or 0 for any.
  // `item` is what a monster should drop.
  void StartSearch(int code, int level, int item = 0);
  void Toggle() { SetVisible(goContainer, !goContainer->active()); }
  void Fold() { SetVisible(goContainer, false); }
  void Start() override;

  // Nearest first.
  static List<Ref<FieldObject>> FindNear(Vec2 centre, int code, int minLevel,
                                         int preferredItem = 0);

 private:
  void ShowArrowBriefly(Vec2 cell);
  Handler sought;  // repeats `StartSearch` when more zones are loaded
  Ptr<NodeArrowIndicator> arrow;
};

}  // namespace ostravel
