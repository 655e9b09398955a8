#include "quest/quest_jump.h"

#include <algorithm>

#include "alliance/popup_alliance.h"
#include "chain/popup_invite_klaytn.h"
#include "engine/core/random.h"
#include "field/field_control.h"
#include "field/panel_find.h"
#include "kingdom/kingdom_control.h"
#include "kingdom/obj_building.h"
#include "profile/popup_kingdom_profile.h"
#include "quest/popup_gathering_event.h"
#include "quest/popup_quest.h"
#include "services/common.h"
#include "services/core.h"
#include "shop/popup_inventory.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_codes.h"
#include "state/quest_codes.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"
#include "state/troop_codes.h"
#include "ui/game_scene_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

using Building = Consts::BuildingCode;
using Fo = Consts::FoCode;
using Type = Consts::QuestType;

DataManager* Data() { return DataManager::instance.get(); }

// The city comes first where the player is elsewhere.
void InCity(std::function<void()> jump) {
  GameSceneManager::Go("Kingdom", Handler::Free(std::move(jump)), {});
}

// Turns the city to a place; a tap opens its menu, or the window for building on free land.
void Focus(int position, bool tap) {
  auto city = KingdomControl::instance;
  if (auto slot = city ? city->GetBuilding(position) : nullptr) city->ScreenMove(slot, tap);
}

void LeadTo(int position) {
  auto city = KingdomControl::instance;
  if (auto slot = city ? city->GetBuilding(position) : nullptr) city->LeadTo(slot);
}

// Says what is in the way, and opens the menu that helps.
void InTheWay(const std::string& key, int position) {
  Core::ui()->AddToast(Common::GetI2Text(key));
  LeadTo(position);
}

// Whether the castle can't grow before this is built
bool HoldsBackCastle(int code) {
  auto castle = Data()->GetMostLvBuilding(Building::castle);
  if (!Table::GetBuildingInfo(castle->code, castle->level + 1)) return false;
  const auto needs =
      Data()->GetUpgradeBuildingInfo(castle->code, castle->level + 1)->needs->buildings;
  return std::any_of(needs.begin(), needs.end(), [&](auto& need) { return need->code == code; });
}

// Leads to land for a new building. A higher level of the castle clears more land; when all land is
// cleared, or the castle waits for this very building, an old one must make room.
void FindLand(int code) {
  int locked = 0;
  for (auto& row : Table::lstPosition())
    if (row->lockLevel * 5 > Data()->kingdom->level && (!locked || row->lockLevel < locked))
      locked = row->lockLevel;
  if (locked && !HoldsBackCastle(code))
    return InTheWay("info_lock_level_" + std::to_string(locked),
                    Data()->GetMostLvBuilding(Building::castle)->position);
  Ref<Buildings> spare;
  for (auto& building : Data()->kingdom->buildings) {
    int kind = building->code;
    if (kind < Building::farm || kind > Building::goldmine || kind == code) continue;
    if (building->state != Consts::BuildingState::normal) continue;  // it can't be torn down now
    if (Data()->GetNumBuildings(kind) > 1 && (!spare || building->level < spare->level))
      spare = building;
  }
  Core::ui()->AddToast(Common::GetI2Text("no_land_left"));
  if (!spare) return;
  Focus(spare->position, false);
  CityWindow::Open("PopupBuildingInfo", spare->position);  // where it can be torn down
}

void BuildNew(int code) {
  int position = Data()->GetEmptyPositionCode();
  if (position == 0) return FindLand(code);
  Data()->popupInitParam = code;
  Focus(position, true);
}

void BuildingJump(int code) {
  auto building = Data()->GetMostLvBuilding(code);
  if (!building) return BuildNew(code);
  if (code == Building::arcademy && Data()->IsTask(Consts::TaskCode::research))
    return InTheWay("academy_learns", building->position);
  Focus(building->position, false);
  if (!Table::GetBuildingInfo(code, building->level + 1))
    return Core::ui()->AddErrorToast("max_level");
  CityWindow::Open("PopupBuildingLevelUp", building->position);
}

