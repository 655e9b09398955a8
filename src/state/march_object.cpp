#include "state/march_object.h"

#include "services/utilities.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/march_codes.h"

namespace ostravel {

FIELDS(MarchObject, Root, _id, kingdomId, allianceId, fromLoc, toLoc, marchType, time, distance,
       troops, kingdom, targetShrineId, targetMonsterId, targetKingdomId, targetBuildingId, isRally,
       useBoost, zoneList, isBF, worldId, state, attackTime, startTime, endTime, param, drago)

using Type = Consts::MarchType;
using State = Consts::MarchState;

bool MarchObject::HasAttackType() const {
  return marchType == Type::battle || marchType == Type::attack_monster ||
         marchType == Type::monster_invade;
}

float MarchObject::flow() const { return Data()->GetFlowMs(startTime); }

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

const std::string& MarchObject::GetMover() {
  mover = isRally                     ? "MarchRally"
          : marchType == Type::gather ? "MarchGathering"
          : marchType == Type::spy    ? "MarchSpy"
                                      : "MarchBattle";
  return mover;
}

// --- now

bool MarchObject::IsAttack() const {
  if (state == State::attack) return true;
  if (attackTime < 1 || flow() >= float(attackTime)) return false;
  return (state == State::returning && HasAttackType()) ||
         (state == State::working && marchType == Type::support);
}

int MarchObject::GetStatus() const {
  if (IsAttack()) return ATTACK_STATUS;
  return state == State::returning ? RETURN_STATUS : MARCH_STATUS;
}

// At the end of its way, a march stays there until the map removes it. A view that follows it
// stays, too.
Vec3 MarchObject::GetPos() const {
  const int status = GetStatus();
  const bool arrived = state == State::working || state == State::rally_joined;
  if (arrived || status == ATTACK_STATUS) return me;
  const float walk = float(time - attackTime);
  const float done = walk > 0 ? MathUtil::Range((flow() - float(attackTime)) / walk, 0.f, 1.f) : 1;
  return status == RETURN_STATUS ? me - range * done : ms + range * done;
}

int MarchObject::GetAllianceType() const {
  auto player = Data()->kingdom;
  if (kingdomId == player->_id) return 0;
  if (!allianceId.empty() && allianceId == player->allianceId) return 1;
  if (isBF && worldId != 0 && worldId == player->worldId) return 1;
  return state == State::march && (marchType == Type::battle || marchType == Type::spy) ? 2 : 3;
}

bool MarchObject::IsTimeout() const { return endTime && Data()->GetRemainSec(endTime) <= 0; }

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

}  // namespace ostravel
