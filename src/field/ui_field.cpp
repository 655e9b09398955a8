#include "field/ui_field.h"

#include "field/field_menu.h"
#include "field/grid.h"
#include "field/panel_area.h"
#include "field/socket_io_field.h"
#include "services/common.h"
#include "services/core.h"
#include "services/on.h"
#include "state/field_object.h"
#include "ui/app.h"
#include "ui/game_scene_manager.h"
#include "ui/ui_app.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(UIField, UI, txtServer, panelFieldTask, panelFind, page)

void UIField::Start() {
  App::ShowTitle(false);
  App::InitCanvas();
  SocketIOField::instance()->Connect();
  Listen("s/alliance/own", &UIField::RedrawAllTiles);
  page->SetVisible(true, 1);  // when the clouds open
  RestartEmptyMapTimeout();
}

void UIField::OnDestroy() {
  UI::OnDestroy();
  SocketIOField::instance()->Disconnect();
}

// An alliance may have changed, so friends and enemies are shown again.
void UIField::RedrawAllTiles() {
  for (auto& [id, fo] : Grid::foIdMap) Guarded("map object", [&fo = fo] { fo->UpdateTile(); });
}

// --- other worlds

void UIField::VisitMode(int worldId) {
  if (FieldMenu::instance) FieldMenu::instance->Hide();
  On<Visits>::Publish({true});
  if (auto* area = Find<PanelArea>()) area->VisitMode();
  SetText(txtServer, Common::GetI2Text("visiting_other_world", std::to_string(worldId)));
  SetVisible(panelFieldTask, false);
  SetVisible(panelFind, false);
  RestartEmptyMapTimeout();
}

void UIField::NormalMode() {
  On<Visits>::Publish({false});
  if (auto* area = Find<PanelArea>()) area->NormalMode();
  SetText(txtServer, "");
  SetVisible(panelFieldTask, true);
  SetVisible(panelFind, true);
}

void UIField::OnReturn() {
  if (UIApp::instance) UIApp::instance->FadeInCloud();
  if (FieldMenu::instance) FieldMenu::instance->Hide();
  NormalMode();
  SocketIOField::instance()->LeaveWorld();
  RestartEmptyMapTimeout();
}

// --- the clouds

void UIField::RestartEmptyMapTimeout() {
  StopSequences();
  Run(ReturnToCityIfMapStaysEmpty());
}

// Returns to the city if the map's server doesn't reply, or the map stays empty after a reconnect.
// The first zone opens the clouds.
Sequence UIField::ReturnToCityIfMapStaysEmpty() {
  constexpr float kLongest = 25;  // seconds; a slow connection needs four round trips
  co_await Seconds(kLongest);
  if (!UIApp::instance) co_return;
  if (!UIApp::instance->clouding && SocketIOField::instance()->HasShownZone()) co_return;
  Handler tell = Handler::Detached([] { Core::ui()->AddToast(Common::GetI2Text("map_silent")); });
  GameSceneManager::Go("Kingdom", {}, tell);
}

}  // namespace ostravel
