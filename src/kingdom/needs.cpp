#include "kingdom/needs.h"

#include <algorithm>

#include "kingdom/building_info.h"
#include "kingdom/city_jump.h"
#include "kingdom/kingdom_control.h"
#include "kingdom/obj_building.h"
#include "net/api_city.h"
#include "services/common.h"
#include "services/core.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeNeedResource, Item, objImgCheck, imgResource, txtTitle, txtValue, mData)
FIELDS(NodeNeedBuilding, Item, objImgCheck, buildParts, arrow, txtLv, mData)
FIELDS(PanelNeedResource, UI, lstView)
FIELDS(PanelNeedBuilding, UI, lstNeedBuildingParts)

namespace {
// Colours a text green if there is enough, or red if something is missing.
std::string InColorFor(bool met, const std::string& text) {
  return (met ? "<color=#2b5f18>" : "<color=#951f19>") + text + "</color>";
}
}  // namespace

void AskToCancel(const Ref<TaskData>& task) {
  using Task = Consts::TaskCode;
  if (!task) return;
  const char* text = task->code == Task::research ? "research_cancel_desc"
                     : task->code == Task::train  ? "training_cancel_desc"
                     : task->code == Task::search ? "search_cancel_desc"
                                                  : "building_cancel_desc";
  const std::string id = task->_id;
  KeepOpenWhile(AskPlayer("", Common::GetI2Text(text),
                          Handler::Detached([id] { APIService::TaskCancel(id); })),
                [id] {
                  return std::ranges::any_of(Data()->kingdomTasks, [&id](const auto& now) {
                    return now->_id == id && now->status == Consts::TaskStatus::run;
                  });
                });
}

void AskAboutCrystals(int price, Callback<int> spend) {
  AskPlayer(Common::GetI2Text("MAIL_SYSTEM"),
            Common::GetI2Text("over_use_crystal", Common::ConvertCommaNumber(price)),
            Handler::Detached([price, spend] { spend(price); }), price, Common::GetI2Text("ok"));
}

void NodeNeedResource::SetData(const Ref<Record>& record) {
  mData = record.As<NeedsItems>();
  Render();
}

void NodeNeedResource::Render() {
  auto data = Data();
  int code = mData->code;
  bool resource = code >= Consts::ResourceCode::food && code <= Consts::ResourceCode::gold;
  int64_t owned = resource ? data->GetResource(code) : data->GetNumItem(code);
  bool met = owned >= mData->amount;
  std::string have = Common::ConvertResourceToString(owned),
              need = Common::ConvertResourceToString(mData->amount);
  // Shows full numbers while something is missing: shortened, 12,440 and 12,480 would look the
  // same.
  if (!resource || (!met && have == need)) {
    have = Common::ConvertCommaNumber(owned);
    need = Common::ConvertCommaNumber(mData->amount);
  }
  SetImage(imgResource, Core::res()->GetResourceSpr(code));
  SetText(txtTitle, Common::GetI2Text("item_" + std::to_string(code)));
  SetText(txtValue, InColorFor(met, have) + " / " + need);
  SetVisible(objImgCheck, met);
}

void NodeNeedBuilding::SetData(const Ref<Record>& record) {
  mData = record.As<NeedsBuildings>();
  arrow->Show(false);
  Render();
}

void NodeNeedBuilding::Render() {
  bool met = IsMet();
  buildParts->SetInfo(mData->code);
  SetText(txtLv, InColorFor(met, "Lv." + std::to_string(mData->level)));
  SetVisible(objImgCheck, met);
}

bool NodeNeedBuilding::IsMet() const {
  auto best = Data()->GetMostLvBuilding(mData->code);
  return best && best->level >= mData->level;
}

void NodeNeedBuilding::ShowNotEnoughIndicator(bool show) {
  if (mData) arrow->Show(show && !IsMet());
}

void NodeNeedBuilding::Select() {
  auto data = Data();
  auto city = KingdomControl::instance;
  auto window = node()->HereOrAbove<Popup>();
  if (!city || !window || !mData) return;
  int code = mData->code;
  auto best = data->GetMostLvBuilding(code);
  window->NoAniHide();
  city->Unfocus(true);
  if (!best) return CityJump::OpenFreePlaceFor(code);
  int position = best->position;
  auto slot = city->FindSlot(position);
  if (data->GetBuildingInTask(code, position)) {
    // While research or training runs inside, the building can't be upgraded.
    if (!data->GetBuildingTask(position)) Core::ui()->AddErrorToast("building_is_busy");
    return city->FocusWithMenu(slot);
  }
  if (!Table::GetBuildingInfo(code, best->level + 1)) return Core::ui()->AddErrorToast("max_level");
  city->ScreenMove(slot, false);
  CityWindow::Open("PopupBuildingLevelUp", position);
}

void NodeNeedBuilding::SetInfo(const Ref<NeedsBuildings>& needs) { SetData(needs); }

void NodeNeedBuilding::Start() {
  AddClick(node(), [this] { Select(); });
}

// --- all needs

void PanelNeedResource::Start() {
  Listen("s/resource/update", &PanelNeedResource::OnUpdate);
  Listen("s/item/update", &PanelNeedResource::OnUpdate);
}

void PanelNeedResource::SetInfo(const List<Ref<NeedsItems>>& needs) {
  lst = needs;
  lstView->Set(lst);
}

void PanelNeedBuilding::SetInfo(const List<Ref<NeedsBuildings>>& needs) {
  for (int i = 0; i < lstNeedBuildingParts.Count(); ++i) {
    auto& row = lstNeedBuildingParts[i];
    SetVisible(row, i < needs.Count());
    if (i < needs.Count()) row->SetInfo(needs[i]);
  }
  SetActive(!needs.empty());
}

bool PanelNeedBuilding::ShowNotEnoughIndicator(bool show) {
  bool missing = false;
  for (auto& row : lstNeedBuildingParts) {
    if (!row->node()->active()) continue;
    row->ShowNotEnoughIndicator(show);
    missing |= !row->IsMet();
  }
  return missing;
}

bool PanelNeedBuilding::WarnIfBuildingsMissing() {
  const bool missing = ShowNotEnoughIndicator(true);
  if (missing) Core::ui()->AddErrorToast("not_enough_building");
  return missing;
}

}  // namespace ostravel
