// The way of a march on the map, and its figures while it is in view.
#include <cmath>
#include <numbers>

#include "field/grid.h"
#include "march/move_map.h"
#include "services/common.h"
#include "services/utilities.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/march_codes.h"
#include "state/march_object.h"

namespace ostravel {

using Type = Consts::MarchType;

// --- the way

Vec2 MarchObject::GetEndOffset() const {
  if (!targetKingdomId.empty()) return Grid::KINGDOM_MOVE_OFFSET;
  if (!targetShrineId.empty()) return Grid::SHRINE_MOVE_OFFSET;
  auto building = targetBuildingId.empty() ? nullptr : Grid::GetMap(targetBuildingId);
  bool large = building && (building->IsAllianceBuilding1() || building->IsBFBuilding1());
  return large ? Grid::BUILDING_MOVE_OFFSET : Vec2();
}

void MarchObject::Compute() {
  if (computed) return;
  computed = true;
  GetMover();
  const float figures = isRally ? RALLY_SIZE : marchType == Type::spy ? SPY_SIZE : NORMAL_SIZE;

  ps = ms = Grid::GetPos(fromLoc.Get(1), fromLoc.Get(2)) + Grid::KINGDOM_MOVE_OFFSET;
  pe = me = Grid::GetPos(toLoc.Get(1), toLoc.Get(2)) + GetEndOffset();
  diff = pe - ps;
  const float length = diff.Length();
  direct = length > 0 ? diff / length : Vec2();

  // The troops start and stop at a distance from the objects.
  const float target = targetShrineId.empty() ? FO_SIZE : SHRINE_SIZE;
  const float before = KINGDOM_SIZE + figures - 100;
  const float after = figures + target - 100 + (HasAttackType() ? 100 : 0);
  if (length - 100 > before + after) {
    ms = ps + direct * before;
    me = pe - direct * after;
  } else {
    me = pe - direct * (after / 2);
  }
  range = me - ms;

  const double up = std::atan2(direct.y, direct.x) * 180 / std::numbers::pi - 90;
  const double turn = std::fmod(up + 360, 360);  // anticlockwise from up
  rotfix = int(std::nearbyint((360 - turn) / 45)) * 45 % 360;
  rot = float(turn <= 180 ? turn : turn - 360);
}

bool MarchObject::IsLineIn() const { return GeoUtil::IsLineIn(ps, pe, Grid::bound.rect()); }

bool MarchObject::IsLeaveZone() {
  if (zoneList.empty()) zoneList = Grid::GetZoneListInRoute(fromLoc, toLoc);
  return std::none_of(Grid::zones.begin(), Grid::zones.end(),
                      [this](int zone) { return zoneList.Contains(zone); });
}

// --- the figures

void MarchObject::Render() {
  Compute();
  const bool seen = IsVisible() && Grid::bound.IsIn(GetPos().xy());
  const auto map = MoveMap::instance;
  if (!view && (!seen || !map || map->HasMadeFiguresThisFrame())) return;
  GetView()->node()->SetActive(seen);
}

Ptr<MarchView> MarchObject::GetView() {
  if (!view && MoveMap::instance) view = MoveMap::instance->GenerateMarch(Ref<MarchObject>(this));
  return view;
}

Ptr<Node> MarchObject::GetOrAddFigures() {
  auto figures = GetView();
  return figures ? figures->node() : nullptr;
}

bool MarchObject::AreFiguresShown() const { return view && view->node()->ActiveInTree(); }

bool MarchObject::IsUnder(Vec2 finger) const {
  return view && view->node()->active() && view->CheckClick(finger);
}

void MarchObject::RemoveView() {
  if (auto old = std::exchange(view, nullptr)) old->Remove();
}

void MarchObject::Remove() {
  RemoveView();
  Grid::marchIdMap.erase(std::string(_id));
}

void MarchObject::Leave() {
  if (kingdomId != Data()->kingdom->_id) Remove();
}

}  // namespace ostravel
