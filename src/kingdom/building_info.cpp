#include "kingdom/building_info.h"

#include <algorithm>

#include "engine/ui/layout.h"
#include "engine/ui/template.h"
#include "net/api_city.h"
#include "services/common.h"
#include "services/core.h"
#include "services/punctuation.h"
#include "state/ability_codes.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/menu_rows.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelBuildingInfo, UI, txtName, txtLv, txtDesc, scrollRect, lstItem, btnDemolish)
FIELDS(NodeBuildingAbilityParts, Item, txtName, txtValue)
FIELDS(PopupBuildingInfo, KingdomFocusPopup, goHeadList, traContent, lstItem)
FIELDS(BuildingLevelInfo, Root, code, level, current)
FIELDS(NodeBuildingLevelInfo, Item, buildingLevelInfo, goLevelInfos, txtLevel, imgLevelBG, imgBG)
FIELDS(NodeBuildingLevelInfoItem, Item, ability, current, txtTitle, txtTitleSelect, objSelect)
FIELDS(NodeBuild, UI, imgSelectBg, imgBuilding, txtName)
OPTIONAL(NodeBuild, imgSelectBg, txtName)

// --- the panel

List<Ref<Abilities>> PanelBuildingInfo::AbilitiesOf(int buildingCode, int level) {
  if (!Table::GetBuildingInfo(buildingCode, level)) return {};
  return Table::GetBuildingAbilities(buildingCode, level);
}

void PanelBuildingInfo::Start() { AddClick(btnDemolish, &PanelBuildingInfo::OnClickDemolish); }

void PanelBuildingInfo::SetInfo(int position, bool info) {
  using Code = Consts::BuildingCode;
  auto data = Data();
  mBuilding = data->GetBuildingInfo(position);
  SetActive(bool(mBuilding));
  if (!mBuilding) return;
  SetBuildingInfo();
  // The last building of a kind can't be destroyed, nor can barracks in use.
  int code = mBuilding->code;
  bool many = data->GetNumBuildings(code) > 1 && mBuilding->state == Consts::BuildingState::normal;
  bool free =
      code == Code::barrack ? !data->GetTrainTask() : code >= Code::farm && code <= Code::goldmine;
  SetVisible(btnDemolish, info && many && free);
}

void PanelBuildingInfo::SetData(int buildingCode, int buildingLevel) {
  mBuilding = Make<Buildings>();
  mBuilding->code = buildingCode;
  mBuilding->level = buildingLevel;
  mBuilding->state = Consts::BuildingState::normal;
  SetActive(true);
  SetVisible(btnDemolish, false);
  SetBuildingInfo();
}

void PanelBuildingInfo::SetBuildingInfo() {
  jdBuilding = Table::GetBuildingInfo(mBuilding->code, mBuilding->level);
  abilities = AbilitiesOf(mBuilding->code, mBuilding->level);
  lstItem->Set(abilities);
  constexpr int kFit = 3;
  scrollRect->vertical = abilities.Count() > kFit;
  Render();
}

void PanelBuildingInfo::Render() {
  std::string code = std::to_string(mBuilding->code);
  SetText(txtName, Core::res()->GetBuildingName(mBuilding->code));
  SetText(txtDesc, Common::GetI2Text("building_desc_" + code));
  SetText(txtLv, "Lv." + std::to_string(mBuilding->level));
}

void PanelBuildingInfo::OnClickDemolish() {
  AskPlayer("", Common::GetI2Text("demolish_msg"),
            Handler::Detached(
                [position = mBuilding->position] { APIService::BuildingDemolish(position); }));
}

void NodeBuildingAbilityParts::Render() {
  SetText(txtName, Core::res()->GetAbilityName(data->code));
  SetText(txtValue, Core::res()->GetAbilityDesc(data->type, data->value, data->code));
}

// --- list of all levels

