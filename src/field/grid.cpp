#include "field/grid.h"

#include <algorithm>
#include <cmath>

#include "engine/draw/screen.h"
#include "field/field_control.h"
#include "field/field_map.h"
#include "field/field_menu.h"
#include "field/game_map.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/march_object.h"

namespace ostravel {

float Grid::zoom = 1;
float Grid::beforeZoom = 1;
int Grid::MAP_SIZE = 2048;
int Grid::ZN = 64;
int Grid::zone = -1;
int Grid::zoneX = -1;
int Grid::zoneY = -1;
int Grid::centerZone = 0;
Event<> Grid::OnCenterChanged, Grid::OnZoneChanged;
List<int> Grid::zones, Grid::enterZones, Grid::leaveZones;
Vec2 Grid::center{-1000, -1000};
Vec3 Grid::pos;
Bound Grid::bound, Grid::gbound;
std::unordered_map<int, Ref<FieldObject>> Grid::foIndexMap;
std::map<std::string, Ref<FieldObject>> Grid::foIdMap;
std::map<std::string, Ref<MarchObject>> Grid::marchIdMap;

bool Bound::IsIn(float x, float y, float ex) const {
  return x > l - ex && x < r + ex && y > b - ex && y < t + ex;
}

// --- geometry

// Rounds halves to the even neighbour.
Vec2 Grid::GetGrid(Vec2 pos) { return {std::nearbyint(pos.x / GW), std::nearbyint(pos.y / GH)}; }

// Places that players share may be outside the map.
Vec2 Grid::ClampToMap(Vec2 cell) {
  const auto end = float(MAP_SIZE - 1);
  return {std::clamp(cell.x, 0.f, end), std::clamp(cell.y, 0.f, end)};
}

Vec2 Grid::GetDiffGrid(Vec2 pos) {
  if (GH - std::abs(pos.x) > std::abs(pos.y)) return {};
  return {pos.x < 0 ? -1.f : 1.f, pos.y < 0 ? -1.f : 1.f};
}

void Grid::InitMapSize(int mapSize) {
  constexpr int kLargest = 1 << 15;  // limits the number of cells
  if (mapSize < ZH || mapSize > kLargest) return;
  MAP_SIZE = mapSize;
  ZN = (mapSize == 2000 ? 2048 : mapSize) / ZH;
  const float margin = 256;
  FieldControl::DRAG_MIN = {margin - GW * float(mapSize), margin - GH * float(mapSize), 0};
}

float Grid::GetDistance(const List<int>& fromLoc, const List<int>& toLoc) {
  if (fromLoc.Get(0) != toLoc.Get(0)) return -1;
  float x = float(toLoc.Get(1)) - float(fromLoc.Get(1)),
        y = float(toLoc.Get(2)) - float(fromLoc.Get(2));
  return std::ceil(std::sqrt(x * x + y * y));
}

int Grid::GetZoneFromLoc(int x, int y) {
  if (x < 0 || y < 0 || x >= MAP_SIZE || y >= MAP_SIZE) return -1;
  return x / ZW + y / ZH * ZN;
}

List<int> Grid::GetZoneListInRoute(const List<int>& fromLoc, const List<int>& toLoc) {
  List<int> zones;
  auto add = [&](int zone) {
    for (int row = -1; row <= 1; row++)
      for (int column = -1; column <= 0; column++) zones.Add(zone + ZN * row + column);
  };
  // Limits the loop to the map's surroundings.
  auto at = [](int cell) { return std::clamp(cell, -MAP_SIZE, 2 * MAP_SIZE); };
  int x0 = at(fromLoc.Get(1)), y0 = at(fromLoc.Get(2)), x1 = at(toLoc.Get(1)),
      y1 = at(toLoc.Get(2));
  float distance = std::min(GetDistance(fromLoc, toLoc), 5.f * float(MAP_SIZE));
  if (distance <= 0) {
    add(GetZoneFromLoc(x0, y0));
    return zones;
  }
  double angle = std::atan2(y1 - y0, x1 - x0);
  int last = -1;
  for (int s = 0; float(s) <= distance; s++) {
    int x = x0, y = y0;
    if (x0 == x1) {
      y += y1 > y0 ? s : -s;
    } else {
      x += int(std::floor(s * std::cos(angle)));
      y += int(std::floor(s * std::sin(angle)));
    }
    int zone = GetZoneFromLoc(x, y);
    if (zone == -1 || zone == last) continue;
    add(zone);
    last = zone;
  }
  return zones;
}

// --- view

void Grid::SetPos(Vec3 p) {
  pos = p;
  UpdateBound();
  Vec2 cell = GetGrid(pos.xy());
  SetCenter(int(cell.x), int(cell.y));
}

void Grid::UpdateBound() {
  const float w = Screen::Units().x / 2 / zoom, h = Screen::Units().y / 2 / zoom;
  bound = {pos.x - w, pos.x + w, pos.y + h, pos.y - h};
  gbound = {std::nearbyint(bound.l / GW), std::nearbyint(bound.r / GW),
            std::nearbyint(bound.t / GH), std::nearbyint(bound.b / GH)};
}

void Grid::SetCenter(int x, int y) {
  const Vec2 cell{float(x), float(y)};
  if (cell == center) return;
  center = cell;
  RenderTiles();
  OnCenterChanged();
  const int column = std::clamp(x / ZW, 0, 64), row = std::clamp(y / ZH, 0, 64);
  if (column == zoneX && row == zoneY) return;
  zoneX = column;
  zoneY = row;
  zone = zoneX + ZN * zoneY;
  ComputeZone();
  OnZoneChanged();
}

void Grid::ComputeZone() {
  List<int> around;
  for (int x = zoneX - 1; x <= zoneX + 1; x++)
    for (int y = zoneY - 1; y <= zoneY + 1; y++) {
      if (x < 0 || y < 0 || x >= ZN || y >= ZN) continue;
      around.Add(x + ZN * y);
      if (x == zoneX && y == zoneY) centerZone = x + ZN * y;
    }
  leaveZones.clear();
  for (int old : zones)
    if (!around.Contains(old)) leaveZones.Add(old);
  enterZones = zones = around;
}

// An object that can't be rendered is skipped.
void Grid::RenderTiles() {
  if (!GameMap::instance) return;
  List<Ref<FieldObject>> broken;
  for (auto& [id, fo] : foIdMap)
    if (!Guarded("map object", [&fo = fo] { fo->Render(); })) broken.Add(fo);
  for (auto& fo : broken) {
    SetIndexMap(fo, false);
    fo->RemoveTile();
    foIdMap.erase(fo->_id);
  }
  if (FieldMap::instance) FieldMap::instance->ScheduleVegetationUpdate();  // trees make room
}

// --- objects on cells

void Grid::SetMap(const Ref<FieldObject>& obj) {
  obj->index();            // throws if the object has no place, before anything changes
  SetFieldObjectMap(obj);  // an old record of the same object frees its cells first
  SetIndexMap(obj, true);
}

// Castles and buildings always occupy their anchor cell; fields and monsters are hidden by them.
void Grid::SetIndexMap(const Ref<FieldObject>& obj, bool isCreate) {
  for (int cell : std::exchange(obj->cells, {})) {
    auto taken = foIndexMap.find(cell);
    if (taken != foIndexMap.end() && taken->second == obj) foIndexMap.erase(taken);
  }
  if (!isCreate) return;
  const int size = obj->size(), half = (size - 1) / 2, anchor = obj->index();
  for (int x = obj->x() - half; x < obj->x() - half + size; x++)
    for (int y = obj->y() - half; y < obj->y() - half + size; y++) {
      if (!IsOnMap(x, y)) continue;
      const int cell = GetIndex(x, y);
      auto& held = foIndexMap[cell];
      const bool strong = !obj->IsHidable() && cell == anchor;
      if (held && !strong && !held->IsHidable()) continue;
      held = obj;
      obj->cells.Add(cell);
    }
}

void Grid::SetFieldObjectMap(const Ref<FieldObject>& obj) {
  constexpr int kEdge = 2000;  // cells; what is beyond is scenery
  if (Data()->IsInCVC() && (obj->x() > kEdge || obj->y() > kEdge)) return;
  auto& known = foIdMap[obj->_id];
  if (known && known != obj) {
    // The object has a new record: removes the old one.
    SetIndexMap(known, false);
    known->RemoveTile();
  }
  known = obj;
}

bool Grid::HasMap(const Ref<FieldObject>& obj) { return foIdMap.contains(obj->_id); }

void Grid::RemoveMap(const Ref<FieldObject>& obj) {
  if (FieldMenu::instance) FieldMenu::instance->HideFor(obj->_id);
  obj->RemoveTile();
  foIdMap.erase(obj->_id);
  SetIndexMap(obj, false);
}

Ref<FieldObject> Grid::GetMap(const std::string& foId) {
  auto it = foIdMap.find(foId);
  return it == foIdMap.end() ? nullptr : it->second;
}

Ref<FieldObject> Grid::FindAt(int x, int y) {
  auto it = IsOnMap(x, y) ? foIndexMap.find(GetIndex(x, y)) : foIndexMap.end();
  return it != foIndexMap.end() && it->second->Covers(x, y) ? it->second : nullptr;
}

Ref<FieldObject> Grid::GetMap(int x, int y) {
  auto found = FindAt(x, y);
  return found ? found : Make<FieldObject>(x, y);
}

Ptr<LabelTile> Grid::GetTileByIndex(int index) {
  auto it = foIndexMap.find(index);
  return it == foIndexMap.end() ? nullptr : it->second->tile;
}

Ptr<LabelTile> Grid::GetTileById(const std::string& id) {
  auto fo = GetMap(id);
  return fo ? fo->tile : nullptr;
}

Ptr<LabelTile> Grid::GetTileByGrid(int x, int y) {
  auto found = FindAt(x, y);
  return found ? found->tile : nullptr;
}

// --- between worlds

void Grid::Reset() {
  zoom = beforeZoom = 1;
  zoneX = zoneY = -1;
  center = {-1000, -1000};
  pos = {};
}

void Grid::ClearTiles() {
  for (auto& [id, march] : marchIdMap) march->RemoveView();
  for (auto& [id, fo] : foIdMap) fo->RemoveTile();
}

void Grid::Clear() {
  // The menu may be about an object that is being removed.
  if (FieldMenu::instance) FieldMenu::instance->Hide();
  ClearTiles();
  foIdMap.clear();
  foIndexMap.clear();
  marchIdMap.clear();
  enterZones.clear();
  leaveZones.clear();
  zones.clear();
  zoneX = zoneY = -100;
  center = {-100, -100};
}

}  // namespace ostravel
