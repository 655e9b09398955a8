// Fire and smoke over the city's wall, as long as the wall burns.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class objSpineAni;

class PanelFire : public UI {
 public:
  List<Ptr<objSpineAni>> fireAni, smokeAni;
  Ref<WallData> wall;

  void Start() override;
  void Render() override;

 private:
  void OnWallUpdate();
};

}  // namespace ostravel
