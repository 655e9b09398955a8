// How pushes change the state.
#include "engine/core/loop.h"
#include "net/api_city.h"
#include "net/api_items.h"
#include "services/core.h"
#include "state/alliance_records.h"
#include "state/city_codes.h"
#include "state/item_codes.h"
#include "state/mail_codes.h"
#include "state/player.h"
#include "state/profile_records.h"
#include "state/quest_state.h"
#include "state/shop_records.h"
#include "state/shop_state.h"
#include "state/social_records.h"
#include "state/social_state.h"
#include "ui/ui_manager.h"

namespace ostravel {

struct Updates : Player {
  void Task(int code, const char* id, int status, bool isNew = false) {
    auto task = Make<TaskData>();
    task->code = code;
    task->_id = id;
    task->status = status;
    isNew ? data->TaskNew(task) : data->TaskUpdate(task);
  }
  std::string Tasks() const {
    std::string text;
    for (const auto* list : {&data->kingdomTasks, &data->fieldTasks}) {
      for (const auto& task : *list) text += task->_id + std::to_string(task->status) + " ";
      text += "| ";
    }
    return text;
  }
  void Item(const std::string& item, int delta) {
    auto update = Make<ItemUpdate>();
    update->item = A<ItemData>(item);
    update->delta = delta;
    data->ItemUpdate(update);
  }
  void Owns(const char* items) { data->items = ReadList<Ref<ItemData>>(Json::Parse(items)); }
  std::string Items() const {
    std::string text;
    for (const auto& item : data->items)
      text += item->_id + std::to_string(item->code) + "x" + std::to_string(item->amount) + " ";
    return text;
  }
};

TEST_F(Updates, KeepTasksUntilTheirEnd) {
  using Code = Consts::TaskCode;
  using Status = Consts::TaskStatus;
  Task(Code::build, "a", Status::run, true);
  Task(Code::adv_build, "b", Status::run, true);
  Task(Code::train, "t", Status::run, true);
  Task(Code::march, "m", Status::run, true);
  Task(Code::heal, "h", Status::run, true);
  EXPECT_EQ(Tasks(), "a1 b1 t1 | m1 | ") << "healing is kept by the hospital";
  Task(Code::build, "a", Status::run, true);
  Task(Code::march, "m", Status::run, true);
  EXPECT_EQ(Tasks(), "a1 b1 t1 | m1 | ") << "told by the reply and by a push";
  Task(Code::train, "u", Status::run, true);
  EXPECT_EQ(Tasks(), "a1 b1 u1 | m1 | ") << "one training at a time";

  Task(Code::train, "u", Status::complete);
  EXPECT_EQ(Tasks(), "a1 b1 u3 | m1 | ") << "waits to be claimed";
  EXPECT_FALSE(data->IsTask(Code::train));
  EXPECT_EQ(data->GetTrainTask()->_id, "u");
  Task(Code::train, "u", Status::claimed);
  Task(Code::build, "a", Status::complete);
  Task(Code::march_return, "m", Status::run);
  Task(Code::research, "unknown", Status::run);
  EXPECT_EQ(Tasks(), "b1 | m1 | ");
  EXPECT_EQ(data->fieldTasks[0]->code, Code::march_return);
  Task(Code::march_return, "m", Status::cancel);
  Task(Code::research, "", Status::run, true);
  Task(Code::research, "", Status::run, true);
  EXPECT_EQ(Tasks(), "b1 1 | | ") << "one research, also without an id";
}

TEST_F(Updates, ShowTasksInBuildings) {
  using Building = Consts::BuildingCode;
  data->TaskNew(A<TaskData>(R"({"_id": "b", "code": 1, "status": 1, "param": {"position": 5}})"));
  data->TaskNew(A<TaskData>(R"({"_id": "r", "code": 6, "status": 1})"));
  EXPECT_EQ(data->GetBuildingInTask(Building::arcademy, 5)->_id, "b");
  EXPECT_EQ(data->GetBuildingInTask(Building::arcademy, 6)->_id, "r");
  EXPECT_FALSE(data->GetBuildingInTask(Building::barrack, 6));
  EXPECT_FALSE(data->GetBuildingInTask(Building::farm, 6));
  data->kingdomTasks[0]->status = Consts::TaskStatus::complete;
  EXPECT_TRUE(data->GetBuildTask(5));
  EXPECT_FALSE(data->GetBuildingTask(5));
}

TEST_F(Updates, AddAndRemoveItems) {
  Rules(R"({"item": [{"code": 1, "order": 30, "grade": 2}, {"code": 2, "order": 10, "grade": 4},
                     {"code": 3, "order": 20}]})");
  Owns(R"([{"_id": "a", "code": 1, "amount": 5}, {"code": 3, "amount": 2}])");
  Item(R"({"_id": "a", "code": 1, "amount": 7})", 2);
  Item(R"({"code": 2, "amount": 4})", 4);
  EXPECT_EQ(Items(), "2x4 3x2 a1x7 ") << "an item without an id is no other one without an id";
  EXPECT_EQ(Statistics(), " get_legendary:{}");
  Item(R"({"_id": "c", "code": 3, "amount": 9})", 7);
  EXPECT_EQ(Items(), "2x4 c3x9 a1x7 ") << "an entry without an id gets it";
  EXPECT_EQ(Statistics(), "");
  Item(R"({"_id": "b", "code": 2, "amount": 0})", -4);
  Item(R"({"_id": "a", "code": 1, "amount": -1})", -8);
  Item(R"({"_id": "z", "code": 1, "amount": 0})", -1);
  EXPECT_EQ(Items(), "c3x9 ");
  EXPECT_EQ(data->GetNumItem(1), 0);
}

