// Opens a place on the map by its coordinates.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupFindKingdom : public Popup {
 public:
  Ptr<Node> btnBack, btnGo;
  Ptr<Input> txtPosX, txtPosY, focuced;

  void Go();
  void Start() override;

  // The cell in the two fields. No value unless both are whole numbers on the map.
  static std::optional<Vec2> CellIn(const Ptr<Input>& x, const Ptr<Input>& y);
};

}  // namespace ostravel
