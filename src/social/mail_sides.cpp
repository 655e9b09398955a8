#include "social/mail_sides.h"

#include "services/common.h"
#include "services/core.h"
#include "services/utilities.h"
#include "state/alliance_records.h"
#include "state/contest_records.h"
#include "state/data_manager.h"
#include "state/field_codes.h"
#include "state/field_object.h"
#include "state/resource_manager.h"

namespace ostravel {

FIELDS(PanelMailSide, UI, txtLocation)
FIELDS(PanelMailResourceSide, PanelMailSide, imgResource)
FIELDS(PanelMailMonsterSide, PanelMailSide, imgIcon, txtName, txtPower)
FIELDS(PanelMailInvationMonsterSide, PanelMailSide, txtPower)
FIELDS(PanelMailShrineSide, PanelMailSide, imgShrine, txtName, txtPower, nodeFlag)
FIELDS(PanelMailBuildingSide, PanelMailSide, imgBuilding, imgWorld, txtName, txtPower, nodeFlag)

bool PanelMailSide::ShowAll(bool known) const {
  for (Node* child : std::vector<Node*>(node()->children())) child->SetActive(known);
  return known;
}

void PanelMailSide::ShowLocation(const Ptr<UI>& owner, const List<int>& place) {
  SetText(txtLocation, StringUtil::Loc2XY(place));
  if (loc.empty()) owner->AddClick(txtLocation->node(), [this] { GoToLocation(loc); });
  loc = place;
}

void PanelMailResourceSide::Render(const Ptr<UI>& owner, const Ref<FieldObject>& fo) {
  if (!ShowAll(bool(fo))) return;
  ShowLocation(owner, fo->loc);
  SetImage(imgResource, Core::res()->GetFieldObjectIconSpr(fo->code));
}

void PanelMailMonsterSide::Render(const Ptr<UI>& owner, const Ref<MailMonsterData>& monster) {
  if (!ShowAll(bool(monster))) return;
  ShowLocation(owner, monster->loc);
  SetText(txtName, Common::GetI2Text("fo_" + std::to_string(monster->code)));
  SetText(txtPower, std::to_string(monster->monsterPower()));
  SetImage(imgIcon, Core::res()->GetUITroopSpr(monster->code));
}

void PanelMailInvationMonsterSide::Render(const Ptr<UI>& owner,
                                          const Ref<MailMonsterData>& monster) {
  if (!ShowAll(bool(monster))) return;
  ShowLocation(owner, monster->loc);
  SetText(txtPower, std::to_string(monster->power));
}

void PanelMailShrineSide::Render(const Ptr<UI>& owner, const Ref<ShrineData>& shrine) {
  if (!ShowAll(shrine && shrine->fo)) return;
  const auto holder = shrine->siege;
  const std::string name = Common::GetI2Text("shrine_" + std::to_string(shrine->code));
  ShowLocation(owner, shrine->fo->loc);
  SetImage(imgShrine, Core::res()->GetShrineSpr(shrine->fo->code));
  const bool ofAlliance = holder && !holder->_id.empty();  // a continent has no id
  SetText(txtName, holder ? "[" + holder->tag + "] " + name : name);
  SetText(txtPower, std::to_string(shrine->power));
  SetVisible(nodeFlag, ofAlliance);
  if (ofAlliance) nodeFlag->Set(holder->flag, holder->_id);
}

// Buildings on a battlefield belong to a continent, others to an alliance.
void PanelMailBuildingSide::Render(const Ptr<UI>& owner, const Ref<AllianceBuildingData>& building,
                                   int side) {
  if (!ShowAll(building && building->building)) return;
  const auto site = building->building;
  ShowLocation(owner, site->loc);
  SetText(txtPower, std::to_string(site->power));
  const bool ofContinent = Consts::FoCode::IsBFBuilding(site->code);
  const int world = site->siege ? site->siege->worldId : 0;
  const int look = side == 0 ? 1 : ofContinent && world == 0 ? 0 : 2;
  SetImage(imgBuilding, Core::res()->GetUIBuildingSpr(site->code, look));
  SetVisible(nodeFlag, !ofContinent && site->alliance);
  SetVisible(imgWorld, ofContinent && world != 0);
  if (ofContinent) return ShowContinent(world);
  const std::string name = Common::GetI2Text("building_" + std::to_string(site->code));
  SetText(txtName, site->alliance ? "[" + site->alliance->tag + "] " + name : name);
  if (site->alliance) nodeFlag->Set(site->alliance->flag, site->alliance->_id);
}

void PanelMailBuildingSide::ShowContinent(int holderWorldId) {
  if (holderWorldId == 0) return SetText(txtName, Common::GetI2Text("alliance_building_status_4"));
  SetText(txtName, Common::GetI2Text("continent_name", holderWorldId));
  const int place = Data()->GetBfWorldIdx(holderWorldId) + 1;
  SetImage(imgWorld, "Image/icon/icon140_continent_0" + std::to_string(place));
}

}  // namespace ostravel
