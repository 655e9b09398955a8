#include "field/field_control.h"

#include <algorithm>
#include <cmath>

#include "engine/core/loop.h"
#include "engine/core/settings.h"
#include "engine/draw/figure.h"
#include "engine/draw/pace.h"
#include "engine/draw/screen.h"
#include "engine/ui/pointer.h"
#include "field/field_menu.h"
#include "field/grid.h"
#include "field/label_tile.h"
#include "field/world_map.h"
#include "march/popup_field_march.h"
#include "services/core.h"
#include "services/input_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/march_object.h"
#include "ui/tween_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(FieldControl, Page, menu, words)
FIELDS(FieldPanel, UI)

Ptr<FieldControl> FieldControl::instance;
Vec3 FieldControl::DRAG_MIN{-286720, -286720, 0};
Vec3 FieldControl::DRAG_MAX{256, 256, 0};

FieldControl::FieldControl()
    : ZOOM_MIN(std::pow(InputManager::ZOOM_LEVEL, -ZOOM_LEVEL)),
      ZOOM_MAX(std::pow(InputManager::ZOOM_LEVEL, ZOOM_LEVEL)) {}

// --- life

void FieldControl::Wake() {
  Page::Wake();
  instance = this;
}

void FieldControl::Start() {
  application::OnResize.Add(Handler(this, &FieldControl::FitView));
  FitView();
}

// Adapts the view to the window's shape: a wider or higher window shows more of the map.
void FieldControl::FitView() {
  if (auto* camera = Camera::Main()) camera->half_height = Screen::Units().y / 2;
  Grid::UpdateBound();
  RedrawMap();
}

// Updates everything after a change of the view that didn't move its centre.
void FieldControl::RedrawMap() {
  Grid::RenderTiles();
  Grid::OnCenterChanged();
}

void FieldControl::PrepareTiles() {
  if (auto* ground = Find<WorldMap>()) ground->PrepareTiles();
}

void FieldControl::OnFront() {
  OnBehind();
  front = true;
  Core::input()->OnZoom.Add(Handler(this, &FieldControl::OnZoom));
  Core::input()->OnDrag.Add(Handler(this, &FieldControl::OnDrag));
}

void FieldControl::OnBehind() {
  front = false;
  pace::Set(pace::kSmooth);
  auto input = Core::input();
  if (!input) return;
  input->OnZoom.Remove(Handler(this, &FieldControl::OnZoom));
  input->OnDrag.Remove(Handler(this, &FieldControl::OnDrag));
}

void FieldControl::OnDestroy() {
  Page::OnDestroy();
  OnBehind();
  StoreZoomAfterPinch();
  if (instance == Ptr<FieldControl>(this)) instance = nullptr;
  if (auto ui = Core::ui(); ui && ui->page == Ptr<Page>(this)) ui->SetPage(nullptr);
}

// --- the camera

void FieldControl::UpdateVisibleZones() {
  Grid::SetZoom(node()->scale().x);
  Grid::SetPos(-node()->position() / Grid::zoom);
}

void FieldControl::SetPos(Vec3 pos) {
  node()->SetPosition(pos);
  UpdateVisibleZones();
}

void FieldControl::SetGrid(Vec2 grid) {
  HideMarchMenu();
  LookAt(Vec3(Grid::GetPos(Grid::ClampToMap(grid))));
}

// A window that focused on its target may still be closing, so its zoom is ignored.
void FieldControl::LookAt(Vec3 place) {
  StopCamera();
  node()->SetScale({Grid::zoom, Grid::zoom, 1});
  if (menu) menu->SetMenuScale();
  SetPos(place * -Grid::zoom);
}

void FieldControl::MoveGrid(Vec2 grid) {
  HideMarchMenu();
  // the view returns from an object that a window has focused on
  const bool returns = clock::Now() < moves_until && !syncs;
  if (returns) LookAt(Grid::pos);
  MovePos(Vec3(-Grid::GetPos(grid) * Grid::zoom), 0.5f);
}

// Stops following a march, since the player moves the map.
void FieldControl::HideMarchMenu() {
  if (menu && menu->mo) menu->Hide();
}

void FieldControl::MovePos(Vec3 pos, float time) {
  StopCamera();
  moving =
      Core::tween()->MoveLocal(node(), pos, time, Handler(this, &FieldControl::UpdateVisibleZones));
  MarkMoving(true, time);
}

void FieldControl::MoveAndZoom(Vec3 pos, float scale, float duration, bool sync) {
  StopCamera();
  moving = Core::tween()->MoveLocal(node(), pos, duration);
  zooming = Core::tween()->Scale(node(), {scale, scale, 1}, duration, Handler(this, [this, sync] {
                                   if (sync) UpdateVisibleZones();
                                   if (menu) menu->SetMenuScale();
                                 }));
  MarkMoving(false, duration);
}

void FieldControl::StopCamera() {
  moves_until = 0;
  for (auto* action : {&moving, &zooming})
    if (*action) Core::tween()->Remove(std::exchange(*action, nullptr));
}

