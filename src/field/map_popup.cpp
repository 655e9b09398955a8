#include "field/map_popup.h"

#include <algorithm>
#include <cmath>

#include "field/field_control.h"
#include "field/grid.h"
#include "services/core.h"
#include "services/input_manager.h"
#include "ui/popup_container.h"

namespace ostravel {

FIELDS(MapPopup, Popup, container, map, btnClose, objHudMap)

void MapPopup::Start() {
  Core::input()->OnDrag.Add(Handler(this, &MapPopup::OnDrag));
  Core::input()->OnZoom.Add(Handler(this, &MapPopup::OnZoom));
  AddClick(btnClose, [this] { Close(); });
}

// Also updated after the player has visited one of his plots.
void MapPopup::Enabled() { objHudMap->SetPosition(Grid::center * SCALE - CENTER); }

void MapPopup::OnDestroy() {
  Popup::OnDestroy();
  auto input = Core::input();
  if (!input) return;
  input->OnDrag.Remove(Handler(this, &MapPopup::OnDrag));
  input->OnZoom.Remove(Handler(this, &MapPopup::OnZoom));
}

void MapPopup::SetPos(Vec2 pos) {
  const Vec2 most = CENTER * zoom;
  container->SetPosition(
      Vec2{std::clamp(pos.x, -most.x, most.x), std::clamp(pos.y, -most.y, most.y)});
  OnViewChanged();
}

void MapPopup::SetZoom(Vec3 point, float next) {
  if (next == zoom) return;
  container->SetScale({next, next, 1});
  // Keeps the point between the fingers in place.
  const Vec2 fingers = point.xy();
  container->SetPosition((container->position().xy() - fingers) * (next / zoom) + fingers);
  zoom = next;
  OnViewChanged();
}

void MapPopup::OnDrag() {
  if (PopupContainer::IsInFront(node()))
    SetPos(container->position().xy() + Core::input()->direct.xy());
}

void MapPopup::OnZoom() {
  const float change = Core::input()->GetZoom();
  if (change != 0 && PopupContainer::IsInFront(node()))
    SetZoom(Core::input()->GetZoomPosition(), std::clamp(change * zoom, ZOOM_MIN, ZOOM_MAX));
}

Vec2 MapPopup::CellAt(Vec2 onScreen) const {
  return (CENTER + (onScreen - container->position().xy()) / zoom) / SCALE;
}

void MapPopup::OnMapClick() {
  auto input = Core::input();
  if (!input->IsDraggingOrZooming() && !CloseAndGoToTappedMark(TappableMarks()))
    GoTo(CellAt(input->GetTouchPosition()));
}

// The picture of a pin is many cells above its place.
bool MapPopup::CloseAndGoToTappedMark(const std::vector<Node*>& marks) {
  const Vec2 touch = Core::input()->GetTouchPosition();
  for (auto mark = marks.rbegin(); mark != marks.rend(); ++mark) {
    const Node* picture = (*mark)->size() == Vec2() ? (*mark)->Child(0) : *mark;
    if (!picture || !picture->ActiveInTree() || !picture->WorldRect().Contains(touch)) continue;
    const Vec2 cell = CellAt((*mark)->WorldPosition().xy());
    GoTo({std::round(cell.x), std::round(cell.y)});
    return true;
  }
  return false;
}

void MapPopup::GoTo(Vec2 cell) {
  Hide();
  if (auto field = FieldControl::instance) field->SetGrid(cell);
}

}  // namespace ostravel
