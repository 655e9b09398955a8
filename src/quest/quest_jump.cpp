#include "quest/quest_jump.h"

#include "alliance/popup_alliance.h"
#include "chain/popup_invite_klaytn.h"
#include "engine/core/random.h"
#include "field/field_control.h"
#include "field/panel_find.h"
#include "kingdom/city_jump.h"
#include "kingdom/kingdom_control.h"
#include "profile/popup_kingdom_profile.h"
#include "quest/popup_gathering_event.h"
#include "quest/popup_quest.h"
#include "services/common.h"
#include "services/core.h"
#include "shop/popup_inventory.h"
#include "state/city_codes.h"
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

// The story's monsters are near the castle.
void RunWithMapAtCastle(std::function<void()> jump) {
  GameSceneManager::Go("Field", Handler::Detached([jump = std::move(jump)] {
                         if (auto map = FieldControl::instance)
                           map->SetGrid(Data()->kingdom->GetLoc());
                         jump();
                       }),
                       {});
}

void SearchMap(int code, int level = 0) {
  RunWithMapAtCastle([code, level] {
    if (auto* find = Find<PanelFind>()) find->StartSearch(code, level);
  });
}

// Opens the map for a quest to scout or attack, with a hint which button to use. The player chooses
// the target.
void OpenMapAndToastHint(const char* buttonText) {
  RunWithMapAtCastle([buttonText] {
    Core::ui()->AddToast(Common::GetI2Text("quest_tap_castle", Common::GetI2Text(buttonText)));
  });
}

// Finds a field for this resource, or for food if any counts.
void JumpToField(int resource) {
  using Resource = Consts::ResourceCode;
  SearchMap(resource > Resource::food && resource <= Resource::gold
                ? Fo::mine_food + resource - Resource::food
                : Fo::mine_food);
}

// Opens the place where points are earned. `target` tells the action that counts.
void JumpForPoints(int target) {
  constexpr int kTraining = 101, kMonsters = 102, kGathering = 103;
  if (target == kTraining) CityJump::OpenTraining(Consts::TroopCode::militia);
  if (target == kMonsters) SearchMap(Fo::monster);
  if (target == kGathering) SearchMap(random::Range(int(Fo::mine_food), Fo::mine_stone + 1));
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

// Closes the windows with quests, which would cover the place.
void QuestJump::CloseQuestWindows() {
  Core::ui()->NoAniHidePopup<PopupQuest>();
  Core::ui()->NoAniHidePopup<PopupGatheringEvent>();
  Core::ui()->NoAniHidePopup<PopupInviteKlaytn>();
}

void QuestJump::To(const Ref<QuestData>& quest) {
  if (auto city = KingdomControl::instance) city->CloseMenu();
  auto row = Table::GetQuestByCode(quest->code);
  int target = quest->targetCode;
  switch (row ? row->type : quest->questType) {
    case Type::build_target:
      return CityJump::ToUpgrade(target);
    case Type::build_multi_target:
      return CityJump::OpenFreePlaceFor(target);
    case Type::build:
    case Type::power_target:
    case Type::power_up:
    case Type::building_power_up:
    case Type::collect_build:
      return CityJump::ToRecommendedBuilding();
    case Type::research_target:
    case Type::research:
    case Type::research_power_up:
    case Type::collect_research:
      return CityJump::OpenResearch(target);
    case Type::train_target:
    case Type::train:
    case Type::troops_power_up:
    case Type::train_start:
    case Type::total_troops:
    case Type::collect_train:
      return CityJump::OpenTraining(target);
    case Type::train_infantry:
      return CityJump::OpenTraining(Consts::TroopCode::militia);
    case Type::train_ranged:
      return CityJump::OpenTraining(Consts::TroopCode::hunter);
    case Type::train_cavalry:
      return CityJump::OpenTraining(Consts::TroopCode::stableman);
    case Type::heal_troops:
      return CityJump::OpenBuildingWindow(Building::hospital, "PopupHospital");
    case Type::buy_caravan:
      return CityJump::OpenBuildingWindow(Building::tradingpost, "PopupCaravan");
    case Type::equip_treasure:
      return CityJump::OpenBuildingWindow(Building::treasurehouse, "PopupTreasureHouse");
    case Type::harvest:
    case Type::collect_harvest:
      return CityJump::OpenResourceBuildingMenu(target);
    case Type::use_item_target:
    case Type::use_resource_item:
      return ShowBag(PopupInventory::kResources);
    case Type::use_boost_item:
      return ShowBag(PopupInventory::kBoosts);
    case Type::use_speedup_item:
      ShowBag(PopupInventory::kSpeedups);
      // hourglasses can't be used from the bag
      Core::ui()->AddToast(Common::GetI2Text("inventory_speedup_hint"));
      return;
    case Type::alliance_join:
      return ShowAlliance("");
    case Type::help:
    case Type::collect_help:
      return ShowAlliance("ALLIANCE_HELP");
    case Type::change_profile_img:
      return ShowProfile(2);  // with an arrow at the picture
    case Type::change_profile_name:
      return ShowProfile(1);  // with an arrow at the name
    case Type::gathering_target:
    case Type::gathering:
    case Type::collect_gathering:
      return JumpToField(target);
    case Type::monster_target:
      return SearchMap(target, row ? row->purpose_2 : quest->targetCode2);
    case Type::monster_target_no_level:
      return SearchMap(target);
    case Type::monster:
    case Type::collect_kill_monster:
      return SearchMap(Fo::monster);
    case Type::event_point:
      return JumpForPoints(target);
    case Type::kill_troops:
      return OpenMapAndToastHint("Battle");
    case Type::spy:
      return OpenMapAndToastHint("Spy");
  }
}

}  // namespace ostravel