void FieldControl::SetZoom(Vec3 point, float before, float zoom, bool sync) {
  node()->SetScale({zoom, zoom, 1});
  // Keeps the point between the fingers in place.
  node()->SetPosition((node()->position() - point) * (zoom / before) + point);
  if (sync) UpdateVisibleZones();
  if (menu) menu->SetMenuScale();
}

void FieldControl::OnDrag() {
  StopCamera();
  Vec3 pos = node()->position() + Core::input()->direct;
  pos.x = std::clamp(pos.x, DRAG_MIN.x * Grid::zoom, DRAG_MAX.x * Grid::zoom);
  pos.y = std::clamp(pos.y, DRAG_MIN.y * Grid::zoom, DRAG_MAX.y * Grid::zoom);
  SetPos(pos);
}

void FieldControl::OnZoom() {
  float change = Core::input()->GetZoom();
  float zoom = std::clamp(change * Grid::zoom, ZOOM_MIN, ZOOM_MAX);
  if (change == 0 || zoom == Grid::zoom) return;
  StopCamera();
  SetZoom(Core::input()->GetZoomPosition(), Grid::zoom, zoom, true);
  RedrawMap();
  pinched = true;
}

void FieldControl::MarkMoving(bool load_zones, float seconds) {
  syncs = load_zones;
  moves_until = clock::Now() + seconds;
}

void FieldControl::Frame() {
  // Saved when the fingers lift, since each save writes to the storage.
  if (pinched && !Core::input()->zooming) StoreZoomAfterPinch();
  const bool moves = clock::Now() < moves_until;
  if (moves && syncs) UpdateVisibleZones();  // loads the zones along the way
  if (front) Core::input()->UpdateFrameRate(moves);
}

void FieldControl::StoreZoomAfterPinch() {
  if (std::exchange(pinched, false)) settings::SetFloat("zoom", Grid::zoom);
}

// --- taps

Vec2 FieldControl::GetWorldMousePosition() const {
  return (Core::input()->GetTouchPosition() - node()->position().xy()) / node()->scale().x;
}

bool FieldControl::ShowGridMenu(Vec2 grid) {
  if (Core::input()->IsDisable()) return false;
  auto fo = Grid::GetMap(int(grid.x), int(grid.y));
  if (fo->code == 0) {
    if (menu) menu->Hide();
    return false;
  }
  auto data = Data();
  auto march = [&] {
    if (auto popup = Core::ui()->Open<PopupFieldMarch>()) popup->Set(fo, false);
    if (menu) menu->Hide();
    return true;
  };
  if (!data->isVisitWorld) {
    if (fo->IsMonster() && !fo->IsMagdar()) return march();
    if (fo->IsResource() && !fo->IsOccupied()) return march();
    if (fo->IsAllianceResource()) {
      const std::string& holder = fo->occupied ? fo->occupied->allianceId : "";
      if (holder.empty() || holder != data->kingdom->allianceId) return true;
      // An occupied field has a menu: somebody gathers there, maybe the player himself.
      if (!fo->IsOccupied()) return march();
    }
  }
  // The map may still be moving.
  LookAt(Grid::pos);
  if (menu) menu->Set(grid);
  return true;
}

void FieldControl::ShowMarchMenu(const Ref<MarchObject>& mo) {
  if (!Core::input()->IsDisable() && menu) menu->Set(mo);
}

namespace {

// The cell that a tap means. A high monster covers some of the cells behind its own.
Vec2 TappedMonsterOrGroundCell(Vec2 place) {
  constexpr int kTallest = 2;  // cells
  const Vec2 cell = Grid::GetGrid(place), world = FieldControl::instance->node()->ToWorld() * place;
  for (int below = kTallest; below > 0; below--) {
    auto fo = Grid::GetMap(int(cell.x), int(cell.y) - below);
    if (!fo->IsMonster() || !fo->tile || !fo->tile->spineTile) continue;
    auto* figure = fo->tile->spineTile->node()->Get<WorldFigure>();
    if (figure && figure->player.IsOpaqueAt(figure->node()->FromWorld() * world))
      return {float(fo->x()), float(fo->y())};
  }
  return cell;
}

}  // namespace

void FieldPanel::Start() { AddClick(node(), Handler(this, &FieldPanel::OnClick), false, false); }

void FieldPanel::OnClick() {
  auto map = FieldControl::instance;
  if (!map || Core::input()->IsZooming()) return;
  // The map follows the march whose menu is open. A drag ends that, and opens no menu.
  const Vec2 moved = pointer::MovedSinceStart(pointer::Touches()[0]);
  if (pointer::IsDrag(moved, true) || pointer::IsDrag(moved, false)) return map->HideMarchMenu();
  Vec2 place = map->GetWorldMousePosition();
  if (map->ShowGridMenu(TappedMonsterOrGroundCell(place))) return;
  for (auto& [id, march] : Grid::marchIdMap)
    if (march->IsUnder(place)) return map->ShowMarchMenu(march);
}

}  // namespace ostravel
