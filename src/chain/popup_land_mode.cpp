#include "chain/popup_land_mode.h"

#include "chain/panel_land_detail.h"
#include "services/core.h"
#include "state/data_manager.h"
#include "ui/game_scene_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupLandMode, Popup, btnClose, panelLandDetail)

void PopupLandMode::GoTo(int gx, int gy) {
  auto open = Handler::Detached([gx, gy] {
    if (auto lands = Core::ui()->Open<PopupLandMode>()) lands->SetInfo(gx, gy);
  });
  // During a visit the map is open already, and `Go` would end the visit. In a war, players visit
  // their home world to see their plots.
  Data()->isVisitWorld ? open() : GameSceneManager::Go("Field", {}, open);
}

void PopupLandMode::SetInfo(int gx, int gy, const Ptr<Node>& worldMap) {
  popWorldMap = worldMap;
  panelLandDetail->Show(gx, gy);
}

void PopupLandMode::Start() { AddClick(btnClose, &PopupLandMode::Back); }

void PopupLandMode::Back() {
  if (auto map = std::exchange(popWorldMap, nullptr)) map->SetActive(true);
  Hide();
}

void PopupLandMode::Hide() {
  if (!node()->destroyed()) panelLandDetail->RestoreZoom(panelLandDetail->IsStillAtFirstPlot());
  Popup::Hide();
}

// If the window is closed by anything but its back button, the player stays on the map, and the
// window behind closes, too.
void PopupLandMode::OnDestroy() {
  Popup::OnDestroy();
  if (popWorldMap) popWorldMap->Destroy();
}

}  // namespace ostravel
