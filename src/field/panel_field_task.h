// The list of marches, rallies and gatherings beside the map, with the hospital's healing.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class ListView;

class PanelFieldTask : public UI {
 public:
  static Ptr<PanelFieldTask> instance;  // null while no map is shown
  Ptr<ListView> lstTasks;

  using UI::SetVisible;
  void SetVisible(bool flag);
  void Wake() override;
  void Start() override;
  void Render() override;

 private:
};

}  // namespace ostravel
