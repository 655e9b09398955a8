#include "social/mail_parts_spy.h"

#include "march/node_march_troop.h"
#include "services/common.h"
#include "services/core.h"
#include "services/punctuation.h"
#include "services/utilities.h"
#include "social/mail_parts_battle.h"
#include "state/alliance_records.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/resource_manager.h"
#include "state/worlds.h"

namespace ostravel {

FIELDS(PanelMailSpy, PanelMailPart, user, txtDurability, txtAttack, txtDefense)
FIELDS(PanelMailSpyTroopsInfo, PanelMailPart, txtTroopTitle, txtEnemyTotal, lstEnemyTroops)
FIELDS(PanelMailSpyBoosts, PanelMailPart, lstBoosts)
FIELDS(PanelMailSpyFieldResource, PanelMailPart, user, resource)
FIELDS(PanelMailSpyTitle, PanelMailPart, txtLocation, txtLeaderName, txtLeaderPower,
       txtAllianceName, txtPower, txtWorldName, nodeLeaderProfile, nodeFlag, imgWorld, goLeader,
       goNoLeader, goWorld, goNoWorld)
FIELDS(PanelMailSpyShrineTitle, PanelMailSpyTitle, imgShrine, txtShrineNameInLeader,
       txtShrineNameInNoLeader, txtWorldPower, goInSiege, goNotSiege)
FIELDS(PanelMailSpyBuildingTitle, PanelMailSpyTitle, imgBuilding, txtBuildingNameInLeader,
       txtBuildingNameInNoLeader, goAlliance)

// --- a kingdom

void PanelMailSpy::Render() {
  const auto kingdom = data->kingdom;
  SetActive(bool(kingdom));
  if (!kingdom) return;
  user->Render(this, kingdom);
  const auto wall = kingdom->wall;
  if (!wall) {
    for (const auto& text : {txtDurability, txtAttack, txtDefense})
      SetText(text, Common::GetI2Text("Unknown"));
    return;
  }
  SetText(txtDurability, Common::ConvertCommaNumber(wall->durability) + " / " +
                             Common::ConvertCommaNumber(wall->maxDurability));
  SetText(txtAttack, "+ " + punctuation::Percent(wall->atkBuf * 100, "F1"));
  SetText(txtDefense, "+ " + punctuation::Percent(wall->defBuf * 100, "F1"));
}

void PanelMailSpyTroopsInfo::Show(const char* title, const List<Ref<TroopsData>>& troops,
                                  int64_t total) {
  for (const auto& troop : troops) troop->select = troop->amount;
  SetText(txtTroopTitle, Common::GetI2Text(title));
  lstEnemyTroops->Set(troops);
  HideOwnBonusesInTooltips(lstEnemyTroops);
  SetText(txtEnemyTotal, punctuation::Labeled(Common::GetI2Text("TROOPS_TOTAL"),
                                              Common::ConvertCommaNumber(total)));
}

// The scouts know the total, but not all kinds of troops.
void PanelMailSpyTroopsInfo::Render() {
  if (!data->guardians.empty()) {
    int64_t total = 0;
    for (const auto& guardian : data->guardians) total += guardian->amount;
    return Show("shrine guardians", data->guardians, total);
  }
  const auto seen = data->troops.Get(0).Get(0);
  SetActive(bool(seen));
  if (!seen) return;
  Show("TROOPS INFO", seen->troops, seen->numTotal);
  // Hides the frame if there is nobody.
  SetVisible(lstEnemyTroops, !seen->troops.empty() || !data->dragos.empty() || data->drago);
  ShowDragons(lstEnemyTroops, data->dragos, data->drago);
}

void PanelMailSpyBoosts::Render() {
  const auto boosts = data->boosts.Get(0);
  SetActive(!boosts.empty());
  lstBoosts[0]->Set(BoostRowsOfOneSide(boosts));
}

void PanelMailSpyFieldResource::Render() {
  user->Render(this, data->kingdom);
  resource->Render(this, data->fo);
}

// --- contested sites

void PanelMailSpyTitle::Start() {
  AddClick(txtLocation->node(), [this] { GoToLocation(GetLocation()); });
}

void PanelMailSpyTitle::ShowHolder(const Ref<AllianceData>& holder, int64_t power) {
  if (holder) nodeFlag->Set(holder->flag, holder->_id);
  SetText(txtAllianceName, holder ? holder->name : "");
  SetText(txtPower, Common::ConvertCommaNumber(power));
}

void PanelMailSpyTitle::ShowGarrisonLeader(const Ref<MailKingdomData>& leader) {
  SetVisible(goLeader, bool(leader));
  SetVisible(goNoLeader, !leader);
  if (!leader) return;
  SetText(txtLeaderName, leader->GetName());
  SetText(txtLeaderPower, Common::ConvertCommaNumber(leader->power));
  nodeLeaderProfile->SetData(leader->faceCode, leader->_id, false);
}

List<int> PanelMailSpyShrineTitle::GetLocation() const { return data->shrine->fo->loc; }

void PanelMailSpyShrineTitle::Render() {
  const auto shrine = data->shrine;
  SetActive(shrine && shrine->fo);
  if (!shrine || !shrine->fo) return;
  const std::string name = Common::GetI2Text("shrine_" + std::to_string(shrine->code));
  SetText(txtLocation, StringUtil::Loc2XY(GetLocation()));
  SetText(txtShrineNameInLeader, name);
  SetText(txtShrineNameInNoLeader, name);
  SetImage(imgShrine, Core::res()->GetShrineSpr(shrine->fo->code));

  const auto holder = shrine->siege;
  const bool held = holder && (!data->isBF || holder->worldId != 0);
  SetVisible(goInSiege, held && !data->isBF);
  SetVisible(goNotSiege, !held && !data->isBF);
  SetVisible(goWorld, held && data->isBF);
  SetVisible(goNoWorld, !held && data->isBF);
  if (held) ShowHolder(holder, shrine->power);
  if (held) SetText(txtWorldName, Common::GetI2Text("continent_name", holder->worldId));
  const bool ofContinent = held && holder->_id.empty();
  SetVisible(nodeFlag, held && !ofContinent);
  SetVisible(imgWorld, ofContinent);
  if (ofContinent) SetImage(imgWorld, Worlds::OwnOrForeignEmblem(holder->worldId));
  SetText(txtWorldPower, Common::ConvertCommaNumber(shrine->power));
  ShowGarrisonLeader(held ? data->leaderKingdom : nullptr);
}

List<int> PanelMailSpyBuildingTitle::GetLocation() const { return data->building->building->loc; }

void PanelMailSpyBuildingTitle::Render() {
  const auto building = data->building;
  SetActive(building && building->building);
  if (!building || !building->building) return;
  const auto site = building->building;
  const std::string name = Common::GetI2Text("fo_" + std::to_string(building->code));
  SetText(txtLocation, StringUtil::Loc2XY(GetLocation()));
  SetText(txtBuildingNameInLeader, name);
  SetText(txtBuildingNameInNoLeader, name);

  const int world = data->isBF && site->siege ? site->siege->worldId : 0;
  const bool free = data->isBF && world == 0;
  SetImage(imgBuilding, Core::res()->GetUIBuildingSpr(building->code, free ? 0 : 2));
  SetVisible(goAlliance, !data->isBF);
  SetVisible(goWorld, world != 0);
  SetVisible(goNoWorld, free);
  if (!data->isBF) ShowHolder(site->alliance, site->power);
  if (world != 0) {
    const int place = Data()->GetBfWorldIdx(world) + 1;
    SetImage(imgWorld, "Image/icon/icon140_continent_0" + std::to_string(place));
    SetText(txtWorldName, Common::GetI2Text("continent_name", world));
  }
  ShowGarrisonLeader(data->leaderKingdom);
}

}  // namespace ostravel
