#include "chain/nest.h"

#include "chain/outside_handlers.h"
#include "chain/popup_drago_manage.h"
#include "engine/data/mapper.h"
#include "kingdom/building_info.h"
#include "net/api_dragons.h"
#include "services/core.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NestWindow, KingdomFocusPopup, mPopupBase)
FIELDS(NestTab, UI, panelDrago, panelNone, btnBring, lstDrago)

int Nest::Level() {
  auto nest = Data()->GetMostLvBuilding(Consts::BuildingCode::dragonest);
  return nest ? nest->level : 0;
}

int Nest::SlotCount(Room room, int level) {
  auto row = Table::GetBuildingInfo(Consts::BuildingCode::dragonest, level);
  const auto abilities = row ? row->GetAbilities() : List<Ref<Abilities>>{};
  return abilities.Count() > room ? int(abilities[room]->value) : 0;
}

List<int> Nest::UnlockingNestLevels(Room room) {
  constexpr int kLevels = 35;
  List<int> levels;
  for (int level = 1; level <= kLevels; level++)
    if (Table::GetBuildingInfo(Consts::BuildingCode::dragonest, level) &&
        SlotCount(room, level) != levels.Count())
      levels.Add(level);
  return levels;
}

void Nest::OpenDragoTransferWindow() {
  auto nest = Data()->GetMostLvBuilding(Consts::BuildingCode::dragonest);
  if (auto window = Core::ui()->Open<PopupDragoManage>())
    window->SetInfo(nest ? nest->position : 0);
}

std::string Nest::FusionLevelText(const DragoData& drago) {
  return drago.fusion > 0 ? "+" + std::to_string(drago.fusion) : "";
}

void NestWindow::SetInfo(int positionCode, int selectTab) {
  if (positionCode == -1) return;
  const std::string title = GetText(txtTitle);
  KingdomFocusPopup::SetInfo(positionCode);
  SetText(txtTitle, title);
  mPopupBase->SetSelectTabIdx(selectTab);
}

void NestWindow::Start() {
  level = Nest::Level();
  Listen("s/building/update", &NestWindow::RenderIfNestLevelChanged);
  KingdomFocusPopup::Start();
}

void NestWindow::RenderIfNestLevelChanged() {
  if (std::exchange(level, Nest::Level()) == level) return;
  if (buildingInfo) buildingInfo->SetInfo(position, false);
  Render();
}

// --- tabs

// If another tab is fetching the dragons already, both use the same reply.
void NestTab::Start() {
  AddClick(btnBring, &Nest::OpenDragoTransferWindow);
  for (const char* path : {"/drago/lair/list", "/drago/lair/join", "/drago/lair/leave"})
    ListenSuccess(path, &NestTab::OnList);
  PollAfterOutsidePages(this, {this, [this] {
                                 Query(
                                     nullptr, [] { return APIService::GetDragoLairList(); },
                                     nullptr);
                               }});
}

void NestTab::Enabled() {
  SetVisible(panelDrago, false);
  SetVisible(panelNone, false);
  Load();
}

void NestTab::Load() {
  if (!node()->ActiveInTree()) return;
  Query(
      node(), [] { return APIService::GetDragoLairList(); }, nullptr,
      panelDrago->active() ? 1.f : 0.f);
}

void NestTab::OnList(const JSONObject& json) {
  if (!node()->ActiveInTree()) return;
  const auto marked = Chosen();
  empty = json["dragos"].Count() == 0;
  dragos.clear();
  for (auto& drago : ReadList<Ref<DragoData>>(json["dragos"]))
    if (drago && IsListed(*drago)) dragos.Add(drago);
  SetVisible(panelDrago, !dragos.empty());
  SetVisible(panelNone, dragos.empty());
  lstDrago->Renew(dragos);
  if (marked) Reselect(marked->_id);
  Render();
}

// Selects the same dragon in the new list by its id: its index may belong to another dragon now,
// which must not be lost by mistake.
void NestTab::Reselect(const std::string& id) {
  int place = 0;
  while (place < dragos.Count() && dragos[place]->_id != id) place++;
  if (place == lstDrago->selectedIndex) return;
  place < dragos.Count() ? lstDrago->Select(place) : lstDrago->Unselect();
}

Ref<DragoData> NestTab::Chosen() const {
  return lstDrago->selectedItem ? lstDrago->selectedItem->GetData<DragoData>() : nullptr;
}

}  // namespace ostravel
