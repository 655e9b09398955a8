#include "kingdom/popup_kingdom_status.h"

#include <algorithm>

#include "engine/data/mapper.h"
#include "engine/ui/layout.h"
#include "engine/ui/widgets.h"
#include "kingdom/building_info.h"
#include "net/api_city.h"
#include "services/common.h"
#include "services/core.h"
#include "services/punctuation.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(KingdomStatus, Root, abilityData, research, treasure, total)
FIELDS(NodeKingdomStatus, UI, txtStatus, txtResearch, txtTreasure, txtOthers, txtTotal, imgNotice)
FIELDS(NodeKingdomStatusTitle, UI, imgIcon, txtTitle)
FIELDS(PanelKingdomStatusInfo, UI, traContent, btnTip)
FIELDS(PopupKingdomStatus, KingdomFocusPopup, kingsomStatusInfo, mPopupBase)

// --- the window

void PopupKingdomStatus::SetInfo(int positionCode) {
  if (positionCode != -1) KingdomFocusPopup::SetInfo(positionCode);
}

void PopupKingdomStatus::Start() {
  mPopupBase->SetChangeTabIdxCB(Handler(this, [this] {
    ChangeTab();
    LayOutAllNow();
    kingsomStatusInfo->traContent->HereOrAbove<Scroll>()->SetVertical(1);
  }));
  SetText(txtTitle, Common::GetI2Text("KINGDOM STATUS"));
  KingdomFocusPopup::Start();
  WatchQuery(kingsomStatusInfo->node(), APIService::KingdomStatus,
             &PopupKingdomStatus::OnKingdomStatus, {"s/boost/update"});
}

void PopupKingdomStatus::OnKingdomStatus(const JSONObject& json) {
  auto part = [&json](const char* source, int ability) {
    const Json list = json["boost"][source];
    for (int i = 0; i < list.Count(); ++i)
      if (list[i][0].Int() == ability) return list[i][2].Float();
    return 0.0f;
  };
  kingdomStatus.clear();
  for (auto& row : Table::abilities()) {
    if (row->group == 0) continue;
    auto line = Make<KingdomStatus>();
    line->abilityData = row;
    line->research = part("research", row->ability);
    line->treasure = part("treasure", row->ability);
    line->total = part("total", row->ability);
    kingdomStatus.Add(line);
  }
  ChangeTab();
}

void PopupKingdomStatus::ChangeTab() {
  SetBoost(mPopupBase->GetSelectTabIdx() == 0 ? kEconomy : kBattle);
}

void PopupKingdomStatus::SetBoost(int group) {
  List<Ref<KingdomStatus>> lines;
  for (auto& line : kingdomStatus)
    if (line->abilityData->group == group) lines.Add(line);
  kingsomStatusInfo->SetInfo(lines);
}

// --- the list

void PanelKingdomStatusInfo::Start() {
  AddClick(btnTip, [this] {
    Core::ui()->Tooltip(
        btnTip, Common::GetI2Text("OTHERS"), "Image/icon/icon140_list",
        {Common::GetI2Text("item"), "VIP", Common::GetI2Text("skill"), Common::GetI2Text("etc")});
  });
}

void PanelKingdomStatusInfo::SetInfo(List<Ref<KingdomStatus>> lst) {
  ClearChildren(traContent);
  std::stable_sort(lst.begin(), lst.end(), [](const auto& a, const auto& b) {
    return std::pair(a->abilityData->sub, a->abilityData->order) <
           std::pair(b->abilityData->sub, b->abilityData->order);
  });
  mData = lst;
  int sub = 0;
  for (auto& line : mData) {
    if (line->abilityData->sub != sub)
      Core::res()
          ->Instant<NodeKingdomStatusTitle>(traContent)
          ->SetTitle(line->abilityData->sub_name);
    sub = line->abilityData->sub;
    Core::res()->Instant<NodeKingdomStatus>(traContent)->SetData(line);
  }
}

void NodeKingdomStatusTitle::SetTitle(const std::string& strTitle) {
  static const std::map<std::string, const char*> icons = {
      {"troops", "support"},     {"Training", "troop"},   {"Production", "transport"},
      {"Gatering", "gathering"}, {"healing", "recovery"}, {"Development", "build"},
      {"March", "attack"}};
  title = strTitle;
  SetText(txtTitle, Common::GetI2Text("ability_" + title));
  if (auto icon = icons.find(title); icon != icons.end())
    SetImage(imgIcon, std::string("Image/Icon/icon100_toastbox_") + icon->second);
}

// --- a line

void NodeKingdomStatus::SetData(const Ref<KingdomStatus>& data) {
  mData = data;
  Render();
}

void NodeKingdomStatus::Start() {
  AddClick(imgNotice, [this] {
    int code = mData->abilityData->ability;
    bool healing = code == 31 || code == 87;
    Core::ui()->TooltipDesc(imgNotice, Common::GetI2Text(healing ? "mortality_reduction_max_desc"
                                                                 : "cost_reduction_max_desc"));
  });
}

void NodeKingdomStatus::Render() {
  int code = mData->abilityData->ability;
  SetText(txtStatus, Core::res()->GetAbilityName(code));
  SetValue(txtResearch, mData->research, false);
  SetValue(txtTreasure, mData->treasure, false);
  SetValue(txtOthers, mData->total - mData->research - mData->treasure, false);
  SetValue(txtTotal, mData->total, true);
  static const List<int> capped = {31, 84, 87, 94, 95, 96};
  SetVisible(imgNotice, capped.Contains(code));
}

void NodeKingdomStatus::SetValue(const Ptr<Text>& txt, float value, bool bTotal) {
  if (value > -0.001f && value < 0.001f) return SetText(txt, punctuation::Percent(0));
  std::string share = (value > 0 ? "+" : "") + punctuation::Percent(double(value) * 100, "0.##");
  if (!bTotal) return SetText(txt, share);
  std::string amount = ProductionOrRallyText(value);
  if (amount.empty()) return SetText(txt, "<color=#a9dc66>" + share + "</color>");
  constexpr float kTall = 92;  // for two lines
  node()->GetOrAdd<LayoutItem>()->preferred.y = kTall;
  SetText(txt, amount + "\n<color=#a9dc66>(" + share + ")</color>");
}

// The absolute value of a percentage, for abilities that are counted.
std::string NodeKingdomStatus::ProductionOrRallyText(float bonus) const {
  using Code = Consts::BuildingCode;
  constexpr int kFood = 2, kGold = 5, kRally = 19, kHall = 7;
  int ability = mData->abilityData->ability;
  if (ability >= kFood && ability <= kGold) {
    double sum = GetTotalProductionAmount(Code::farm + ability - kFood, ability);
    return Common::GetI2Text("per_hour", Common::ConvertCommaNumber(double(bonus + 1) * sum));
  }
  if (ability != kRally) return "";
  auto hall = Data()->GetBuildingInfo(kHall);
  if (!hall) return "";
  for (auto& each : Table::GetBuildingAbilities(Code::hallofalliance, hall->level))
    if (each->code == kRally) return Common::ConvertCommaNumber(double((bonus + 1) * each->value));
  return "";
}

double NodeKingdomStatus::GetTotalProductionAmount(int buildingCode, int abilityCode) {
  double sum = 0;
  for (auto& building : Data()->kingdom->buildings)
    if (building->code == buildingCode)
      for (auto& each : Table::GetBuildingAbilities(building->code, building->level))
        if (each->code == abilityCode) sum += double(each->value);
  return sum;
}

}  // namespace ostravel
