// The buttons and signs over the world map, at home and while the player visits another world.
#pragma once

#include "ui/popup.h"

namespace ostravel {

struct Visits {
  bool another;  // world than the player's
};

class UIField : public UI {
 public:
  Ptr<Text> txtServer;
  Ptr<Node> panelFieldTask, panelFind;
  Ptr<UIPage> page;

  void VisitMode(int worldId);
  void NormalMode();
  void OnReturn();  // home from a visit
  void Expect();    // the map, behind the clouds or after a lost line
  void Start() override;
  void OnDestroy() override;

 private:
  Sequence Patience();
  void ShowFriends();
};

}  // namespace ostravel
