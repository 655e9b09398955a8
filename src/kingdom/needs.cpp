#include "kingdom/needs.h"

#include "app/common.h"
#include "app/core.h"
#include "kingdom/focus_popup.h"
#include "kingdom/kingdom_control.h"
#include "kingdom/obj_building.h"
#include "state/city_records.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeNeedResource, Item, objImgCheck, imgResource, txtTitle, txtValue, mData)
FIELDS(NodeNeedBuilding, Item, objImgCheck, imgBuilding, txtTitle, txtLv, mData)
FIELDS(NodeAbility, Item, imgIcon, txtTitle, txtValue, txtNow, data)

void NodeNeedResource::SetData(const Ref<Record>& record) {
  mData = record.As<NeedsItems>();
  Render();
}

Ref<Record> NodeNeedResource::GetData() const { return mData; }

void NodeNeedResource::Render() {
  auto data = DataManager::instance;
  int code = mData->code;
  bool resource = code >= 10100001 && code <= 10100004;
  int64_t owned = resource ? data->GetResource(code) : data->GetNumItem(code);
  auto shown = [resource](int64_t amount) {
    return resource ? Common::ConvertResourceToString(amount) : Common::ConvertCommaNumber(amount);
  };
  SetImage(imgResource, "Icon/icon_item/icon_" + std::to_string(code));
  SetText(txtTitle, Common::GetI2Text("item_" + std::to_string(code)));
  SetText(txtValue, shown(owned) + " / " + shown(mData->amount));
  bool met = owned >= mData->amount;
  SetVisible(objImgCheck, met);
  SetTextColor(txtValue, met ? 0x3f7a26 : 0xb5322a);
}

void NodeNeedBuilding::SetData(const Ref<Record>& record) {
  mData = record.As<NeedsBuildings>();
  Render();
}

Ref<Record> NodeNeedBuilding::GetData() const { return mData; }

void NodeNeedBuilding::Render() {
  auto best = DataManager::instance->GetMostLvBuilding(mData->code);
  bool met = best && best->level >= mData->level;
  SetImage(imgBuilding, "Icon/icon_build/icon_" + std::to_string(mData->code));
  SetText(txtTitle, Common::GetI2Text("building_" + std::to_string(mData->code)));
  SetText(txtLv, "Lv." + std::to_string(mData->level));
  SetVisible(objImgCheck, met);
  SetTextColor(txtLv, met ? 0x3f7a26 : 0xb5322a);
}

void NodeNeedBuilding::Select() {
  auto data = DataManager::instance;
  auto city = KingdomControl::instance;
  auto window = node()->Above<Popup>();
  if (!city || !window) return;
  auto best = data->GetMostLvBuilding(mData->code);
  int position = best ? best->position : data->GetEmptyPositionCode();
  auto slot = city->GetBuilding(position);
  if (!slot) return;
  int code = mData->code;
  window->NoAniHide();
  city->Unfocus(true);
  city->ScreenMove(slot, false);
  if (!best) data->popupInitParam = code;
  CityWindow::Open(best ? "PopupBuildingLevelUp" : "PopupGround", position);
}

void NodeAbility::SetData(const Ref<Record>& record) {
  data = record.As<Abilities>();
  Render();
}

Ref<Record> NodeAbility::GetData() const { return data; }

void NodeAbility::SetCurData(const Ref<Abilities>& now) {
  mCurData = now;
  Render();
}

void NodeAbility::Render() {
  std::string icon = "Icon/icon100_power";
  for (auto& row : Table::abilities())
    if (row->ability == data->code && !row->icon.empty()) icon = row->icon;
  SetImage(imgIcon, icon);
  SetText(txtTitle, Common::GetI2Text("ability_" + std::to_string(data->code)));
  auto shown = [](const Abilities& ability) -> std::string {
    constexpr int kShare = 2, kUnlock = 3;  // of 1, not an amount
    if (ability.type == kUnlock) return Common::GetI2Text("unlock");
    if (ability.type == kShare) return FormatValue(ability.value * 100, "#,0.#") + "%";
    return Common::ConvertCommaNumber(int64_t(ability.value));
  };
  SetText(txtValue, shown(*data));
  SetVisible(txtNow, bool(mCurData));
  if (mCurData) SetText(txtNow, shown(*mCurData) + " ➜");
}

}  // namespace ostravel
