#include "kingdom/city_jump.h"

#include <algorithm>

#include "kingdom/kingdom_control.h"
#include "kingdom/obj_building.h"
#include "services/common.h"
#include "services/core.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/game_scene_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

using Building = Consts::BuildingCode;

void RunInCity(std::function<void()> jump) {
  GameSceneManager::Go("Kingdom", Handler::Detached(std::move(jump)), {});
}

// Moves the view to a position. With `tap`, opens its menu, or the window to build there if it is
// free.
void Focus(int position, bool tap) {
  auto city = KingdomControl::instance;
  if (auto slot = city ? city->FindSlot(position) : nullptr) city->ScreenMove(slot, tap);
}

void ShowWithMenu(int position) {
  auto city = KingdomControl::instance;
  if (auto slot = city ? city->FindSlot(position) : nullptr) city->FocusWithMenu(slot);
}

// Shows the reason why something isn't possible, and opens the menu that helps.
void ShowReasonAndMenu(const std::string& key, int position) {
  Core::ui()->AddToast(Common::GetI2Text(key));
  ShowWithMenu(position);
}

// Whether the next level of the castle requires this building.
bool IsRequiredForCastle(int code) {
  auto castle = Data()->GetMostLvBuilding(Building::castle);
  if (!Table::GetBuildingInfo(castle->code, castle->level + 1)) return false;
  const auto needs =
      Data()->GetUpgradeBuildingInfo(castle->code, castle->level + 1)->needs->buildings;
  return std::any_of(needs.begin(), needs.end(), [&](auto& need) { return need->code == code; });
}

// Shows a free place for a new building. Higher castle levels clear more land. If everything is
// built up, or the castle requires this very building, suggests one to destroy.
void SuggestHowToMakeRoom(int code) {
  int locked = 0;
  for (auto& row : Table::lstPosition())
    if (row->lockLevel * 5 > Data()->kingdom->level && (!locked || row->lockLevel < locked))
      locked = row->lockLevel;
  if (locked && !IsRequiredForCastle(code))
    return ShowReasonAndMenu("info_lock_level_" + std::to_string(locked),
                             Data()->GetMostLvBuilding(Building::castle)->position);
  Ref<Buildings> spare;
  for (auto& building : Data()->kingdom->buildings) {
    int kind = building->code;
    if (kind < Building::farm || kind > Building::goldmine || kind == code) continue;
    // The building can't be destroyed now.
    if (building->state != Consts::BuildingState::normal) continue;
    if (Data()->GetNumBuildings(kind) > 1 && (!spare || building->level < spare->level))
      spare = building;
  }
  Core::ui()->AddToast(Common::GetI2Text("no_land_left"));
  if (!spare) return;
  Focus(spare->position, false);
  CityWindow::Open("PopupBuildingInfo", spare->position);  // with the button to destroy it
}

void BuildNew(int code) {
  int position = Data()->GetEmptyPositionCode();
  if (position == 0) return SuggestHowToMakeRoom(code);
  Data()->popupInitParam = code;
  Focus(position, true);
}

void FocusAndOpenWindow(int buildingCode, const char* window, int parameter = 0) {
  auto building = Data()->GetMostLvBuilding(buildingCode);
  if (!building) return;
  if (building->level == 0) return Focus(building->position, true);  // under construction
  Focus(building->position, false);
  if (parameter) Data()->popupInitParam = parameter;
  CityWindow::Open(window, building->position);
}

// Whether a task is complete, but not claimed yet: until then the building can't start another one.
bool HasUnclaimedTask(int taskCode) {
  const auto& tasks = Data()->kingdomTasks;
  return std::any_of(tasks.begin(), tasks.end(), [&](const auto& task) {
    return task->code == taskCode && task->status == Consts::TaskStatus::complete;
  });
}

}  // namespace

void CityJump::ToRecommendedBuilding() {
  int code = Table::GetNextRecommendBuilding();
  if (code == 0) return Core::ui()->AddErrorToast("no_recommend_building");
  RunInCity([code] {
    auto building = Data()->GetMostLvBuilding(code);
    if (!building) return BuildNew(code);
    ShowWithMenu(building->position);
  });
}

void CityJump::OpenFreePlaceFor(int buildingCode) {
  RunInCity([buildingCode] { BuildNew(buildingCode); });
}

void CityJump::ToUpgrade(int code) {
  RunInCity([code] {
    auto building = Data()->GetMostLvBuilding(code);
    if (!building) return BuildNew(code);
    if (code == Building::arcademy && Data()->IsTask(Consts::TaskCode::research))
      return ShowReasonAndMenu("academy_learns", building->position);
    Focus(building->position, false);
    if (!Table::GetBuildingInfo(code, building->level + 1))
      return Core::ui()->AddErrorToast("max_level");
    CityWindow::Open("PopupBuildingLevelUp", building->position);
  });
}

void CityJump::OpenResearch(int code) {
  RunInCity([code] {
    auto academy = Data()->GetMostLvBuilding(Building::arcademy);
    if (!academy) return;
    if (HasUnclaimedTask(Consts::TaskCode::research)) return Focus(academy->position, true);
    if (academy->state == Consts::BuildingState::in_construct)
      return ShowReasonAndMenu("academy_grows", academy->position);
    FocusAndOpenWindow(Building::arcademy, "PopupResearch", code);
  });
}

// Shows the barracks, or a place to build the first ones.
void CityJump::OpenTraining(int troopCode) {
  RunInCity([troopCode] {
    auto barracks = Data()->GetMostLvBuilding(Building::barrack);
    if (!barracks) return BuildNew(Building::barrack);
    if (HasUnclaimedTask(Consts::TaskCode::train)) return Focus(barracks->position, true);
    FocusAndOpenWindow(Building::barrack, "PopupTrainTroops", troopCode);
  });
}

// Shows the field and its menu, or a place to build the first one. Only full fields have a bubble.
void CityJump::OpenResourceBuildingMenu(int resource) {
  RunInCity([resource] {
    using Resource = Consts::ResourceCode;
    const int field = Building::farm + std::max(resource - Resource::food, 0);
    auto own = Data()->GetMostLvBuilding(field);
    own ? ShowWithMenu(own->position) : BuildNew(field);
  });
}

void CityJump::OpenBuildingWindow(int building, const char* window) {
  RunInCity([=] { FocusAndOpenWindow(building, window); });
}

}  // namespace ostravel
