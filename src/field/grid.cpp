#include "field/grid.h"

#include <algorithm>

#include "state/codes.h"
#include "state/contest_records.h"
#include "state/data_manager.h"

namespace ostravel {

int Grid::MAP_SIZE = 2048;
int Grid::ZW = 32;
int Grid::ZH = 32;
int Grid::ZN = 64;
std::map<int, Ref<FieldObject>> Grid::foIndexMap;
std::map<std::string, Ref<FieldObject>> Grid::foIdMap;
std::map<std::string, Ref<MarchObject>> Grid::marchIdMap;
List<int> Grid::enterZones, Grid::leaveZones;
Event<> Grid::OnCenterChanged, Grid::OnZoneChanged;
Vec2 Grid::center{-1000, -1000}, Grid::zone{-1, -1};

void Grid::Reset() {
  zone = {-1, -1};
  center = {-1000, -1000};
}

void Grid::Clear() {
  foIndexMap.clear();
  foIdMap.clear();
  marchIdMap.clear();
  enterZones.clear();
  leaveZones.clear();
  zone = center = {-100, -100};
}

void Grid::InitMapSize(int size) {
  if (size <= 0) return;
  MAP_SIZE = size;
  ZN = (size == 2000 ? 2048 : size) / ZH;
}

void Grid::SetCenter(int x, int y) {
  Vec2 cell{float(x), float(y)};
  if (cell == center) return;
  center = cell;
  RenderTiles();
  OnCenterChanged();
  Vec2 now{float(std::clamp(x / ZW, 0, 64)), float(std::clamp(y / ZH, 0, 64))};
  if (now == zone) return;
  zone = now;
  List<int> around;
  for (int row = -1; row <= 1; row++)
    for (int column = -1; column <= 1; column++) {
      int zx = int(now.x) + column, zy = int(now.y) + row;
      if (zx >= 0 && zy >= 0 && zx < ZN && zy < ZN) around.Add(zx + zy * ZN);
    }
  leaveZones.clear();
  for (int old : enterZones)
    if (!around.Contains(old)) leaveZones.Add(old);
  enterZones = around;
  OnZoneChanged();
}

int Grid::SizeOf(int code) {
  using Fo = Consts::FoCode;
  if (code == Fo::parliament || code == Fo::bf_shrine_1 || code == Fo::cvc_ancient_temple) return 9;
  if (Fo::IsShrine(code) || Fo::IsCvCFortress(code)) return 7;
  if (Fo::IsKingdom(code) || Fo::IsAllianceBuilding1(code) || Fo::IsBFBuilding1(code) ||
      Fo::IsMonsterFortress(code) || Fo::IsCvCGate(code))
    return 2;
  return 1;
}

void Grid::SetMap(const Ref<FieldObject>& fo) {
  foIdMap[fo->_id] = fo;
  int size = SizeOf(fo->code), half = size > 2 ? size / 2 : 0;
  for (int dy = 0; dy < size; dy++)
    for (int dx = 0; dx < size; dx++)
      foIndexMap[GetIndex(fo->loc.Get(1) + dx - half, fo->loc.Get(2) + dy - half)] = fo;
}

void Grid::RemoveMap(const Ref<FieldObject>& fo) {
  if (Consts::FoCode::IsMonsterFortress(fo->code)) return;
  foIdMap.erase(fo->_id);
  std::erase_if(foIndexMap, [&](const auto& cell) { return cell.second == fo; });
}

Ref<FieldObject> Grid::GetObject(const std::string& id) {
  auto it = foIdMap.find(id);
  return it == foIdMap.end() ? nullptr : it->second;
}

int Grid::CodeAt(int x, int y) {
  auto it = foIndexMap.find(GetIndex(x, y));
  return it == foIndexMap.end() ? 0 : it->second->code;
}

void Grid::SetMarch(const Ref<MarchObject>& mo) {
  bool over = mo->endTime && mo->endTime < DataManager::instance->GetServerTime();
  if (over && !marchIdMap.count(mo->_id)) return;
  marchIdMap[mo->_id] = mo;
}

void Grid::RenderTiles() {}

}  // namespace ostravel