// The reply to a used item and the push about it come in any order, and one of them may be missing.
TEST_F(Updates, SubtractAUsedItemOnce) {
  const char* used = R"({"result": true})";
  const auto push = [&] { Item(R"({"_id": "a", "code": 1, "amount": 3})", -2); };
  const auto use = [&] {
    Owns(R"([{"_id": "a", "code": 1, "amount": 5}])");
    APIService::ItemUse(1, 2);
    loop::Frame(0.001);
  };
  use();
  Reply("/item/use", used);
  EXPECT_EQ(Items(), "a1x3 ");
  push();
  Reply("/item/use", used);
  EXPECT_EQ(Items(), "a1x3 ");
  use();
  push();
  Reply("/item/use", used);
  EXPECT_EQ(Items(), "a1x3 ");
  use();
  Reply("/item/use", R"({"result": false, "err": {"code": "no"}})");
  EXPECT_EQ(Items(), "a1x5 ") << "a refused use takes nothing";
  for (const bool bought : {true, false}) {
    APIService::HealSpeedUp(1, 2, bought);
    Reply("/kingdom/heal/speedup", used);
    EXPECT_EQ(Items(), bought ? "a1x5 " : "a1x3 ");
  }
  const std::string asked = Requests();
  int counted = 0;
  for (size_t at = 0; (at = asked.find("/auth/analytics", at)) != asked.npos; at++) counted++;
  EXPECT_EQ(counted, 3) << "each use is counted once";
}

TEST_F(Updates, RemoveUsedUpItems) {
  Owns(R"([{"code": 1, "amount": 5}, {"code": 2, "amount": 1}, {"code": 1, "amount": 4}])");
  data->useItem(1, 4);
  EXPECT_EQ(Items(), "1x1 2x1 1x4 ");
  EXPECT_EQ(Requests(), "");
  data->useItem(1, 3);
  EXPECT_EQ(Items(), "2x1 1x2 ");
  EXPECT_EQ(Requests(), " /item/list");
  data->useItem(1, 50);
  EXPECT_EQ(Items(), "2x1 ");
  Owns(R"([{"code": 10104024, "amount": 5}])");
  data->useItem(Consts::ItemCode::silver_chest, 1);
  EXPECT_EQ(Items(), "10104024x5 ") << "free chests are counted elsewhere";
}

TEST_F(Updates, UpgradeTreasures) {
  data->treasures = ReadList<Ref<ItemData>>(Json::Parse(R"([
      {"_id": "t", "code": 10500007, "amount": 1, "level": 4, "skillLevel": [1, 2], "piece": 8}])"));
  Reply("/kingdom/treasure/equip",
        R"({"result": true, "equipped": [{"slot": 1, "item": {"_id": "t"}}]})");
  EXPECT_TRUE(data->treasures[0]->equipped);
  Item(R"({"_id": "t", "code": 10500007, "amount": 1, "level": 4, "skillLevel": [2, 2]})", 0);
  EXPECT_EQ(Statistics(), " gear_upgrade:{}");
  EXPECT_EQ(data->treasures[0]->piece, 8);
  EXPECT_TRUE(data->treasures[0]->equipped);
  EXPECT_EQ(data->equippedTreasures[0]->item->skillLevel[0], 2);
  Item(R"({"_id": "t", "code": 10500007, "amount": 1, "level": 5, "skillLevel": [3, 3]})", 0);
  EXPECT_EQ(Statistics(), " gear_full:{}");
  EXPECT_EQ(data->GetItemData(10500007)->level, 5) << "the skill that it lends asks for it";
  Item(R"({"_id": "p", "code": 10600007, "amount": 20})", 12);
  EXPECT_EQ(data->treasures[0]->piece, 20) << "its pieces are items of their own";
  Item(R"({"_id": "u", "code": 10500008, "amount": 1})", 0);
  EXPECT_EQ(data->treasures.Count(), 2);
  Item(R"({"_id": "q", "code": 10600009, "amount": 3})", 3);
  ASSERT_TRUE(data->GetTreasureData(10500009))
      << "found while all windows about treasures are open";
  EXPECT_EQ(data->GetTreasureData(10500009)->piece, 3);
  Item(R"({"_id": "v", "code": 10500009, "amount": 1, "piece": 1})", 1);
  EXPECT_EQ(data->treasures.Count(), 3);
}

