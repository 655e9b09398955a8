// Shows an object on the map: its position, tile and effects, and the camera's focus on it.
#include "field/field_control.h"
#include "field/game_map.h"
#include "field/grid.h"
#include "field/panel_field_task.h"
#include "state/field_object.h"

namespace ostravel {

int FieldObject::index() const { return Grid::IsOnMap(x(), y()) ? Grid::GetIndex(x(), y()) : -1; }

Ref<FieldObject> FieldObject::FromMap() {
  auto known = Grid::GetMap(_id);
  return known ? known : Ref<FieldObject>(this);
}

// Large objects, and those that belong to many players, are never hidden.
bool FieldObject::IsVisible() {
  if (IsCVCBuilding() || IsShrine() || IsParliament() || IsAllianceBuilding() || IsBFBuilding1() ||
      IsMonsterFortress())
    return true;
  if (IsHidable()) {
    auto above = Grid::foIndexMap.find(index());
    if (above == Grid::foIndexMap.end() || above->second.get() != this) {
      overlap = true;
      return false;
    }
  }
  return Grid::gbound.IsIn(float(x()), float(y()), 2);
}

// --- tile

void FieldObject::Update() {
  if (!GameMap::instance) return;
  // An object that changed its kind needs another tile.
  if (tile && tile->code != code) GameMap::instance->Release(std::exchange(tile, nullptr));
  if (!tile && IsVisible()) tile = GameMap::instance->GetTileWithinFrameLimit(code);
  UpdateTile();
}

void FieldObject::UpdateTile() {
  if (!tile) return;
  tile->SetGrid(x(), y());
  tile->SetTile(Ref<FieldObject>(this));
  tile->Render();
}

void FieldObject::AttachTile() {
  if (!GameMap::instance) return;
  if (tile) return tile->RenderTag();
  tile = GameMap::instance->GetTileWithinFrameLimit(code);
  UpdateTile();
}

void FieldObject::Show() {
  AttachTile();
  if (tile) tile->SetActive(true);
}

void FieldObject::Hide() {
  if (tile) tile->SetActive(false);
}

void FieldObject::Render() { IsVisible() ? Show() : Hide(); }

void FieldObject::RemoveTile() {
  auto old = std::exchange(tile, nullptr);
  if (!old) return;
  if (std::exchange(teleport, false))
    old->RemoveTeleport();
  else if (GameMap::instance)
    GameMap::instance->Release(old);
}

// --- focus

namespace {

float FocusZoom(const FieldObject& fo) {
  if (fo.IsShrine() || fo.IsCVCFortress()) return 1;
  return fo.IsKingdom() ? 1.4f : 2;
}

// Offset from the anchor to the middle of the picture.
Vec2 FocusOffset(const FieldObject& fo) {
  if (fo.size() == 2 && !fo.IsCVCGate()) return {70, 70};
  return fo.size() > 2 || fo.IsCVCBuilding() ? Vec2{-60, 50} : Vec2();
}

// Objects are shown left of the middle, since windows are on the right.
const Vec3 kAside{-640, 0, 0};

// The object in focus. Only this one can release it.
Ref<FieldObject> focused;

// The object in focus may be a record that isn't on the map. Its tile is removed, since it would
// stay there as a second castle.
void ClearFocusAndStrayTile() {
  auto old = std::exchange(focused, nullptr);
  if (old && Grid::GetMap(old->_id) != old) old->RemoveTile();
}

void ShowMarchTaskPanel(bool visible) {
  if (auto tasks = PanelFieldTask::instance) tasks->SetVisible(visible);
}

}  // namespace

void FieldObject::Focus() {
  auto map = FieldControl::instance;
  const bool elsewhere = focused && focused.get() != this;
  if (elsewhere) ClearFocusAndStrayTile();
  if (!tile && GameMap::instance && IsVisible()) {
    tile = GameMap::instance->GetTile(code);  // a new one, even if this frame's limit is reached
    UpdateTile();
  }
  if (!map) return;
  if (!tile) {  // nothing to show there: releases the last focus
    if (elsewhere) map->MoveAndZoom(map->origin, Grid::beforeZoom, 0.2f, false);
    return;
  }
  ShowMarchTaskPanel(false);
  // Not the page's current position, which may still be returning from another object.
  map->origin = -Grid::pos * Grid::zoom;
  Grid::beforeZoom = Grid::zoom;
  focused = Ref<FieldObject>(this);
  const float scale = FocusZoom(*this);
  const Vec2 middle = tile->node()->position().xy() + FocusOffset(*this);
  map->MoveAndZoom(Vec3(-middle * scale) + kAside, scale, 0.2f, false);
  tile->RenderTag();
}

void FieldObject::Unfocus() {
  if (focused && focused->_id != _id) return;  // another window has taken the focus
  ShowMarchTaskPanel(true);
  auto map = FieldControl::instance;
  if (!focused) return;
  ClearFocusAndStrayTile();
  if (!map) return;
  map->MoveAndZoom(map->origin, Grid::beforeZoom, 0.2f, false);
  if (tile) tile->RenderTag();
}

void FieldObject::ZoomFocus() {
  auto map = FieldControl::instance;
  if (!map) return;
  map->SetZoom(kAside, Grid::zoom, FocusZoom(*this), false);
  if (tile) tile->RenderTag();
}

// --- effects

void FieldObject::Teleport() {
  teleport = false;
  if (tile) tile->ShowTeleport();
}

void FieldObject::Summon() {
  summon = false;
  if (tile) tile->ShowSummon();
}

void FieldObject::Debuff(int which) {
  if (tile) tile->ShowDebuff(which);
}

void FieldObject::ActiveSkill(int skillCode, int skillLv) {
  if (tile) tile->ShowActiveSkill(skillCode, skillLv);
}

}  // namespace ostravel
