// Leads the player to the place where a quest can be done.
#include "app/common.h"
#include "app/core.h"
#include "app/game_scene_manager.h"
#include "kingdom/kingdom_control.h"
#include "kingdom/obj_building.h"
#include "state/city_records.h"
#include "state/codes.h"
#include "state/data_manager.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"
#include "ui/panel_bottom.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

using Type = Consts::QuestType;

// Turns the city to a place; a tap opens its menu, or the window for building on free land.
bool Focus(int position, bool tap) {
  auto city = KingdomControl::instance;
  auto slot = city ? city->GetBuilding(position) : nullptr;
  if (slot) city->ScreenMove(slot, tap);
  return bool(slot);
}

void BuildNew(int code) {
  auto data = DataManager::instance;
  int position = data->GetEmptyPositionCode();
  if (position == 0) return;
  data->popupInitParam = code;
  Focus(position, true);
}

void BuildingJump(int code) {
  auto building = DataManager::instance->GetMostLvBuilding(code);
  if (!building) return BuildNew(code);
  Focus(building->position, false);
  if (!Table::GetBuildingInfo(code, building->level + 1))
    return Core::ui()->AddErrorToast("max_level");
  CityWindow::Open("PopupBuildingLevelUp", building->position);
}

void WindowJump(int code, const char* window, int parameter) {
  auto data = DataManager::instance;
  auto building = data->GetMostLvBuilding(code);
  if (!building) return BuildNew(code);
  Focus(building->position, false);
  if (parameter) data->popupInitParam = parameter;
  CityWindow::Open(window, building->position);
}

void Window(const char* name) {
  auto ui = Core::ui();
  if (!ui->Popup(name)) ui->AddToast(Common::GetI2Text("COMING SOON"));
}

}  // namespace

void PanelBottom::GetBuildingRecommend() {
  int code = Table::GetNextRecommendBuilding();
  if (code == 0) return Core::ui()->AddErrorToast("no_recommend_building");
  if (auto building = DataManager::instance->GetMostLvBuilding(code))
    Focus(building->position, true);
  else
    BuildNew(code);
}

void PanelBottom::OnClickQuestGo(const Ref<QuestData>& quest) {
  auto row = Table::GetQuestByCode(quest->code);
  int target = quest->targetCode;
  switch (row ? row->type : quest->questType) {
    case Type::build_target: return BuildingJump(target);
    case Type::build_multi_target: return BuildNew(target);
    case Type::build:
    case Type::power_target:
    case Type::power_up:
    case Type::building_power_up:
    case Type::collect_build: return GetBuildingRecommend();
    case Type::research_target:
    case Type::research:
    case Type::research_power_up:
    case Type::collect_research:
      return WindowJump(Consts::BuildingCode::arcademy, "PopupResearch", target);
    case Type::train_target:
    case Type::train:
    case Type::troops_power_up:
    case Type::train_start:
    case Type::total_troops:
    case Type::collect_train:
      return WindowJump(Consts::BuildingCode::barrack, "PopupTrainTroops", target);
    case Type::heal_troops:
      return WindowJump(Consts::BuildingCode::hospital, "PopupHospital", 0);
    case Type::harvest:
    case Type::collect_harvest: return;  // the bubbles over the fields show it
    case Type::use_item_target:
    case Type::use_boost_item:
    case Type::use_resource_item:
    case Type::use_speedup_item: return Window("PopupInventory");
    case Type::help:
    case Type::alliance_join:
    case Type::collect_help: return Window("PopupAlliance");
    default: return GameSceneManager::GoField();
  }
}

}  // namespace ostravel
