// The main screen over the world map, at home and while visiting another world.
#pragma once

#include "ui/popup.h"

namespace ostravel {

struct Visits {
  bool another;  // another world than the player's
};

class UIField : public UI {
 public:
  Ptr<Text> txtServer;
  Ptr<Node> panelFieldTask, panelFind;
  Ptr<UIPage> page;

  void VisitMode(int worldId);
  void NormalMode();
  void OnReturn();        // back from a visit
  void RestartEmptyMapTimeout();  // starts the timeout for the first zone
  void Start() override;
  void OnDestroy() override;

 private:
  Sequence ReturnToCityIfMapStaysEmpty();
  void RedrawAllTiles();
};

}  // namespace ostravel
