// Somebody comes: a button at the upper edge, and a red frame and battle music while it is an
// attack that the player has not silenced.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class objSpineAni;

class PanelAlarm : public UI {
 public:
  Ptr<Node> btnWarning, btnSupport, goWarningFrame;
  Ptr<objSpineAni> goWarningAni;

  void SetMode(const std::string& type);  // "attack", "spy" or "support"
  void Start() override;
  void Enabled() override;  // sequences end while an object is hidden
  void Render() override;

 private:
  void OnAlarmUpdate();
  Sequence Flash();
  bool flashing = false;
};

}  // namespace ostravel