// Nothing where the kingdom has no such building.
void WindowJump(int code, const char* window, int parameter = 0) {
  auto building = Data()->GetMostLvBuilding(code);
  if (!building) return;
  if (building->level == 0) return Focus(building->position, true);  // it is being built
  Focus(building->position, false);
  if (parameter) Data()->popupInitParam = parameter;
  CityWindow::Open(window, building->position);
}

// The map shows the castle first, wherever the player has looked before: there live the monsters of
// the story, and the way is short.
void OnMap(std::function<void()> jump) {
  GameSceneManager::Go("Field", Handler::Free([jump = std::move(jump)] {
                         if (auto map = FieldControl::instance)
                           map->SetGrid(Data()->kingdom->GetLoc());
                         jump();
                       }),
                       {});
}

void Seek(int code, int level = 0) {
  OnMap([code, level] {
    if (auto* find = Find<PanelFind>()) find->Find(code, level);
  });
}

// Leads to the map for a quest to scout or attack. The player chooses whom, and reads which button
// to tap.
void FoeJump(const char* button) {
  OnMap([button] {
    Core::ui()->AddToast(Common::GetI2Text("quest_tap_castle", Common::GetI2Text(button)));
  });
}

// A field with this resource; food where the quest takes any.
void GatherJump(int resource) {
  using Resource = Consts::ResourceCode;
  Seek(resource > Resource::food && resource <= Resource::gold
           ? Fo::mine_food + resource - Resource::food
           : Fo::mine_food);
}

// Leads to the field and its menu, or to building the first one. A bubble shows only over what is
// ripe.
void HarvestJump(int resource) {
  using Resource = Consts::ResourceCode;
  const int field = Building::farm + std::max(resource - Resource::food, 0);
  auto own = Data()->GetMostLvBuilding(field);
  own ? LeadTo(own->position) : BuildNew(field);
}

// Whether a task is done, and its people wait to be called out. Before that the building can begin
// nothing new.
bool IsDone(int taskCode) {
  const auto& tasks = Data()->kingdomTasks;
  return std::any_of(tasks.begin(), tasks.end(), [&](const auto& task) {
    return task->code == taskCode && task->status == Consts::TaskStatus::complete;
  });
}

// Leads to the barracks, or to building the first ones.
void BarracksJump(int troopCode) {
  InCity([troopCode] {
    auto barracks = Data()->GetMostLvBuilding(Building::barrack);
    if (!barracks) return BuildNew(Building::barrack);
    if (IsDone(Consts::TaskCode::train)) return Focus(barracks->position, true);
    WindowJump(Building::barrack, "PopupTrainTroops", troopCode);
  });
}

// Events count points for several things; the target says which.
void PointsJump(int target) {
  constexpr int kTraining = 101, kMonsters = 102, kGathering = 103;
  if (target == kTraining) BarracksJump(Consts::TroopCode::militia);
  if (target == kMonsters) Seek(Fo::monster);
  if (target == kGathering) Seek(random::Range(int(Fo::mine_food), Fo::mine_stone + 1));
}

void AcademyJump(int research) {
  auto academy = Data()->GetMostLvBuilding(Building::arcademy);
  if (!academy) return;
  if (IsDone(Consts::TaskCode::research)) return Focus(academy->position, true);
  if (academy->state == Consts::BuildingState::in_construct)
    return InTheWay("academy_grows", academy->position);
  WindowJump(Building::arcademy, "PopupResearch", research);
}

void ShowProfile(int arrow) {
  if (auto profile = Core::ui()->Open<PopupKingdomProfile>()) profile->SetMyProfile(arrow);
}

void ShowAlliance(const char* entry) {
  if (auto alliance = Core::ui()->Open<PopupAlliance>()) alliance->firstEntry = entry;
}

