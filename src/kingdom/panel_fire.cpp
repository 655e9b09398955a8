#include "kingdom/panel_fire.h"

#include "engine/core/random.h"
#include "engine/data/json.h"
#include "state/city_records.h"
#include "state/data_manager.h"
#include "ui/obj_spine_ani.h"

namespace ostravel {

FIELDS(PanelFire, UI, fireAni, smokeAni)

void PanelFire::Start() {
  ListenSuccess("/kingdom/wall/info", &PanelFire::OnWallUpdate);
  Listen("s/wall/update", &PanelFire::OnWallUpdate);
  for (auto& fire : fireAni) {  // so that the flames differ
    fire->SetTimeScale(random::Range(0.9f, 1.1f));
    float size = random::Range(0.7f, 1.6f);
    SetScale(fire->node(), size, size, 1);
  }
  for (auto& smoke : smokeAni) smoke->SetTimeScale(random::Range(0.9f, 1.1f));
  wall = Data()->wall;
  Render();
}

void PanelFire::Render() {
  if (!wall || wall->fireType < 0 || wall->fireType > 3) return;
  for (auto* figures : {&fireAni, &smokeAni})
    for (auto& figure : *figures) SetVisible(figure, wall->fireType > 0);
}

void PanelFire::OnWallUpdate() {
  wall = Data()->wall;
  Render();
}

}  // namespace ostravel