TEST_F(Updates, MarkNewItems) {
  Rules(R"({"item": [{"code": 1, "ability_1": 106}, {"code": 2, "ability_1": 128},
                     {"code": 3, "ability_1": 44}]})");
  int toasts = 0;
  Core::ui()->StartListening(Handler(data.get(), [&] { toasts++; }));
  for (int code : {1, 2, 3, 10104131})
    Item("{\"_id\": \"" + std::to_string(code) +
             "\", \"amount\": 1, \"code\": " + std::to_string(code) + "}",
         1);
  EXPECT_EQ(data->newItem, 3);
  EXPECT_EQ(data->newGainItems, (std::map<int, bool>{{1, false}, {2, false}, {10104131, false}}))
      << "the bag shows which";
  EXPECT_EQ(toasts, 1);
}

TEST_F(Updates, SetResourcesAndPoints) {
  Kingdom(R"({"resources": [1, 2, 3, 4, 5], "level": 3, "vip": {"level": 2, "point": 10},
              "troops": [{"code": 7, "amount": 1}], "alliance": {"_id": "x", "level": 1}})");
  data->ResourceUpdate(A<ResourceUpdate>(R"({"resourceIdx": 2, "value": 5000000000})"));
  data->ResourceUpdate(A<ResourceUpdate>(R"({"resourceIdx": 9, "value": 1})"));
  EXPECT_EQ(data->kingdom->resources, (List<int64_t>{1, 2, 5000000000, 4, 5}));
  data->ResourceUpdate(A<ResourceUpdate>(R"({"resourceIdx": 0, "value": 1, "values": [6, 7]})"));
  EXPECT_EQ(data->kingdom->resources, (List<int64_t>{6, 7, 5000000000, 4, 5}));

  data->CrystalUpdate(A<CrystalUpdate>(R"({"delta": -500, "value": 20, "code": "speedup"})"));
  data->CrystalUpdate(A<CrystalUpdate>(R"({"delta": 0, "value": 30})"));
  EXPECT_EQ(data->kingdom->crystal, 30);
  EXPECT_EQ(Statistics(), R"( use_crystal:{"amount":"-500","code":"speedup"})");

  data->VIPUpdate(A<VIPUpdate>(R"({"vip": {"level": 2, "point": 60}})"));
  EXPECT_EQ(data->kingdom->vip->point, 60) << "also when the level stays";
  data->TroopUpdate(A<TroopUpdate>(R"({"troopCode": 7, "value": 40})"));
  data->TroopUpdate(A<TroopUpdate>(R"({"troopCode": 8, "value": 50})"));
  EXPECT_EQ(data->GetTroopAmount(7), 40);
  EXPECT_EQ(data->GetTroopAmount(8), 50);
  data->AllianceLevelUpdate(A<AllianceLevelData>(R"({"id": "y", "level": 9})"));
  EXPECT_EQ(data->kingdom->alliance->level, 1);

  data->ReddotList({1, 2, 3});
  for (int place : {-1, 1, 3})
    data->ReddotUpdate(
        A<ReddotUpdate>(R"({"count": 9, "reddotIdx": )" + std::to_string(place) + "}"));
  EXPECT_EQ(data->reddots, (List<int>{1, 9, 3}));
}

TEST_F(Updates, KeepBuildingsInTheirPlaces) {
  Kingdom(R"({"level": 3, "buildings": [{"position": 1, "code": 40100101, "level": 3}]})");
  auto build = [&](int position, int code, int level, bool isNew) {
    auto building = Make<Buildings>();
    building->position = position;
    building->code = code;
    building->level = level;
    isNew ? data->BuildNew(building) : data->BuildUpdate(building);
  };
  build(101, 40100202, 1, true);
  build(101, 40100202, 1, true);
  EXPECT_EQ(data->kingdom->buildings.Count(), 2) << "told twice, built once";
  build(101, 40100202, 2, false);
  build(102, 40100203, 1, false);
  EXPECT_EQ(data->kingdom->buildings.Count(), 2) << "an unknown slot has nothing to change";
  EXPECT_EQ(data->kingdom->level, 3);
  build(1, 40100101, 4, false);
  EXPECT_EQ(data->kingdom->level, 4) << "the castle's level is the kingdom's";
  data->BuildDemolish(101);
  data->BuildDemolish(101);
  EXPECT_EQ(data->kingdom->buildings.Count(), 1);
}

