#include "state/field_object.h"

#include "services/core.h"
#include "state/data_manager.h"
#include "state/field_codes.h"
#include "state/resource_manager.h"

namespace ostravel {

FIELDS(Occupied, Root, id, name, allianceId, allianceTag, allianceFlag, moId, started, ended,
       shield, targetValue, skin, skinGrade, titleCode, worldId, isWorking, skinEnchantLevel)
FIELDS(OpenTime, Root, started, ended)
FIELDS(FieldObject, Root, _id, code, level, loc, state, occupied, param, fireType, distance,
       teleport, summon, overlap, debuff, expired)

using Fo = Consts::FoCode;

FieldObject::FieldObject(int x, int y)
    : loc{0, x, y}, occupied(Make<Occupied>()), param(Json::Object()) {}

void FieldObject::Update(const Ref<FieldObject>& fo) {
  code = fo->code;
  level = fo->level;
  loc = fo->loc;
  state = fo->state;
  occupied = fo->occupied;
  param = fo->param;
  fireType = fo->fireType;
  distance = fo->distance;
}

// --- kind

bool FieldObject::IsKingdom() const { return Fo::IsKingdom(code); }
bool FieldObject::IsResource() const { return Fo::IsResource(code); }
bool FieldObject::IsAllianceResource() const { return Fo::IsAllianceResource(code); }
bool FieldObject::IsMonster() const { return Fo::IsMonster(code); }
bool FieldObject::IsMagdar() const { return Fo::IsMagdar(code); }
bool FieldObject::IsRareMonster() const { return Fo::IsRareMonster(code); }
bool FieldObject::IsCharm() const { return Fo::IsCharm(code); }
bool FieldObject::IsParliament() const { return Fo::IsParliament(code) || code == Fo::bf_shrine_1; }
bool FieldObject::IsShrine() const { return Fo::IsShrine(code); }
bool FieldObject::IsShrine1() const { return Fo::IsShrine1(code); }
bool FieldObject::IsShrine2() const { return Fo::IsShrine2(code); }
bool FieldObject::IsShrine3() const { return Fo::IsShrine3(code); }
bool FieldObject::IsBFShrine() const { return Fo::IsBFShrine(code); }
bool FieldObject::IsCVCGate() const { return Fo::IsCvCGate(code); }
bool FieldObject::IsCVCFortress() const { return Fo::IsCvCFortress(code); }
bool FieldObject::IsCVCAncientTemple() const { return Fo::IsCVCAncientTemple(code); }
bool FieldObject::IsCVCBuilding() const {
  return IsCVCAncientTemple() || IsCVCFortress() || IsCVCGate();
}
bool FieldObject::IsAllianceBuilding() const { return Fo::IsAllianceBuilding(code); }
bool FieldObject::IsAllianceBuilding1() const { return Fo::IsAllianceBuilding1(code); }
bool FieldObject::IsAllianceBuilding2() const { return Fo::IsAllianceBuilding2(code); }
bool FieldObject::IsAllianceBuilding3() const { return Fo::IsAllianceBuilding3(code); }
bool FieldObject::IsBFBuilding() const { return Fo::IsBFBuilding(code); }
bool FieldObject::IsBFBuilding1() const { return Fo::IsBFBuilding1(code); }
bool FieldObject::IsBFBuilding2() const { return Fo::IsBFBuilding2(code); }
bool FieldObject::IsMonsterFortress() const { return Fo::IsMonsterFortress(code); }
bool FieldObject::IsHidable() const { return IsResource() || (IsMonster() && !Fo::IsSummon(code)); }

int FieldObject::size() const {
  if (IsParliament() || IsCVCAncientTemple()) return 9;
  if (IsShrine() || IsCVCFortress()) return 7;
  if (IsKingdom() || IsAllianceBuilding1() || IsBFBuilding1() || IsMonsterFortress() || IsCVCGate())
    return 2;
  return 1;
}

bool FieldObject::Covers(int cellX, int cellY) const {
  const int left = x() - (size() - 1) / 2, bottom = y() - (size() - 1) / 2;
  return cellX >= left && cellY >= bottom && cellX < left + size() && cellY < bottom + size();
}

// --- state

bool FieldObject::IsOccupied() const {
  return occupied && (!occupied->id.empty() || occupied->isWorking);
}

bool FieldObject::IsOpened() const { return param.Has("shield"); }

bool FieldObject::IsInShield() const {
  if (!IsShrine() && !IsParliament() && !IsCVCBuilding()) return false;
  const Json shield = param["shield"];
  if (!shield["started"]) return true;
  // Seconds that are left until a date; the current second isn't counted.
  auto left = [&](const char* when) { return Data()->GetRemainSec(shield[when].Str()) + 1; };
  return left("started") >= 0 || (shield["ended"] && left("ended") <= 0);
}

int FieldObject::GetSiegeWorld() const { return param["building"]["siege"]["worldId"].Int(); }

std::string FieldObject::name() const {
  return Core::res()->GetFieldObjectName(const_cast<FieldObject*>(this));
}

std::string FieldObject::axis() const {
  return "(C:" + std::to_string(loc[0]) + " X:" + std::to_string(x()) +
         " Y:" + std::to_string(y()) + ")";
}

std::string FieldObject::pos() const {
  return "X:" + std::to_string(x()) + " Y:" + std::to_string(y());
}

}  // namespace ostravel
