#include "contest/popup_shrine_info.h"

#include <algorithm>

#include "alliance/node_defense_bonus_info.h"
#include "alliance/popup_alliance.h"
#include "cards/node_alliance_flag.h"
#include "contest/popup_change_tax_rate.h"
#include "contest/popup_shrine_battle_info.h"
#include "engine/data/mapper.h"
#include "field/shield_status.h"
#include "march/panel_garrison.h"
#include "net/api_shrines.h"
#include "services/common.h"
#include "services/punctuation.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/onlookers.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupShrineInfo, BackPopup, popupBase, objTapLine, panels, txtTitle, txtLevel, txtStatus,
       txtSiegeAlliance, txtTroopsLimit, txtMedals, txtTax, imgShrine, btnTax, lstSiegeBonus,
       lstTerritoryBonus, nodeFlag, txtHolder, txtFlagName, lstHistory, garrison, reserve)

namespace {

enum Tab { kInfo, kHistory, kGarrison, kReserve };
constexpr int kRed = 0xFF7A5C;

}  // namespace

void PopupShrineInfo::SetInfo(const Ref<FieldObject>& shrine) { foId = shrine->_id; }
int PopupShrineInfo::GetTaxRate() const { return data ? data->tax : 0; }

void PopupShrineInfo::Start() {
  popupBase->SetChangeTabIdxCB(Handler(this, &PopupShrineInfo::ChangeTab));
  SetVisible(objTapLine, false);
  for (int tab : {kGarrison, kReserve}) SetVisible(popupBase->objTab[tab], false);
  AddPopup<PopupShrineBattleInfo>(imgShrine->node());
  AddPopup<PopupChangeTaxRate>(btnTax);
  AddClick(nodeFlag->node(), [this] {
    if (shrineHistory.empty() || !shrineHistory[0]->alliance) return;
    if (auto window = Core::ui()->Open<PopupAlliance>())
      window->SetAllianceId(shrineHistory[0]->alliance->_id);
  });
  ChangeTab();
  EveryFixedFrame(Handler(this, &PopupShrineInfo::UpdateStatusAndRefetchOnChange));
  WatchQuery(
      panels[kInfo], [this] { return APIService::FieldShrineInfo(foId); }, &PopupShrineInfo::OnInfo,
      {"s/shrine/siege", "s/shrine/siege/first", "s/shrine/siege/final", "s/alliance/own"},
      &PopupShrineInfo::CloseIfNeverLoaded);
  auto history = [this] {
    const bool shown = popupBase->GetSelectTabIdx() == kHistory;
    return shown ? APIService::ShrineHistory(foId) : APIService::Query();
  };
  WatchQuery(panels[kHistory], history, &PopupShrineInfo::OnHistory);
  PollForChanges(this, &PopupShrineInfo::Refetch);
}

void PopupShrineInfo::ChangeTab() {
  const int tab = popupBase->GetSelectTabIdx();
  for (int i = 0; i < panels.Count(); i++) SetVisible(panels[i], i == tab);
  if (tab == kInfo || tab == kHistory) FetchArea(panels[tab]);
  if (tab == kGarrison) garrison->Open(foId, PanelGarrison::kSite);
  if (tab == kReserve) reserve->Open(foId, PanelGarrison::kReserve);
}

void PopupShrineInfo::CloseIfNeverLoaded() {
  if (!data) Close();
}

void PopupShrineInfo::OnInfo(const JSONObject& json) {
  data = Read<ShrineData>(json["shrine"]);
  ending.IgnorePastEnds();
  if (data) ShowGarrisonTabsIfOurs();
  Render();
}

void PopupShrineInfo::OnHistory(const JSONObject& json) {
  shrineHistory = ReadList<Ref<ShrineHistoryData>>(json["history"]);
  std::stable_sort(shrineHistory.begin(), shrineHistory.end(),
                   [](const auto& a, const auto& b) { return a->round > b->round; });
  Render();
}

void PopupShrineInfo::Render() {
  const int tab = popupBase->GetSelectTabIdx();
  if (tab == kInfo && data) RenderInfo();
  if (tab == kHistory) RenderHistory();
}

// --- the shrine

void PopupShrineInfo::RenderInfo() {
  if (data->fo) {
    SetImage(imgShrine, "Image/icon/icon_build/icon_" + std::to_string(data->fo->code));
    SetText(txtLevel, "Lv." + std::to_string(data->fo->level));
  }
  SetText(txtTitle, Common::GetI2Text("shrine_" + std::to_string(data->code)));
  SetText(txtTroopsLimit, Common::ConvertCommaNumber(data->maxTroops));
  SetText(txtMedals, Common::ConvertCommaNumber(data->medals));
  RenderHolderAndTax();
  lstSiegeBonus->Renew(NodeDefenseBonusInfo::ToAbilities(data->siegeBonus));
  lstTerritoryBonus->Renew(NodeDefenseBonusInfo::ToAbilities(data->territoryBonus));
  SetText(txtStatus, ShieldStatus::Text(*data));
}

bool PopupShrineInfo::IsOurs() const {
  const std::string& mine = Data()->kingdom->allianceId;
  return data->siege && !mine.empty() && data->siege->_id == mine;
}

// Without the shrine, the alliance can't see its garrison.
void PopupShrineInfo::ShowGarrisonTabsIfOurs() {
  const bool ours = IsOurs();
  SetVisible(objTapLine, ours);
  for (int tab : {kGarrison, kReserve}) SetVisible(popupBase->objTab[tab], ours);
  if (!ours && popupBase->GetSelectTabIdx() >= kGarrison) popupBase->SetSelectTabIdx(kInfo);
}

void PopupShrineInfo::RenderHolderAndTax() {
  const bool held = bool(data->siege), ours = IsOurs(),
             council = data->fo && data->fo->IsParliament();
  SetText(txtSiegeAlliance, held ? Common::GetI2Text("Under siege", data->siege->name)
                                 : Common::GetI2Text("Not siege"));
  SetTextColor(txtSiegeAlliance, ours ? Common::GetAllianceColor() : kRed);
  std::string tax = punctuation::Percent(data->tax);
  if (held && !council)
    tax += "<color=#951f19> (-" + Common::ConvertCommaNumber(data->taxMedal) + ")</color>";
  SetText(txtTax, tax);
  auto player = Data();
  SetVisible(btnTax, held && council && player->IsKing() && !player->isVisitWorld);
}

// Refetches when a time of protection begins or ends.
void PopupShrineInfo::UpdateStatusAndRefetchOnChange() {
  if (!data || popupBase->GetSelectTabIdx() != kInfo) return;
  SetText(txtStatus, ShieldStatus::Text(*data));
  if (ShieldStatus::ConsumeChange(*data, ending)) Refetch();
}

// --- history

void PopupShrineInfo::RenderHistory() {
  auto latest = shrineHistory.empty() ? nullptr : shrineHistory[0]->alliance;
  SetVisible(nodeFlag, bool(latest));
  SetVisible(txtHolder, bool(latest));
  SetVisible(txtFlagName, bool(latest));
  if (latest) {
    nodeFlag->Set(latest);
    SetText(txtFlagName, "[" + latest->tag + "]" + latest->name);
  }
  lstHistory->Renew(shrineHistory);
}

}  // namespace ostravel
