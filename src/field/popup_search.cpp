#include "field/popup_search.h"

#include <algorithm>
#include <cmath>

#include "kingdom/building_info.h"
#include "net/api_city.h"
#include "services/common.h"
#include "services/core.h"
#include "state/ability_codes.h"
#include "state/data_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeSearchTarget, UI, objSelect, objCheck)
FIELDS(NodeSearchTime, UI, imgBg, objSelect, txtDistance, txtTime, objLock, txtLv)
FIELDS(PopupSearch, KingdomFocusPopup, lstNodeSearchTarget, lstNodeSearchTime, txtSearchTime,
       btnSearching)

// --- choices

void NodeSearchTarget::SetSelect(bool flag) {
  SetVisible(objSelect, flag);
  SetVisible(objCheck, flag);
}

void NodeSearchTime::SetData(int level) {
  SetLock(PopupSearch::UnlockedDistanceCount() < level);
  auto row = Table::GetWatchTower(level);
  if (!row) return;
  SetText(txtDistance, Common::GetI2Text("distance", Common::ConvertCommaNumber(row->distance)));
  SetText(txtTime, Common::ConvertSecToShortUnits(row->time * 60));
  SetText(txtLv, "Lv." + std::to_string(row->unlock));
}

void NodeSearchTime::SetSelect(bool flag) {
  SetVisible(objSelect, flag);
  SetImage(imgBg, flag ? "Image/bg/bg_color_06" : "Image/bg/bg_color_05");
}

// --- the window

int PopupSearch::UnlockedDistanceCount() {
  return int(std::floor(Data()->ApplyBoost(Consts::AbilityCode::spying_level, 0)));
}

void PopupSearch::SetInfo(int positionCode) {
  if (positionCode != -1) KingdomFocusPopup::SetInfo(positionCode);
}

void PopupSearch::Start() {
  Listen("s/boost/update", &PopupSearch::UpdateUnlockedDistances);
  AddClick(btnSearching, &PopupSearch::OnClickSearch);
  for (int i = 0; i < lstNodeSearchTarget.Count(); ++i)
    AddClick(lstNodeSearchTarget[i]->node(), [this, i] { OnClickTarget(i); });
  for (int i = 0; i < lstNodeSearchTime.Count(); ++i)
    AddClick(lstNodeSearchTime[i]->node(), [this, i] { OnClickTime(i); });
  OnClickTarget(0);
  UpdateUnlockedDistances();
  KingdomFocusPopup::Start();
}

// The watchtower may be upgraded meanwhile.
void PopupSearch::UpdateUnlockedDistances() {
  const int most = UnlockedDistanceCount(), highest = std::min(most, lstNodeSearchTime.Count());
  for (int i = 0; i < lstNodeSearchTime.Count(); ++i) lstNodeSearchTime[i]->SetData(i + 1);
  SetButtonInteractive(btnSearching, most > 0);
  if (selectTimeIdx < 0 || selectTimeIdx >= most) OnClickTime(highest - 1);
}

void PopupSearch::OnClickTarget(int index) {
  selectTargetIdx = index;
  for (int i = 0; i < lstNodeSearchTarget.Count(); ++i)
    lstNodeSearchTarget[i]->SetSelect(i == index);
}

void PopupSearch::OnClickTime(int index) {
  if (UnlockedDistanceCount() < index + 1) return;
  selectTimeIdx = index;
  for (int i = 0; i < lstNodeSearchTime.Count(); ++i) lstNodeSearchTime[i]->SetSelect(i == index);
  if (auto row = Table::GetWatchTower(std::max(index, 0) + 1))
    SetText(txtSearchTime, Common::ConvertSecToTimeString(row->time * 60));
}

void PopupSearch::OnClickSearch() {
  if (selectTimeIdx < 0) return;
  Mutate([this] { return APIService::StartSearch(selectTargetIdx, selectTimeIdx); },
         &PopupSearch::OnSearchResult);
}

void PopupSearch::OnSearchResult() {
  TellPlayer(Common::GetI2Text("title_searching"), Common::GetI2Text("info_searching"));
  Close();
}

}  // namespace ostravel
