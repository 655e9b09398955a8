#include "field/field_menu_rules.h"

#include "field/grid.h"
#include "state/city_codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/march_codes.h"
#include "state/march_object.h"

namespace ostravel {
namespace {

using Names = List<std::string>;

bool IsSameId(const std::string& a, const std::string& b) { return !a.empty() && a == b; }

// An object with its relation to the player.
struct Seen {
  const FieldObject& o;
  const Occupied nobody;
  const Occupied& holder = o.occupied ? *o.occupied : nobody;
  const DataManager& data = *Data();
  const KingdomData& kingdom = *data.kingdom;
  const bool visiting = data.isVisitWorld, inBF = data.IsInBF();
  const bool allied = IsSameId(holder.allianceId, kingdom.allianceId);
  const bool sameWorld = holder.worldId != 0 && holder.worldId == kingdom.worldId;

  bool HasOwnTroops() const { return bool(MenuRules::TroopsAt(o)); }
  Names ChooseByOwnTroops(Names withTroops, Names without) const {
    return HasOwnTroops() ? withTroops : without;
  }

  Names CastleButtons() const;
  Names ResourceButtons() const;
  Names ShrineButtons() const;
  Names CouncilButtons() const;
  Names ContestSiteButtons() const;
  Names AllianceBuildingButtons() const;
  Names BattlefieldBuildingButtons() const;
};

Names Seen::CastleButtons() const {
  if (!visiting && o._id == kingdom.fieldObjectId) return {"Emoji", "Profile", "Enter", "Skin"};
  auto choose = [&]() -> Names {
    if (visiting) return {"Profile"};
    if (inBF ? !sameWorld : !allied) return {"Profile", "Battle", "Skill", "Rally", "Spy"};
    if (!allied) return {"Profile"};
    return ChooseByOwnTroops({"Profile", "Return"}, {"Profile", "Support"});
  };
  Names names = choose();
  if (holder.skin != 0) names.Add("SkinInfo");
  return names;
}

Names Seen::ResourceButtons() const {
  if (visiting) return {};
  if (IsSameId(holder.id, kingdom._id)) return {"Emoji", "Return"};
  if (inBF ? sameWorld : allied) return {"Profile"};
  return {"Profile", "Battle", "Spy"};
}

Names Seen::ShrineButtons() const {
  if (visiting) return {"Info"};
  const bool resting = o.IsInShield();
  if (resting && !o.IsOpened()) return {"Info"};
  if (IsSameId(o.param["siege"]["_id"].Str(), kingdom.allianceId))
    return ChooseByOwnTroops({"Info", "Support", "Return", "MedalShop"},
                             {"Info", "Support", "MedalShop"});
  if (resting) return {"Info", "Spy", "MedalShop"};
  return {"Info", "Spy", "Battle", "Rally", "MedalShop"};
}

Names Seen::CouncilButtons() const {
  if (visiting) return {"Info"};
  const bool resting = o.IsInShield();
  if (resting && !o.IsOpened()) return {"Info", "Ruler"};
  if (IsSameId(o.param["siege"]["_id"].Str(), kingdom.allianceId))
    return ChooseByOwnTroops({"Info", "Return", "MedalShop", "Ruler"},
                             {"Info", "Support", "MedalShop", "Ruler"});
  if (resting) return {"Info", "Spy", "MedalShop", "Ruler"};
  return {"Info", "Spy", "Battle", "Rally", "MedalShop", "Ruler"};
}

Names Seen::ContestSiteButtons() const {
  if (visiting) return {"Info"};
  const bool resting = o.IsInShield();
  if (resting && !o.IsOpened()) return {"Info"};
  if (sameWorld) {
    if (HasOwnTroops()) return {"Info", "Support", "Return"};
    if (resting && o.IsBFShrine()) return {"Info", "Support", "MedalShop"};
    return {"Info", "Support"};
  }
  if (resting) return {"Info", "Spy"};
  return {"Info", "Spy", "Battle", "Rally"};
}

Names Seen::AllianceBuildingButtons() const {
  if (visiting || kingdom.allianceId.empty()) return {"Info"};
  if (allied) return ChooseByOwnTroops({"Info", "Return"}, {"Info", "Support"});
  return {"Info", "Spy", "Battle", "Rally"};
}

Names Seen::BattlefieldBuildingButtons() const {
  if (visiting) return {"Info"};
  if (o.GetSiegeWorld() == kingdom.worldId)
    return ChooseByOwnTroops({"Info", "Return"}, {"Info", "Support"});
  if (o.IsBFBuilding1()) return {"Info", "Spy", "Battle", "Rally"};
  return {"Info", "Spy", "Battle"};
}

}  // namespace

Ref<TaskData> MenuRules::TroopsAt(const FieldObject& o) {
  using Code = Consts::TaskCode;
  for (auto& task : Data()->fieldTasks)
    if ((task->code == Code::support || task->code == Code::build_alliance_building) &&
        IsSameId(task->param["foId"].Str(), o._id))
      return task;
  return nullptr;
}

// An object may belong to several kinds: special ones come first.
List<std::string> MenuRules::ButtonsFor(const FieldObject& o) {
  const Seen seen{o, {}};
  if (o.IsKingdom()) return seen.CastleButtons();
  if (o.IsResource() || o.IsAllianceResource()) return seen.ResourceButtons();
  if (o.IsMagdar()) return seen.visiting ? Names{} : Names{"Monster", "Rally"};
  if (o.IsMonster() || o.IsRareMonster()) return {};
  if (o.IsCharm()) return seen.visiting ? Names{} : Names{"Harvest"};
  if (o.IsBFShrine() || o.IsCVCBuilding()) return seen.ContestSiteButtons();
  if (o.IsShrine()) return seen.ShrineButtons();
  if (o.IsParliament()) return seen.CouncilButtons();
  if (o.IsAllianceBuilding()) return seen.AllianceBuildingButtons();
  if (o.IsMonsterFortress()) return seen.visiting ? Names{} : Names{"Info", "MonsterInvasion"};
  if (o.IsBFBuilding()) return seen.BattlefieldBuildingButtons();
  return seen.visiting ? Names{"Info"} : Names{"Info", "Battle"};
}

List<std::string> MenuRules::ButtonsFor(const MarchObject& m) {
  auto& kingdom = *Data()->kingdom;
  if (m.kingdomId == kingdom._id)
    return m.isRally ? Names{"Emoji", "Info"} : Names{"Emoji", "Info", "Accel"};
  const bool allied = IsSameId(m.allianceId, kingdom.allianceId);
  if (!allied && m.marchType == Consts::MarchType::monster_invade) return {};
  return {"Info"};
}

Vec2 MenuRules::MenuOffset(const FieldObject& o) {
  constexpr Vec2 kGate{70, -50};
  if (o.IsCVCGate()) return Grid::SHRINE_MENU_OFFSET + kGate;
  if (o.IsShrine() || o.IsParliament() || o.IsCVCBuilding()) return Grid::SHRINE_MENU_OFFSET;
  if (o.size() == 2) return Grid::KINGDOM_MENU_OFFSET;
  return {};
}

float MenuRules::HeaderHeightAboveObject(const FieldObject* o) {
  if (!o) return kLowestHeader;
  if (o->IsKingdom() || o->IsMonsterFortress()) return 256;
  if (o->IsShrine()) return 456;
  if (o->IsParliament()) return 506;
  if (o->IsAllianceBuilding1() || o->IsBFBuilding1()) return 306;
  if (o->IsAllianceBuilding() || o->IsBFBuilding()) return 200;
  if (o->IsCVCGate()) return 315;
  if (o->IsCVCFortress()) return 282;
  if (o->IsCVCAncientTemple()) return 350;
  return kLowestHeader;
}

}  // namespace ostravel
