// The player's marches, rallies and gatherings beside the map, and the hospital's healing.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class PanelFieldTask : public UI {
 public:
  inline static Ptr<PanelFieldTask> instance;  // none where no map shows

  using UI::SetVisible;
  void SetVisible(bool flag) {
    SetActive(flag);
    if (flag) Render();
  }
  void Wake() override { instance = this; }
};

}  // namespace ostravel
