#include "field/game_map.h"

#include "field/grid.h"
#include "field/socket_io_field.h"
#include "services/core.h"
#include "state/field_codes.h"
#include "state/field_object.h"
#include "state/march_object.h"
#include "state/resource_manager.h"
#include "ui/ui_app.h"

namespace ostravel {

FIELDS(GameMap, Root)

Ptr<GameMap> GameMap::instance;

void GameMap::Wake() { instance = this; }

void GameMap::Start() {
  Grid::OnZoneChanged.Add(Handler(this, &GameMap::UpdateZone));
  Grid::RenderTiles();
}

void GameMap::OnDestroy() {
  Grid::ClearTiles();
  if (instance == Ptr<GameMap>(this)) instance = nullptr;
}

// --- zones

void GameMap::UpdateZone() {
  auto channel = SocketIOField::instance();
  channel->LeaveZones(Grid::leaveZones);
  for (int zone : Grid::leaveZones) RemoveZone(zone);
  CheckMarchRemove();
  channel->EnterZones(Grid::enterZones);
}

// An object belongs to the zone of its anchor cell, even if it reaches into others.
void GameMap::RemoveZone(int zone) {
  const auto known = Grid::foIdMap;
  for (const auto& [id, fo] : known)
    if (Grid::GetZoneFromLoc(fo->x(), fo->y()) == zone) Grid::RemoveMap(fo);
}

void GameMap::CheckMarchRemove() {
  List<Ref<MarchObject>> gone;
  for (auto& [id, march] : Grid::marchIdMap)
    if (march->IsLeaveZone()) gone.Add(march);
  for (auto& march : gone) march->Leave();
}

// --- tiles

std::string GameMap::GetTileType(int code) {
  using Fo = Consts::FoCode;
  if (Fo::IsMonster(code) || Fo::IsRareMonster(code)) return "MonsterTile";
  if (Fo::IsResource(code) || Fo::IsAllianceResource(code)) return "ResourceTile";
  if (Fo::IsKingdom(code)) return "KingdomTile";
  if (Fo::IsCharm(code)) return "CharmTile";
  if (code == Fo::cvc_ancient_temple || code == Fo::bf_shrine_1) return "ParliamentTile";
  if (Fo::IsShrine(code) || Fo::IsCvCFortress(code)) return "ShrineTile";
  if (code == Fo::parliament) return "ParliamentTile";
  if (Fo::IsAllianceBuilding(code)) return "AllyBuildingTile";
  if (Fo::IsBFBuilding(code)) return "BFBuildingTile";
  if (Fo::IsMonsterFortress(code)) return "MonsterFortressTile";
  if (Fo::IsCvCGate(code)) return "GateTile";
  return "";
}

Ptr<LabelTile> GameMap::GetTile(int type) {
  auto& idle = factory[type];
  while (!idle.empty()) {
    auto tile = idle.front();
    idle.erase(idle.begin());
    if (tile) return tile;
  }
  return CreateTile(type);
}

// Limits how many tiles are created in a frame: a zone brings hundreds of objects, and must not
// block the game.
Ptr<LabelTile> GameMap::GetTileWithinFrameLimit(int type) {
  const int most = UIApp::instance && UIApp::instance->clouding ? 24 : 8;  // a frame
  const auto idle = factory.find(type);
  if (idle != factory.end() && !idle->second.empty()) return GetTile(type);
  if (made >= most) {
    wanted = true;
    return nullptr;
  }
  auto tile = GetTile(type);
  if (tile) made++;
  return tile;
}

void GameMap::LateFrame() {
  made = 0;
  if (std::exchange(wanted, false)) Grid::RenderTiles();
}

Ptr<LabelTile> GameMap::CreateTile(int type) {
  const std::string name = GetTileType(type);
  if (name.empty() || !Core::res()->HasPrefab(name)) return nullptr;
  Ptr<Node> object = Core::res()->Instant(name, Ptr<Node>(node()));
  object->SetScale(1);
  Ptr<LabelTile> tile = object->Get<LabelTile>();
  tile->code = type;
  tile->SetCode(type);
  object->SetActive(false);
  return tile;
}

// Returns a tile to the pool for which it was created: its object's code may have changed.
void GameMap::Release(const Ptr<LabelTile>& t) {
  if (!t) return;
  factory[t->code].Add(t);
  t->SetActive(false);
}

void GameMap::Clear() {
  factory.clear();
  while (node()->ChildCount()) node()->Child(0)->DestroyNow();
}

}  // namespace ostravel