void PopupBuildingInfo::SetInfo(int positionCode) {
  KingdomFocusPopup::SetInfo(positionCode);
  buildingInfo->SetInfo(positionCode, true);
  auto building = GetBuilding();
  if (!building) return;
  List<Ref<BuildingLevelInfo>> levels;
  for (int level = 1; level <= kLevels; ++level) {
    if (!Table::GetBuildingInfo(building->code, level)) break;
    auto info = Make<BuildingLevelInfo>();
    info->code = building->code;
    info->level = level;
    info->current = level == building->level;
    levels.Add(info);
  }
  lstItem->Renew(levels);
}

void PopupBuildingInfo::Start() {
  ListenSuccess("/kingdom/building/demolish", &PopupBuildingInfo::CloseIfDemolished);
  KingdomFocusPopup::Start();
  if (!GetBuilding() || lstItem->items.empty()) return;
  // Scrolls to the current level.
  LayOutAllNow();
  int own = std::clamp(GetBuilding()->level, 1, lstItem->items.Count()) - 1;
  Rect all = traContent->WorldRect(), window = traContent->parent()->WorldRect();
  float above = all.top() - lstItem->items[own]->node()->WorldRect().center().y;
  float more = all.h - window.h;
  if (more > 0)
    lstItem->GetScrollRect()->SetVertical(1 - std::clamp((above - window.h / 2) / more, 0.f, 1.f));
}

void PopupBuildingInfo::Render() {
  auto building = GetBuilding();
  if (!building) return;
  ClearChildren(goHeadList);
  for (auto& ability : PanelBuildingInfo::AbilitiesOf(building->code, 1))
    Core::res()->Instant<NodeHead>(goHeadList)->SetData(ability);
}

void PopupBuildingInfo::CloseIfDemolished(const JSONObject& json) {
  if (json["position"].Int() == position) Hide();
}

void NodeBuildingLevelInfo::SetData(const Ref<Record>& record) {
  buildingLevelInfo = record.As<BuildingLevelInfo>();
  Render();
}

void NodeBuildingLevelInfo::Render() {
  const auto& info = *buildingLevelInfo;
  SetText(txtLevel, std::to_string(info.level));
  SetTextColor(txtLevel, info.current ? 0xFFF581 : 0x000000);
  SetImage(imgBG, info.current ? "Image/bg/bg_color_gray" : "Image/bg/bg_slot_03");
  SetImage(imgLevelBG, info.current ? "Image/bg/bg_lv_on" : "Image/bg/bg_lv_off");
  ClearChildren(goLevelInfos);
  for (auto& ability : PanelBuildingInfo::AbilitiesOf(info.code, info.level))
    Core::res()->Instant<NodeBuildingLevelInfoItem>(goLevelInfos)->SetData(ability, info.current);
}

void NodeBuildingLevelInfoItem::SetData(const Ref<Abilities>& value, bool isCurrent) {
  ability = value;
  current = isCurrent;
  Render();
}

void NodeBuildingLevelInfoItem::Render() {
  using Type = Consts::AbilityType;
  SetVisible(objSelect, false);
  SetText(txtTitle, ability->type == Type::multi
                        ? " " + punctuation::Percent(ability->value * 100, "#0.0") + " "
                    : ability->type == Type::unlock
                        ? Common::GetI2Text("unlock")
                        : Common::ConvertCommaNumber(double(ability->value)));
  SetTextColor(txtTitle, current ? 0x000000 : 0x5C4630);
}

void NodeBuildingLevelInfoItem::SetSelect() {
  SetVisible(objSelect, true);
  SetText(txtTitleSelect, GetText(txtTitle));
}

// --- a small building

void NodeBuild::SetInfo(int buildingCode) {
  mBuildingCode = buildingCode;
  SetImage(imgBuilding, Core::res()->GetUIBuildingSpr(buildingCode, -1));
  SetText(txtName, Core::res()->GetBuildingName(buildingCode));
}

void NodeBuild::SetSelect(bool bSelect) {
  SetVisible(imgSelectBg, bSelect);
  SetTextColor(txtName, Common::GetSelectTextColor(bSelect));
}

}  // namespace ostravel
