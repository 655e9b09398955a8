// Functions of records.
#include "engine/data/text.h"
#include "state/field_codes.h"
#include "state/player.h"

namespace ostravel {

struct Records : Player {};

TEST_F(Records, ShowTheHospitalAsATask) {
  Rules(R"({"troop": [{"code": 1, "heal_time": 2}, {"code": 2, "heal_time": 0}]})");
  struct Case {
    const char *what, *param;
    int started, ended;  // seconds since the last collection; without a task if both are 0
  };
  const Case cases[] = {
      {"waiting", R"({"wounded": [[{"code": 1, "amount": 30}], [{"code": 1, "amount": 10}]]})", 0,
       40},
      {"half done", R"({"wounded": [[{"code": 1, "amount": 30}]],
                        "cured": [[{"code": 1, "amount": 10}]]})",
       -10, 30},
      {"done", R"({"cured": [[{"code": 1, "amount": 10}]]})", -10, 0},
      {"healed at once", R"({"wounded": [[{"code": 2, "amount": 10}]]})", 0, 0},
      {"empty", "{}", 0, 0},
  };
  for (const Case& c : cases) {
    Kingdom(std::string(R"({"buildings": [{"code": 40100101}, {"code": 40100106, "param": )") +
            c.param + R"(, "lastHarvested": "2026-03-10T12:00:00Z"}]})");
    Boosts("[[30, 2, 1]]");  // twice as fast
    auto task = data->kingdom->GetHealTask();
    ASSERT_EQ(bool(task), c.started != 0 || c.ended != 0) << c.what;
    if (!task) continue;
    EXPECT_TRUE(task->IsHeal());
    EXPECT_DOUBLE_EQ(task->started - clock::Wall(), c.started) << c.what;
    EXPECT_DOUBLE_EQ(task->expectedEnded - clock::Wall(), c.ended) << c.what;
    EXPECT_EQ(task->time, c.ended - c.started) << c.what;
  }
  Kingdom("{}");
  EXPECT_FALSE(data->kingdom->GetHealTask());
}

TEST_F(Records, KnowUpgradableTreasures) {
  Rules(R"({"item": [{"code": 10500001, "grade": 1}, {"code": 10500005, "grade": 5}],
            "upgrade": [{"grade": 1, "level_1": 10, "level_2": 20, "level_5": 50},
                        {"grade": 5, "level_1": 100, "level_2": 200}]})");
  struct Case {
    int code, amount, piece;
    const char* skills;
    bool upgradable;
  };
  for (const Case& c : {Case{10500001, 0, 0, "[]", false},
                        {10500001, 0, 9, "[]", false},
                        {10500001, 0, 10, "[]", true},
                        {10500001, 1, 19, "[1, 1]", false},
                        {10500001, 1, 20, "[4, 1]", true},
                        {10500001, 1, 49, "[5, 4]", false},
                        {10500001, 1, 999, "[5, 5]", false},
                        {10500001, 1, 999, "[5, 5, 0]", false},
                        {10500005, 1, 100, "[1, 1, 1, 1, 0]", true},
                        {77, 1, 999, "[0]", false}}) {
    auto item = Make<ItemData>();
    item->code = c.code;
    item->amount = c.amount;
    item->piece = c.piece;
    item->skillLevel = ReadList<int>(Json::Parse(c.skills));
    EXPECT_EQ(item->IsUpgradable(), c.upgradable) << c.code << " " << c.piece << c.skills;
  }
}

TEST_F(Records, DescribeAlarms) {
  struct Case {
    int type;
    const char *march, *info;
  };
  for (const Case& c :
       {Case{1, R"({"troops": [{"amount": 100}, {"amount": 250}], "numTotal": 0})", "350"},
        {3, R"({"troops": [], "numTotal": 1200})", "1,200"},
        {2, R"({"troops": [{"amount": 100}]})", ""},
        {2, "{}", "???"},
        {1, R"({"troops": null})", "???"}}) {
    AlarmData alarm;
    alarm.type = c.type;
    alarm.kingdom = Json::Parse(R"({"name": "Aria"})");
    alarm.mo = Json::Parse(c.march);
    std::string info = alarm.GetInfo();
    if (*c.info)
      EXPECT_NE(info.find(c.info), std::string::npos) << info;
    else
      EXPECT_EQ(info, "");
    EXPECT_NE(alarm.GetTitle().find("Aria"), std::string::npos);
    alarm.type = 9;
    EXPECT_EQ(alarm.GetTitle(), "");
  }
}

TEST_F(Records, ShowTheStateOfTokens) {
  auto token = A<NftItemData>(R"({"_id": "n", "itemCode": 5, "status": 4, "mintKingdomId": "k"})");
  EXPECT_EQ(token->item()->amount, -10004);
  token->status = 6;
  EXPECT_EQ(token->item()->amount, -10004) << "made once";
  auto resource = A<ResourceNftData>(R"({"tokenId": 12, "status": 7})");
  EXPECT_EQ(resource->item()->tokenId, "12");
  EXPECT_EQ(resource->item()->amount, -10007);
}

TEST_F(Records, HaveNamesAndKinds) {
  Kingdom(R"({"name": "Aria"})");
  EXPECT_EQ(data->kingdom->GetName(), "Aria");
  Kingdom(R"({"name": "Aria", "alliance": {"tag": "ABC"}})");
  EXPECT_EQ(data->kingdom->GetName(), "[ABC] Aria");
  auto support = A<TaskData>(R"({"code": 13})");
  EXPECT_TRUE(support->IsSupport(false));
  EXPECT_FALSE(support->IsSupport(true));
  for (auto [token, first] :
       {std::pair{10000, false}, {10001, true}, {20000, true}, {20001, false}}) {
    DragoData dragon;
    dragon.tokenId = token;
    EXPECT_EQ(dragon.IsGenesis(), first) << token;
  }
}

TEST_F(Records, KnowKindsOfMapObjects) {
  using Fo = Consts::FoCode;
  const std::pair<const char*, bool (*)(int)> kinds[] = {{"resource", Fo::IsResource},
                                                         {"monster", Fo::IsMonster},
                                                         {"rare", Fo::IsRareMonster},
                                                         {"summon", Fo::IsSummon},
                                                         {"magdar", Fo::IsMagdar},
                                                         {"shrine", Fo::IsShrine},
                                                         {"shrine1", Fo::IsShrine1},
                                                         {"shrine2", Fo::IsShrine2},
                                                         {"bf", Fo::IsBFObject},
                                                         {"bfshrine", Fo::IsBFShrine},
                                                         {"bfshrine1", Fo::IsBFShrine1},
                                                         {"bfshrine2", Fo::IsBFShrine2},
                                                         {"temple", Fo::IsCVCAncientTemple}};
  const std::pair<int, const char*> codes[] = {
      {20100101, " resource"},
      {20100107, ""},
      {20200205, " monster rare summon magdar"},
      {20200206, " monster rare"},
      {20200100, " monster"},
      {20200299, " monster"},
      {20200300, ""},
      {202001, ""},
      {20800202, " shrine shrine1 bf bfshrine bfshrine2"},
      {20800201, " shrine bf bfshrine bfshrine1"},
      {20700301, " bfshrine1 temple"},
  };
  for (auto [code, all] : codes) {
    std::string found;
    for (auto [kind, is] : kinds)
      if (is(code)) found += std::string(" ") + kind;
    EXPECT_EQ(found, all) << code;
  }
}

}  // namespace ostravel
