#include "contest/popup_bf_alliance_building_info.h"

#include <algorithm>

#include "alliance/node_defense_bonus_info.h"
#include "alliance/panel_ally_building.h"
#include "engine/data/mapper.h"
#include "field/shield_status.h"
#include "march/panel_garrison.h"
#include "net/api_field.h"
#include "services/common.h"
#include "state/alliance_records.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_codes.h"
#include "state/field_object.h"
#include "ui/tabs.h"

namespace ostravel {

FIELDS(PopupBFAllianceBuildingInfo, BackPopup, popupBase, objTapLine, panels, txtTitle, imgBuilding,
       txtSiegeServer, txtStatus, txtLocation, txtTroopsLimit, txtCurrentPoint, lstTerritoryBonus,
       lstSiegeBonus, btnTip, garrison)

namespace {

using Code = Consts::FoCode;
constexpr int kInfo = 0, kGarrison = 1;
constexpr int kMinute = 60;

// Battlefields use the pictures of ordinary shrines.
std::string PictureOf(int code) {
  const int looks = Code::IsBFShrine1(code)   ? Code::parliament
                    : Code::IsBFShrine2(code) ? Code::shrine_1
                    : Code::IsBFShrine3(code) ? Code::shrine_2
                                              : code;
  return "Image/Icon/icon_build/icon_" + std::to_string(looks);
}

// Hides an empty list with its heading.
void ShowBonuses(const Ptr<ListView>& list, const List<List<float>>& bonuses) {
  list->Renew(NodeDefenseBonusInfo::ToAbilities(bonuses));
  UI::SetVisible(Ptr<Node>(list->node()->parent()), !bonuses.empty());
}

}  // namespace

void PopupBFAllianceBuildingInfo::Start() {
  popupBase->SetChangeTabIdxCB(Handler(this, [this] { OnTab(popupBase->GetSelectTabIdx()); }));
  SetVisible(objTapLine, false);
  SetVisible(popupBase, false);  // the tabs are hidden while there is only one
  AddClick(btnTip, [this] {
    if (data) AllianceSite::ShowBonusTooltip(btnTip, data, PictureOf(data->code));
  });
  SetText(txtTitle, Common::GetI2Text("fo_" + std::to_string(fo->code)));
  onMap.ConsumeChange(fo->_id);
  Listen("s/field/object/update", &PopupBFAllianceBuildingInfo::RefetchIfChangedOnMap);
  OnTab(kInfo);
  WatchQuery(
      panels[kInfo], [this] { return APIService::FieldBuildingInfo(fo->_id); },
      &PopupBFAllianceBuildingInfo::OnInfo, {}, &PopupBFAllianceBuildingInfo::CloseIfNeverLoaded);
  EveryFixedFrame(Handler(this, [this] {
    if (!data || popupBase->GetSelectTabIdx() != kInfo) return;
    RenderPointsSinceTaken();
    RenderStatus();
  }));
}

void PopupBFAllianceBuildingInfo::OnTab(int tab) {
  for (int i = 0; i < panels.Count(); i++) SetVisible(panels[i], i == tab);
  tab == kGarrison ? garrison->Open(fo->_id, PanelGarrison::kBuilding) : FetchArea(panels[kInfo]);
}

void PopupBFAllianceBuildingInfo::CloseIfNeverLoaded() {
  if (!data) Close();
}

void PopupBFAllianceBuildingInfo::RefetchIfChangedOnMap() {
  if (onMap.ConsumeChange(fo->_id)) Refetch();
}

void PopupBFAllianceBuildingInfo::OnInfo(const JSONObject& json) {
  data = Read<AllianceBuildingData>(json["building"]);
  countsUntil = ParseTime(json["building"]["building"]["siege"]["until"].Str()).value_or(Time());
  site = Make<ShrineData>();
  site->shield = Read<ShrineShieldData>(json["building"]["shield"]);
  site->fo = Make<FieldObject>();
  site->fo->param = json["building"];
  Render();
}

void PopupBFAllianceBuildingInfo::Render() {
  if (!data) return;
  SetText(txtLocation,
          "X:" + std::to_string(fo->loc.Get(1)) + "\tY:" + std::to_string(fo->loc.Get(2)));
  RenderPointsSinceTaken();
  RenderStatus();
  RenderBonuses();
  if (!data->building) return;
  RenderHoldingContinent();
  ShowGarrisonTabIfOurs();
}

void PopupBFAllianceBuildingInfo::RenderBonuses() {
  constexpr float kFirst = 176, kEveryMinute = 177, kMore = 178;  // kinds of points
  constexpr float kSum = 1, kShare = 2;
  if (!data->info) return;
  auto& info = *data->info;
  SetText(txtTroopsLimit, Common::ConvertCommaNumber(info.troops));
  List<List<float>> territory, siege;
  auto add = [](List<List<float>>& list, float code, float type, float value, bool given) {
    if (given) list.Add({code, type, value});
  };
  add(territory, info.ability_1, info.ability_type_1, info.ability_value_1, info.ability_1 > 0);
  add(territory, info.ability_2, info.ability_type_2, info.ability_value_2, info.ability_2 > 0);
  add(territory, info.ability_3, info.ability_type_3, info.ability_value_3, info.ability_3 > 0);
  ShowBonuses(lstTerritoryBonus, territory);
  if (auto held = HolderRecord(); !held || !held->isBase) {
    add(siege, kFirst, kSum, info.point_1, info.point_1 > 0);
    add(siege, kEveryMinute, kSum, info.point_2, info.point_2 > 0);
    add(siege, kMore, kShare, info.point_bonus, info.point_bonus > 0);
  }
  ShowBonuses(lstSiegeBonus, siege);
}

Ref<BFSiegeData> PopupBFAllianceBuildingInfo::HolderRecord() const {
  return data && data->building ? data->building->siege : nullptr;
}

void PopupBFAllianceBuildingInfo::RenderHoldingContinent() {
  auto siege = HolderRecord();
  const int holder = siege ? siege->worldId : 0;
  SetText(txtSiegeServer, holder ? Common::GetI2Text("continent_name", std::to_string(holder))
                                 : Common::GetI2Text("alliance_building_status_4"));
  const int code = data->building->code;
  SetImage(imgBuilding, PictureOf(code) + (!Code::IsBFBuilding(code) ? ""
                                           : IsOurs()                ? "_1"
                                           : holder                  ? "_2"
                                                                     : "_0"));
}

void PopupBFAllianceBuildingInfo::ShowGarrisonTabIfOurs() {
  const bool ours = IsOurs();
  SetVisible(popupBase, ours);
  if (!ours && popupBase->GetSelectTabIdx() == kGarrison) popupBase->SetSelectTabIdx(kInfo);
}

bool PopupBFAllianceBuildingInfo::IsOurs() const {
  auto siege = HolderRecord();
  return siege && siege->worldId != 0 && siege->worldId == Data()->kingdom->worldId;
}

// Shrines have times of protection; buildings are only protected after the end of the battle.
void PopupBFAllianceBuildingInfo::RenderStatus() { SetText(txtStatus, ShieldStatus::Text(*site)); }

// A side's own base gives no points, nor does any site after the end of the battle.
void PopupBFAllianceBuildingInfo::RenderPointsSinceTaken() {
  auto siege = HolderRecord();
  int64_t points = 0;
  if (siege && siege->worldId != 0 && !siege->isBase && data->info) {
    auto clock = Data();
    int64_t held = clock->GetElapseSec(siege->started);
    if (countsUntil.ms) held -= std::max<int64_t>(0, clock->GetElapseSec(countsUntil));
    points = data->info->point_2 * (std::max<int64_t>(0, held) / kMinute);
  }
  SetText(txtCurrentPoint, points);
}

}  // namespace ostravel
