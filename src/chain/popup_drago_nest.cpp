#include "chain/popup_drago_nest.h"

#include <algorithm>

#include "cards/node_drago.h"
#include "cards/node_resource_use.h"
#include "chain/obj_drago.h"
#include "chain/panel_drago_info.h"
#include "engine/ui/double_tap.h"
#include "net/api_dragons.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/drago_codes.h"
#include "state/profile_records.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/tabs.h"
#include "ui/tooltips.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupDragoNest, NestWindow, panelNest)
FIELDS(PanelDragoNest, NestTab, txtDragoNum, txtUpgrade, spineDrago, btnEquip, btnUnequip, txtLevel,
       slLevel, panelDragoInfo, btnBoost, lstEquipDrago, objEquipLock, txtLockLv, lstBoost)
FIELDS(PopupDragoBooster, BackPopup, txtUse, nodeUse, btnGoToGet)

void PopupDragoNest::Start() {
  mPopupBase->SetChangeTabIdxCB(Handler(this, &PopupDragoNest::ChangeTab));
  NestWindow::Start();
  ChangeTab();
}

void PopupDragoNest::ChangeTab() {
  const int tab = mPopupBase->GetSelectTabIdx();
  for (int i = 0; i < panelNest.Count(); i++) SetVisible(panelNest[i], i == tab);
}

void PopupDragoNest::Render() {
  for (auto& tab : node()->AllHereOrBelow<NestTab>()) tab->Render();
}

// --- dragons and guards

void PanelDragoNest::Start() {
  NestTab::Start();
  AddClick(btnEquip, &PanelDragoNest::StartGuarding);
  AddClick(btnUnequip, &PanelDragoNest::StopGuarding);
  AddPopup<PopupDragoBooster>(btnBoost);
  lstDrago->SetHandler(Handler(this, &PanelDragoNest::ShowSelectedDrago));
  ShowGuardDragosAndBoosts();
}

// Keeps the selected dragon at its new index. If it has left, selects the one in its place.
void PanelDragoNest::Render() {
  ShowGuardDragosAndBoosts();
  if (lstDrago->selectedItem) selectIdx = lstDrago->selectedIndex;
  dragos.empty() ? SetVisible(btnEquip, false) : lstDrago->Select(selectIdx);
  if (dragos.empty()) SetVisible(btnUnequip, false);
}

void PanelDragoNest::ShowSelectedDrago() {
  selectIdx = lstDrago->selectedIndex;
  selectDrago = Chosen();
  if (selectDrago) ShowSelectedDetails();
}

void PanelDragoNest::ShowSelectedDetails() {
  const DragoData& drago = *selectDrago;
  spineDrago->SetData(selectDrago);
  SetText(txtDragoNum, "#" + std::to_string(drago.tokenId));
  SetText(txtLevel, "Lv. " + std::to_string(drago.level));
  SetText(txtUpgrade, Nest::FusionLevelText(drago));
  auto now = Table::GetDragoLevelData(drago.level),
       next = Table::GetDragoLevelData(drago.level + 1);
  slLevel->SetValue(now && next ? float(drago.xp - now->xp) / float(std::max(1, next->xp - now->xp))
                                : 1);
  panelDragoInfo->SetData(selectDrago);
  const bool guards = drago.lair && drago.lair->status == Consts::DragoLairStatus::defense;
  // another button is in the same place now
  if (btnEquip->active() == guards) pointer::MarkViewChanged();
  SetVisible(btnEquip, !guards);
  SetVisible(btnUnequip, guards);
}

void PanelDragoNest::ShowGuardDragosAndBoosts() {
  defenceDragos = Data()->GetDefenceDragos();
  const List<int> unlocks = Nest::UnlockingNestLevels(Nest::kGuard);
  const int level = Nest::Level();
  availableSlot = 0;
  List<Ref<Abilities>> all;
  for (int i = 0; i < lstEquipDrago.Count(); i++) {
    const bool known = i < unlocks.Count(), open = known && unlocks[i] <= level;
    if (open) availableSlot = i + 1;
    SetVisible(objEquipLock[i], !open);
    SetText(txtLockLv[i], known ? "Lv." + std::to_string(unlocks[i]) : "");
    const bool taken = i < defenceDragos.Count();
    SetVisible(lstEquipDrago[i], taken);
    if (taken) lstEquipDrago[i]->SetData(defenceDragos[i]);
  }
  for (auto& guard : defenceDragos) {
    for (auto& part : guard->parts) {
      if (!part || !part->ability) continue;
      auto sum = Make<Abilities>(*part->ability);
      sum->value += part->legendsBonus;
      all.Add(sum);
    }
    for (auto& more : guard->bonus) all.Add(more);
  }
  lstBoost->SetInfo(all);
}

void PanelDragoNest::StartGuarding() {
  if (!selectDrago) return;
  if (availableSlot <= defenceDragos.Count())
    return Core::ui()->AddErrorToast("not_enough_drago_slot");
  if (!selectDrago->lair || selectDrago->lair->status != Consts::DragoLairStatus::joined)
    return Core::ui()->AddErrorToast("invalid_drago_status");
  Mutate([id = selectDrago->_id] { return APIService::DragoDefenseIn(id); }, &PanelDragoNest::Load);
}

void PanelDragoNest::StopGuarding() {
  if (selectDrago)
    Mutate([id = selectDrago->_id] { return APIService::DragoDefenseOut(id); },
           &PanelDragoNest::Load);
}

}  // namespace ostravel
