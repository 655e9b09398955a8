#include "alliance/popup_alliance_building_info.h"

#include "alliance/node_defense_bonus_info.h"
#include "alliance/pages.h"
#include "alliance/panel_ally_building.h"
#include "engine/data/mapper.h"
#include "field/grid.h"
#include "march/panel_garrison.h"
#include "net/api_field.h"
#include "services/common.h"
#include "services/core.h"
#include "services/utilities.h"
#include "state/alliance_codes.h"
#include "state/alliance_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "ui/onlookers.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupAllianceBuildingInfo, BackPopup, popupBase, objTapLine, panels, txtTitle, imgBuilding,
       txtSiegeAlliance, txtStatus, txtLocation, txtTroopsLimit, lstTerritoryBonus, garrison,
       btnTip)

using Status = Consts::AllianceBuildingStatus;

namespace {

constexpr int kInfo = 0, kGarrison = 1;

}  // namespace

void PopupAllianceBuildingInfo::Start() {
  popupBase->SetChangeTabIdxCB(Handler(this, &PopupAllianceBuildingInfo::ChangeTab));
  SetVisible(objTapLine, false);
  SetVisible(popupBase, false);  // the tabs are hidden while there is only one
  AddClick(btnTip, [this] {
    AllianceSite::ShowBonusTooltip(
        btnTip, data, data ? "Image/icon/icon_build/icon_" + std::to_string(data->code) : "");
  });
  SetText(txtTitle, Common::GetI2Text("fo_" + std::to_string(fo->code)));
  onMap.ConsumeChange(fo->_id);
  Listen("s/field/object/update", &PopupAllianceBuildingInfo::RefetchIfChanged);
  Listen("s/field/object/remove", &PopupAllianceBuildingInfo::RefetchIfNotOnMap);
  Listen("s/alliance/own", &PopupAllianceBuildingInfo::CloseGarrisonTabOrRender);
  PollForChanges(this, &PopupAllianceBuildingInfo::RefetchWhileBurning);
  OnTab(kInfo);
  WatchQuery(
      panels[kInfo], [this] { return APIService::FieldBuildingInfo(fo->_id); },
      &PopupAllianceBuildingInfo::OnInfo, {}, &PopupAllianceBuildingInfo::CloseIfGone);
  EveryFixedFrame(Handler(this, [this] {
    if (data && popupBase->GetSelectTabIdx() == kInfo) RenderStatus();
  }));
}

void PopupAllianceBuildingInfo::ChangeTab() { OnTab(popupBase->GetSelectTabIdx()); }

void PopupAllianceBuildingInfo::OnTab(int tab) {
  for (int i = 0; i < panels.Count(); i++) SetVisible(panels[i], i == tab);
  tab == kGarrison ? garrison->Open(fo->_id, PanelGarrison::kBuilding) : FetchArea(panels[kInfo]);
}

void PopupAllianceBuildingInfo::RefetchIfChanged() {
  if (onMap.ConsumeChange(fo->_id)) Refetch();
}

// Refetches while it burns, since only the server knows the damage.
void PopupAllianceBuildingInfo::RefetchWhileBurning() {
  if (data && data->building && data->building->status == Status::in_fire) Refetch();
}

// If the map doesn't have this building, it was removed, or is outside the loaded part: refetches
// to find out.
void PopupAllianceBuildingInfo::RefetchIfNotOnMap() {
  if (!Grid::GetMap(fo->_id)) Refetch();
}

// Only members see the garrison.
void PopupAllianceBuildingInfo::CloseGarrisonTabOrRender() {
  const bool leaves = !IsOurs() && popupBase->GetSelectTabIdx() == kGarrison;
  leaves ? popupBase->SetSelectTabIdx(kInfo) : Render();
}

void PopupAllianceBuildingInfo::CloseIfGone(const JSONObject& json) {
  if (json["err"]["code"].Str() == "not_exist_fo") Close();
}

void PopupAllianceBuildingInfo::OnInfo(const JSONObject& json) {
  data = Read<AllianceBuildingData>(json["building"]);
  Render();
}

bool PopupAllianceBuildingInfo::IsOurs() const {
  const std::string& mine = Data()->kingdom->allianceId;
  return !mine.empty() && fo->occupied && fo->occupied->allianceId == mine;
}

void PopupAllianceBuildingInfo::Render() {
  if (!data) return;
  SetText(txtTitle, Common::GetI2Text("fo_" + std::to_string(fo->code)));
  SetText(txtLocation,
          "X:" + std::to_string(fo->loc.Get(1)) + "\tY:" + std::to_string(fo->loc.Get(2)));
  if (data->info) {
    SetText(txtTroopsLimit, Common::ConvertCommaNumber(data->info->troops));
    lstTerritoryBonus->Set(AllianceSite::Bonuses(*data->info));
  }
  const bool ours = IsOurs();
  SetVisible(popupBase, ours);
  if (data->building && data->building->alliance)
    SetText(txtSiegeAlliance, data->building->alliance->tag);
  const bool builds = data->building && data->building->status == Status::building;
  SetImage(imgBuilding, "Image/Icon/icon_build/icon_" + std::to_string(fo->code) +
                            (ours ? "_1" : "_2") + (builds ? "_build" : ""));
  RenderStatus();
}

// During repairs, it gains a point each second.
void PopupAllianceBuildingInfo::RenderStatus() {
  if (!data->building) return;
  auto& building = *data->building;
  if (building.status == Status::building)
    return SetText(txtStatus, Common::GetI2Text("alliance_building_construction"));
  int64_t durability = building.durability;
  if (building.status == Status::repair) {
    durability += Data()->GetElapseSec(building.lastRepaired);
    if (durability >= building.maxDurability) {
      durability = building.durability = building.maxDurability;
      building.status = Status::normal;
    }
  }
  SetText(txtStatus,
          Common::GetI2Text("alliance_building_status_" + std::to_string(building.status)) + " [" +
              Common::ConvertCommaNumber(durability) + "/" +
              Common::ConvertCommaNumber(building.maxDurability) + "]");
}

}  // namespace ostravel
