#include "contest/popup_cvc_shrine_info.h"

#include "alliance/node_defense_bonus_info.h"
#include "contest/popup_shrine_battle_info.h"
#include "engine/data/mapper.h"
#include "field/shield_status.h"
#include "march/panel_garrison.h"
#include "net/api_shrines.h"
#include "services/common.h"
#include "services/core.h"
#include "services/utilities.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_codes.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupCVCShrineInfo, BackPopup, popupBase, objTapLine, panels, imgShrine, txtTitle,
       txtSiegeAlliance, txtStatus, txtLocation, txtTroopsLimit, lstFirstReward, lstSiegeBonus,
       lstTxtSiegePoint, imgGet, txtWorld, txtFirstReward, garrison)

namespace {

constexpr int kInfo = 0, kGarrison = 1;
constexpr int kFirstGate = Consts::FoCode::cvc_gate_1;

}  // namespace

void PopupCVCShrineInfo::Start() {
  popupBase->SetChangeTabIdxCB(Handler(this, [this] { OnTab(popupBase->GetSelectTabIdx()); }));
  SetVisible(objTapLine, false);
  SetVisible(popupBase, false);  // the tabs are hidden while there is only one
  AddClick(imgShrine->node(), [] {
    if (auto popup = Core::ui()->Open<PopupShrineBattleInfo>()) popup->SwitchToWarRules();
  });
  SetText(txtTitle, Common::GetI2Text("fo_" + std::to_string(fo->code)));
  others = txtSiegeAlliance->color();
  onMap.ConsumeChange(fo->_id);
  Listen("s/field/object/update", &PopupCVCShrineInfo::RefetchIfChangedOnMap);
  OnTab(kInfo);
  WatchQuery(
      panels[kInfo], [this] { return APIService::FieldShrineInfo(fo->_id); },
      &PopupCVCShrineInfo::OnInfo, {}, &PopupCVCShrineInfo::CloseIfNeverLoaded);
  EveryFixedFrame(Handler(this, [this] {
    if (popupBase->GetSelectTabIdx() == kInfo) RenderStatus();
  }));
}

void PopupCVCShrineInfo::OnTab(int tab) {
  for (int i = 0; i < panels.Count(); i++) SetVisible(panels[i], i == tab);
  tab == kGarrison ? garrison->Open(fo->_id, PanelGarrison::kSite) : FetchArea(panels[kInfo]);
}

void PopupCVCShrineInfo::CloseIfNeverLoaded() {
  if (!data) Close();
}

void PopupCVCShrineInfo::RefetchIfChangedOnMap() {
  if (onMap.ConsumeChange(fo->_id)) Refetch();
}

void PopupCVCShrineInfo::OnInfo(const JSONObject& json) {
  data = Read<ShrineData>(json["shrine"]);
  Render();
}

void PopupCVCShrineInfo::Render() {
  if (!data || !data->fo) return;
  const int code = data->fo->code;
  // All gates have the same picture.
  SetImage(imgShrine, "Image/icon/icon_build/icon_" +
                          std::to_string(Consts::FoCode::IsCvCGate(code) ? kFirstGate : code));
  SetText(txtTitle, Common::GetI2Text("fo_" + std::to_string(code)));
  SetText(txtTroopsLimit, Common::ConvertCommaNumber(data->maxTroops));
  SetText(txtLocation, StringUtil::Loc2XY(data->fo->loc));
  lstFirstReward->Renew(data->firstRewards);
  lstSiegeBonus->Renew(NodeDefenseBonusInfo::ToAbilities(data->siegeBonus));
  SetText(lstTxtSiegePoint.Get(0), std::to_string(data->point2));
  SetText(lstTxtSiegePoint.Get(1), std::to_string(data->point1));
  RenderHoldingContinent();
  ShowGarrisonTabIfOurs();
  RenderStatus();
}

void PopupCVCShrineInfo::RenderHoldingContinent() {
  const int holder = data->siege ? data->siege->worldId : 0;
  const std::string name = Common::GetI2Text("continent_name", std::to_string(holder));
  SetText(txtSiegeAlliance, holder ? name : Common::GetI2Text("alliance_building_status_4"));
  SetTextColor(txtSiegeAlliance, others);
  if (IsOurs()) SetTextColor(txtSiegeAlliance, Common::GetAllianceColor());
  if (!holder) SetTextColor(txtSiegeAlliance, 0xFF9A80);
  SetVisible(imgGet, holder != 0);
  SetText(txtWorld, name);
  // If somebody holds the site, the prize for the first conquest has been won.
  SetText(txtFirstReward, Common::GetI2Text(holder ? "first_conquest_over" : "first_conquest"));
}

void PopupCVCShrineInfo::ShowGarrisonTabIfOurs() {
  const bool ours = IsOurs();
  SetVisible(objTapLine, ours);
  SetVisible(popupBase, ours);
  if (!ours && popupBase->GetSelectTabIdx() == kGarrison) popupBase->SetSelectTabIdx(kInfo);
}

bool PopupCVCShrineInfo::IsOurs() const {
  const int holder = data->siege ? data->siege->worldId : 0;
  return holder != 0 && holder == Data()->kingdom->worldId;
}

void PopupCVCShrineInfo::RenderStatus() {
  if (data && data->fo) SetText(txtStatus, ShieldStatus::Text(*data));
}

}  // namespace ostravel