void ShowBag(int tab) {
  if (auto bag = Core::ui()->Open<PopupInventory>()) bag->firstTab = tab;
}

}  // namespace

// Closes the windows that list quests, which would cover the place where the quest is done.
void QuestJump::LeaveQuests() {
  Core::ui()->NoAniHidePopup<PopupQuest>();
  Core::ui()->NoAniHidePopup<PopupGatheringEvent>();
  Core::ui()->NoAniHidePopup<PopupInviteKlaytn>();
}

void QuestJump::ToNextBuilding() {
  LeaveQuests();
  int code = Table::GetNextRecommendBuilding();
  if (code == 0) return Core::ui()->AddErrorToast("no_recommend_building");
  InCity([code] {
    auto building = Data()->GetMostLvBuilding(code);
    if (!building) return BuildNew(code);
    LeadTo(building->position);
  });
}

void QuestJump::ToNewBuilding(int code) { BuildNew(code); }

void QuestJump::To(const Ref<QuestData>& quest) {
  if (auto city = KingdomControl::instance) city->CloseMenu();
  auto row = Table::GetQuestByCode(quest->code);
  int target = quest->targetCode;
  switch (row ? row->type : quest->questType) {
    case Type::build_target:
      return InCity([target] { BuildingJump(target); });
    case Type::build_multi_target:
      return InCity([target] { BuildNew(target); });
    case Type::build:
    case Type::power_target:
    case Type::power_up:
    case Type::building_power_up:
    case Type::collect_build:
      return ToNextBuilding();
    case Type::research_target:
    case Type::research:
    case Type::research_power_up:
    case Type::collect_research:
      return InCity([target] { AcademyJump(target); });
    case Type::train_target:
    case Type::train:
    case Type::troops_power_up:
    case Type::train_start:
    case Type::total_troops:
    case Type::collect_train:
      return BarracksJump(target);
    case Type::train_infantry:
      return BarracksJump(Consts::TroopCode::militia);
    case Type::train_ranged:
      return BarracksJump(Consts::TroopCode::hunter);
    case Type::train_cavalry:
      return BarracksJump(Consts::TroopCode::stableman);
    case Type::heal_troops:
      return InCity([] { WindowJump(Building::hospital, "PopupHospital"); });
    case Type::buy_caravan:
      return InCity([] { WindowJump(Building::tradingpost, "PopupCaravan"); });
    case Type::equip_treasure:
      return InCity([] { WindowJump(Building::treasurehouse, "PopupTreasureHouse"); });
    case Type::harvest:
    case Type::collect_harvest:
      return InCity([target] { HarvestJump(target); });
    case Type::use_item_target:
    case Type::use_resource_item:
      return ShowBag(PopupInventory::kResources);
    case Type::use_boost_item:
      return ShowBag(PopupInventory::kBoosts);
    case Type::use_speedup_item:
      ShowBag(PopupInventory::kSpeedups);
      Core::ui()->AddToast(Common::GetI2Text("inventory_speedup_hint"));  // not from the bag
      return;
    case Type::alliance_join:
      return ShowAlliance("");
    case Type::help:
    case Type::collect_help:
      return ShowAlliance("ALLIANCE_HELP");
    case Type::change_profile_img:
      return ShowProfile(2);  // an arrow points at the picture
    case Type::change_profile_name:
      return ShowProfile(1);  // and at the name
    case Type::gathering_target:
    case Type::gathering:
    case Type::collect_gathering:
      return GatherJump(target);
    case Type::monster_target:
      return Seek(target, row ? row->purpose_2 : quest->targetCode2);
    case Type::monster_target_no_level:
      return Seek(target);
    case Type::monster:
    case Type::collect_kill_monster:
      return Seek(Fo::monster);
    case Type::event_point:
      return PointsJump(target);
    case Type::kill_troops:
      return FoeJump("Battle");
    case Type::spy:
      return FoeJump("Spy");
  }
}

}  // namespace ostravel
