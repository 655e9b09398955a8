// Quests and bag of the first lessons.
#include "kingdom/simulation.h"
#include "services/core.h"
#include "services/time_manager.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/quest_codes.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"

namespace ostravel {

FIELDS(TutorialQuest, Root, mainQuests, sideQuests)
FIELDS(TutorialInventory, Root, ItemList)

namespace {

using Building = Consts::BuildingCode;
using Status = Consts::QuestStatus;

constexpr int kFood = 30102001, kWood = 30102002;  // research
constexpr int kMainQuest = 70100001;
constexpr int kOath = 10104130;  // of fifty spearmen

struct Goal {
  int target, amount;  // a building or a research, and its level
};
// The story's goals, in the order of the quests' codes.
constexpr Goal kStory[] = {{Building::farm, 1},
                           {Building::barrack, 1},
                           {kFood, 1},
                           {Building::lumbercamp, 1},
                           {Building::quarry, 1},
                           {Building::goldmine, 1},
                           {Building::castle, 2},
                           {Building::barrack, 2},
                           {0, 100},
                           {Building::farm, 2},
                           {Building::lumbercamp, 2},
                           {Building::quarry, 2},
                           {Building::goldmine, 2},
                           {Building::arcademy, 2},
                           {kWood, 1},
                           {Building::hallofalliance, 2},
                           {0, 1}};

int LevelOfBuildingOrResearch(int target) {
  auto data = Data();
  for (auto& research : data->kingdom->researches)
    if (research->code == target) return research->level;
  auto building = data->GetMostLvBuilding(target);
  return building ? building->level : 0;
}

Ref<QuestData> NewQuest(int group, int code, int target, int value, int most) {
  auto quest = Make<QuestData>();
  quest->group = group;
  quest->code = code;
  quest->targetCode = target;
  quest->targetValue = most;
  quest->value = std::min(value, most);
  quest->completeRate = float(quest->value) / float(most);
  quest->status = quest->value == most ? Status::complete : Status::run;
  return quest;
}

}  // namespace

// --- quests

void TutorialQuest::Start() {
  if (auto build = node()->Get<TutorialBuild>())
    build->OnUpdate.Add(Callback<int>(this, &TutorialQuest::OnBuildUpdate));
  if (auto train = node()->Get<TutorialTrain>())
    train->OnTrainStart.Add(Handler(this, &TutorialQuest::OnTrainStart));
}

// Leaves out the first quests if they are complete: the server has paid their rewards.
void TutorialQuest::CreateQuests() {
  mainQuests.clear();
  int code = kMainQuest;
  for (auto& goal : kStory) {
    auto quest =
        NewQuest(1, code++, goal.target, LevelOfBuildingOrResearch(goal.target), goal.amount);
    if (!mainQuests.empty() || quest->status == Status::run) mainQuests.Add(quest);
  }
  const int power = Data()->kingdom->power;
  sideQuests = {
      NewQuest(2, 70201001, Building::barrack, LevelOfBuildingOrResearch(Building::barrack), 1),
      NewQuest(2, 70222001, 0, power, 10000), NewQuest(2, 70220101, 0, 0, 5),
      NewQuest(2, 70220201, 0, 0, 5), NewQuest(2, 70220801, 0, 0, 10000)};
  OnUpdate();
}

void TutorialQuest::FulfillQuest(const Ref<QuestData>& quest, int status) {
  if (!quest || quest->status >= status) return;
  quest->status = status;
  quest->value = quest->targetValue;
  quest->completeRate = 1;
  if (quest == mainQuests[0]) OnUpdate();
}

Ref<QuestData> TutorialQuest::FindMainQuest(int target) const {
  for (auto& quest : mainQuests)
    if (quest->targetCode == target) return quest;
  return nullptr;
}

void TutorialQuest::OnBuildUpdate(int buildingCode) {
  FulfillQuest(FindMainQuest(buildingCode), Status::complete);
}

void TutorialQuest::OnResearchUpdate(int researchCode) {
  auto quest = FindMainQuest(researchCode);
  const bool done = quest && quest->status == Status::complete;
  FulfillQuest(quest, done ? Status::claim : Status::complete);
}

// Progress of quests that need no building.
void TutorialQuest::OnTrainStart() {
  auto quest = mainQuests.Get(0);
  if (quest && !quest->targetCode) FulfillQuest(quest, Status::complete);
}

void TutorialQuest::QuestClaimed() {
  auto quest = mainQuests.Get(0);
  if (!quest || quest->status < Status::complete) return;
  if (auto row = Table::GetQuestByCode(quest->code))
    for (auto& reward : row->GetRewards()) AddResource(reward->code, reward->amount);
  // The counters rise when the flying pieces arrive.
  Core::time()->Invoke(Handler(this, [] { KingdomData::OnChanged(); }), 1.3f);
  OnClaimed(quest->code);
  mainQuests.RemoveAt(0);
  OnUpdate();
}

// --- the bag

void TutorialInventory::Start() {
  using Code = Consts::ItemCode;
  for (auto [code, amount] : {std::pair{kOath, 50},
                              {Code::change_name, 1},
                              {Code::target_teleport, 1},
                              {Code::alliance_teleport, 1},
                              {Code::continent_teleport, 1}}) {
    auto item = Make<ItemData>();
    item->code = code;
    item->amount = amount;
    ItemList.Add(item);
  }
}

List<Ref<ItemData>> TutorialInventory::GetItemList(int category) const {
  List<Ref<ItemData>> found;
  for (auto& item : ItemList)
    if (auto row = item->jdItem(); row && row->category == category) found.Add(item);
  return found;
}

void TutorialInventory::ClickUseItem(int code) {
  if (code != kOath) return;
  auto used = Make<ItemUpdate>();
  used->item = Make<ItemData>();
  used->item->code = kOath;
  used->delta = -50;
  Data()->ItemUpdate(used);
  OnItemUpdate();
}

}  // namespace ostravel
