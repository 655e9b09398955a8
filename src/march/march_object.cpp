#include "march/march_object.h"

#include <cmath>
#include <numbers>

#include "field/field_object.h"
#include "field/grid.h"
#include "services/common.h"
#include "services/utilities.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"

namespace ostravel {

FIELDS(MarchObject, Root, _id, kingdomId, allianceId, fromLoc, toLoc, marchType, time, distance,
       troops, kingdom, targetShrineId, targetMonsterId, targetKingdomId, targetBuildingId, isRally,
       useBoost, zoneList, isBF, worldId, state, attackTime, startTime, endTime, param, drago)

using Type = Consts::MarchType;
using State = Consts::MarchState;

namespace {

// Types that strike at the end of their way.
bool Strikes(int type) {
  return type == Type::battle || type == Type::attack_monster || type == Type::monster_invade;
}

}  // namespace

float MarchObject::flow() const { return DataManager::instance->GetFlowMs(startTime); }

void MarchObject::Update(const Ref<MarchObject>& mo) {
  if (mo->state != state || mo->marchType != marchType) computed = false;
  if (mo->fromLoc.Count() >= 3) fromLoc = mo->fromLoc;
  marchType = mo->marchType;
  time = mo->time;
  distance = mo->distance;
  troops = mo->troops;
  kingdom = mo->kingdom;
  targetKingdomId = mo->targetKingdomId;
  targetMonsterId = mo->targetMonsterId;
  targetShrineId = mo->targetShrineId;
  targetBuildingId = mo->targetBuildingId;
  isRally = mo->isRally;
  useBoost = mo->useBoost;
  state = mo->state;
  attackTime = mo->attackTime;
  startTime = mo->startTime;
  endTime = mo->endTime;
  param = mo->param;
  drago = mo->drago;
}

// --- the way

const std::string& MarchObject::GetMover() {
  mover = isRally                     ? "MarchRally"
          : marchType == Type::gather ? "MarchGathering"
          : marchType == Type::spy    ? "MarchSpy"
                                      : "MarchBattle";
  return mover;
}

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

  // The troops keep clear of the castle behind them and of what they meet.
  const float target = targetShrineId.empty() ? FO_SIZE : SHRINE_SIZE;
  const float before = KINGDOM_SIZE + figures - 100;
  const float after = figures + target - 100 + (Strikes(marchType) ? 100 : 0);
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

// --- now

bool MarchObject::IsAttack() const {
  if (state == State::attack) return true;
  if (attackTime < 1 || flow() >= float(attackTime)) return false;
  return (state == State::returning && Strikes(marchType)) ||
         (state == State::working && marchType == Type::support);
}

int MarchObject::GetStatus() const {
  if (IsAttack()) return ATTACK_STATUS;
  return state == State::returning ? RETURN_STATUS : MARCH_STATUS;
}

Vec3 MarchObject::GetPos() const {
  const int status = GetStatus();
  if (status == ATTACK_STATUS) return me;
  const float walk = float(time - attackTime);
  const float done = walk > 0 ? MathUtil::Range((flow() - float(attackTime)) / walk, 0.f, 1.f) : 1;
  return status == RETURN_STATUS ? me - range * done : ms + range * done;
}

int MarchObject::GetAllianceType() const {
  auto player = DataManager::instance->kingdom;
  if (kingdomId == player->_id) return 0;
  if (!allianceId.empty() && allianceId == player->allianceId) return 1;
  if (isBF && worldId != 0 && worldId == player->worldId) return 1;
  return state == State::march && (marchType == Type::battle || marchType == Type::spy) ? 2 : 3;
}

bool MarchObject::IsTimeout() const {
  return endTime && DataManager::instance->GetRemainSec(endTime) <= 0;
}

bool MarchObject::IsEntered() const {
  switch (state) {
    case State::march:
      return (marchType == Type::rally_join || isRally) && IsTimeout();
    case State::working:
      return !IsAttack();
    case State::rally:
    case State::rally_joined:
      return true;
    default:
      return false;
  }
}

bool MarchObject::IsRemoved() const {
  return (state == State::returning && IsTimeout()) || state == State::finished ||
         state == State::cancel || IsEntered();
}

bool MarchObject::IsVisible() const {
  return state == State::march || state == State::returning || IsAttack();
}

bool MarchObject::HasLine() const {
  if (state == State::march) return _id != "TutorialMarch";
  return state == State::returning && flow() > float(attackTime);
}

bool MarchObject::IsLineIn() const { return GeoUtil::IsLineIn(ps, pe, Grid::bound.rect()); }

bool MarchObject::IsLeaveZone() {
  if (zoneList.empty()) zoneList = Common::GetZoneListInRoute(fromLoc, toLoc);
  return std::none_of(Grid::zones.begin(), Grid::zones.end(),
                      [this](int zone) { return zoneList.Contains(zone); });
}

// --- on the map

void MarchObject::Remove() {
  RemoveView();
  Grid::marchIdMap.erase(std::string(_id));
}

void MarchObject::Leave() {
  if (kingdomId != DataManager::instance->kingdom->_id) Remove();
}

}  // namespace ostravel