TEST_F(Updates, ReplaceQuests) {
  auto quests = [](const char* json) { return ReadList<Ref<QuestData>>(Json::Parse(json)); };
  SessionState<QuestState>()->mainQuests = quests(R"([{"code": 1, "status": 1}])");
  SessionState<QuestState>()->sideQuests =
      quests(R"([{"code": 2, "status": 1}, {"code": 3, "status": 1}])");
  SessionState<QuestState>()->dailyQuest = Make<DailyQuestData>();
  SessionState<QuestState>()->dailyQuest->quests = quests(R"([{"code": 4, "status": 1}])");
  auto push = [&](int group, int code, int status) {
    auto quest = Make<QuestData>();
    quest->group = group;
    quest->code = code;
    quest->status = status;
    SessionState<QuestState>()->QuestUpdate(quest);
    std::string text;
    for (const auto* list :
         {&SessionState<QuestState>()->mainQuests, &SessionState<QuestState>()->sideQuests,
          &SessionState<QuestState>()->dailyQuest->quests}) {
      for (const auto& one : *list)
        text += std::to_string(one->code) + ":" + std::to_string(one->status) + " ";
      text += "| ";
    }
    return text;
  };
  EXPECT_EQ(push(1, 1, 2), "1:2 | 2:1 3:1 | 4:1 | ");
  EXPECT_EQ(push(1, 9, 2), "1:2 | 2:1 3:1 | 4:1 | ");
  EXPECT_EQ(push(2, 3, 2), "1:2 | 3:2 2:1 | 4:1 | ") << "done ones first";
  EXPECT_EQ(push(2, 5, 1), "1:2 | 3:2 2:1 | 4:1 | ");
  EXPECT_EQ(push(2, 6, 2), "1:2 | 6:2 3:2 | 4:1 | ") << "the list keeps its length";
  EXPECT_EQ(push(11, 4, 2), "1:2 | 6:2 3:2 | 4:2 | ");
  SessionState<QuestState>()->sideQuests.clear();
  EXPECT_EQ(push(2, 7, 2), "1:2 | | 4:2 | ");
}

TEST_F(Updates, AddOffersNoticesAndMailOnce) {
  auto pkg = [](const char* id, int code, int left) {
    auto one = Make<KingdomPkgData>();
    one->_id = id;
    one->numRemain = left;
    if (code) one->package = Make<PkgData>();
    if (code) one->package->code = code;
    return one;
  };
  SessionState<ShopState>()->AddPopupPkg(pkg("a", 1, 3));
  SessionState<ShopState>()->AddPopupPkg(pkg("a", 1, 3));
  SessionState<ShopState>()->AddPopupPkg(pkg("b", 2, 3));
  SessionState<ShopState>()->AddPopupPkg(pkg("c", 0, 3));
  ASSERT_EQ(SessionState<ShopState>()->popupPkgs.Count(), 3);
  SessionState<ShopState>()->UpdatePkg(pkg("d", 2, 2));
  SessionState<ShopState>()->UpdatePkg(pkg("e", 9, 0));
  SessionState<ShopState>()->UpdatePkg(pkg("f", 1, 0));
  ASSERT_EQ(SessionState<ShopState>()->popupPkgs.Count(), 2);
  EXPECT_EQ(SessionState<ShopState>()->popupPkgs[0]->_id, "d");
  SessionState<ShopState>()->RemovePopupPkg(pkg("", 2, 1));
  EXPECT_EQ(SessionState<ShopState>()->popupPkgs.Count(), 1);

  int news = 0;
  data->OnNoticeUpdate.Add(Handler(data.get(), [&] { news++; }));
  data->NoticeUpdate(A<NoticeData>(R"({"_id": "n", "show": true})"));
  EXPECT_FALSE(data->noticeList[0]->show);
  data->noticeList[0]->show = true;
  data->NoticeUpdate(A<NoticeData>(R"({"_id": "n", "text": "new"})"));
  EXPECT_TRUE(data->noticeList[0]->show) << "it was shown already";
  EXPECT_EQ(news, 1);

  SessionState<SocialState>()->mailCategory = Consts::MailCategory::report;
  for (const char* mail : {R"({"_id": "1", "type": 21})", R"({"_id": "2", "type": 22})",
                           R"({"_id": "2", "type": 22})", R"({"_id": "3", "type": 11})"})
    SessionState<SocialState>()->MailNew(A<MailData>(mail));
  ASSERT_EQ(SessionState<SocialState>()->mails.Count(), 2);
  EXPECT_EQ(SessionState<SocialState>()->mails[0]->_id, "2")
      << "the newest first, of the open category only";
}

}  // namespace ostravel
