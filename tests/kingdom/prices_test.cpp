// Prices, times and limits must be the same in the client and on the server: both are tested with
// ../prices.json.
#include "cards/treasures.h"
#include "engine/data/mapper.h"
#include "harness/basic.h"
#include "kingdom/grown_city.h"
#include "kingdom/popup_hall_of_alliance.h"
#include "kingdom/popup_train_troops.h"
#include "kingdom/popup_wall.h"
#include "kingdom/troops.h"
#include "march/popup_field_march.h"
#include "shop/popup_need_items.h"
#include "state/city_codes.h"
#include "state/codes.h"
#include "state/field_object.h"
#include "state/march_codes.h"

namespace ostravel {
namespace {

using Code = Consts::BuildingCode;

constexpr int kSpear = 50100101, kShield = 50100102, kBow = 50100201, kRider = 50100301;
constexpr int kPillar = 10104029, kCoin = 10104137, kOrc = 20200101, kWheat = 20100101;

struct Prices : testing::Test, GrownCity {
  const Json file = Json::Parse(harness::ReadSource("tests/prices.json"));

  Prices() {
    ReadInto(file["rows"], ClassOf<Table>(), Table::instance.get());
    Table::Init(Table::instance);
  }
  // Runs each case of a kind, with the kingdom that it describes.
  void Each(const char* kind, const std::function<void(const Json&)>& run) {
    ASSERT_GT(file[kind].Count(), 0) << kind;
    for (int i = 0; i < file[kind].Count(); i++) {
      const Json one = file[kind][i];
      SCOPED_TRACE(std::string(kind) + ": " + one.Serialize());
      data->kingdom->boost->total = ReadList<List<float>>(one["with"]);
      Endow(one["has"]);
      run(one);
    }
  }
  void Endow(const Json& has) {
    constexpr int kPlenty = 1000000000;
    const int food = has.Has("food") ? has["food"].Int() : kPlenty;
    data->kingdom->resources = {food, kPlenty, kPlenty, kPlenty};
    data->items.clear();
    for (auto [code, amount] :
         {std::pair{kPillar, has.Has("pillars") ? has["pillars"].Int() : 100}, {kCoin, kPlenty}}) {
      auto item = Make<ItemData>();
      item->code = code;
      item->amount = amount;
      data->items.Add(item);
    }
  }
  void Help(const char* boost) {
    data->kingdom->boost->total.Add(ReadList<float>(Json::Parse(boost)));
  }
  Time Ago(const Json& seconds) const { return {data->GetServerTime().ms - seconds.Long() * 1000}; }
  static int64_t Amount(const Needs& needs, int code) {
    for (const auto& item : needs.items)
      if (item->code == code) return item->amount;
    return 0;
  }
  static void Expect(const Json& one, const Needs& needs, int crystals) {
    EXPECT_EQ(Amount(needs, Consts::ResourceCode::food), one["food"].Int());
    EXPECT_EQ(Amount(needs, kCoin), one["coins"].Int());
    EXPECT_EQ(needs.time, one["seconds"].Int());
    EXPECT_EQ(crystals, one["at once"].Int());
  }
  Ptr<PopupTrainTroops> Barracks(int troop) {
    Core::ui()->ClearPopups();
    Frames(2);
    data->popupInitParam = troop;
    CityWindow::Open("PopupTrainTroops", 103);
    Frames(3);
    return Core::ui()->Get<PopupTrainTroops>();
  }
};

}  // namespace

TEST_F(Prices, AreRightForTimeAndResources) {
  Each("crystals for time", [](const Json& one) {
    EXPECT_EQ(Table::GetNeedCrystalForTime(one["seconds"].Int()), one["crystals"].Int());
  });
  Each("crystals for food", [](const Json& one) {
    EXPECT_EQ(Table::GetNeedCrystalForResource(0, one["food"].Long()), one["crystals"].Int());
  });
  Show();
  auto window = Core::ui()->Popup<PopupNeedItems>();
  Each("several pillars", [&](const Json& one) {
    window->SetInfo(kPillar, one["amount"].Int());
    EXPECT_EQ(window->txtCost->text(), Common::ConvertCommaNumber(one["crystals"].Int()));
  });
  Each("VIP points of the day", [](const Json& one) {
    EXPECT_EQ(Table::GetVIPBonus(one["days in a row"].Int()), one["points"].Int());
  });
}

TEST_F(Prices, AreRightForTreasures) {
  Each("pieces that a treasure with two powers still needs", [](const Json& one) {
    auto treasure = Make<ItemData>();
    treasure->code = 10501001;
    treasure->skillLevel = ReadList<int>(one["levels"]);
    treasure->piece = one["has"].Int();
    EXPECT_EQ(Treasures::PiecesToMaxLevel(treasure), one["missing"].Int());
  });
}

TEST_F(Prices, AreRightForBuildingsAndResearch) {
  Each("raising the storage", [&](const Json& one) {
    auto info = data->GetUpgradeBuildingInfo(Code::storage, 2);
    Expect(one, *info->needs, info->instantCrystal);
  });
  Each("learning", [&](const Json& one) {
    auto info = data->GetResearchInfo(30101001);
    Expect(one, *info->needs, info->instantCrystal);
  });
}

TEST_F(Prices, AreRightForTroops) {
  Build(103, Code::barrack, 1);
  Show();
  Each("training infantry", [&](const Json& one) {
    Help("[82, 1, 10000]");
    auto window = Barracks(kSpear);
    window->inputField->OnChange(one["amount"].Serialize());
    Expect(one, *window->mData->needs, window->mData->instantCrystal);
  });
  Each("promoting infantry", [&](const Json& one) {
    Help("[82, 1, 10000]");
    Help("[70, 3, 1]");
    auto window = Barracks(kSpear);
    Reply("/kingdom/profile/troops", R"({"result": true, "troops": {
        "total": [{"code": 50100101, "amount": 1000}],
        "kingdom": [{"code": 50100101, "amount": 1000}]}})");
    Frames(40);  // a tap right after a change would be ignored
    Tap(window->btnPromote);
    window->inputField->OnChange(one["amount"].Serialize());
    EXPECT_EQ(window->PromotionTarget(), kShield);
    Expect(one, *window->mData->needs, window->mData->instantCrystal);
  });
  Each("recruits at a time", [&](const Json& one) {
    EXPECT_EQ(Barracks(kSpear)->mData->maxAmount, one["infantry"].Int());
    EXPECT_EQ(Barracks(kBow)->mData->maxAmount, one["archers"].Int());
  });
}

TEST_F(Prices, AreRightForHealing) {
  auto hospital = Build(6, Code::hospital, 1);
  Each("healing infantry", [&](const Json& one) {
    auto troop = Make<NeedsItems>();
    troop->code = kSpear;
    troop->amount = one["wounded"].Int();
    hospital->param = Make<BuildingParam>();
    hospital->param->wounded = {{troop}};
    auto task = data->kingdom->GetHealTask();
    EXPECT_EQ(task->time, one["seconds"].Int());
    const auto left = int(data->GetRemainSec(task->expectedEnded));
    EXPECT_EQ(Table::GetNeedCrystalForTime(left), one["at once"].Int());
  });
}

TEST_F(Prices, AreRightForMarches) {
  Show();
  auto open = [&](bool hunts) {
    Core::ui()->ClearPopups();
    Frames(2);
    auto target = Make<FieldObject>();
    target->_id = "there";
    target->code = hunts ? kOrc : kWheat;
    target->level = 1;
    target->loc = {1, 12, 10};
    auto window = Core::ui()->Popup<PopupFieldMarch>();
    window->Set(target, false);
    window->marchType = hunts ? Consts::MarchType::attack_monster : Consts::MarchType::gather;
    return window;
  };
  Each("marching", [&](const Json& one) {
    auto window = open(one["monster"].Bool());
    window->distance = one["cells"].Int();
    for (auto [code, who] :
         {std::pair{kSpear, "infantry"}, {kBow, "archers"}, {kRider, "riders"}}) {
      auto troop = Make<TroopsData>(code, 0);
      troop->select = one[who].Int();
      window->datas.Add(troop);
    }
    EXPECT_EQ(window->ComputeTime(), one["seconds"].Int());
    EXPECT_EQ(window->ComputeCarry(), one["load"].Int());
  });
  Each("troops in a march", [&](const Json& one) {
    EXPECT_EQ(open(false)->CalcMaxMarchSize(), one["most"].Int());
    EXPECT_EQ(open(true)->CalcMaxMarchSize(), one["against monsters"].Int());
  });
  data->kingdom->actionPoint = Make<ActionPointData>();
  data->kingdom->actionPoint->value = 150;
  Each("points for a hunt", [&](const Json& one) {
    auto window = open(true);
    window->Render();
    EXPECT_EQ(window->txtAP->text(), one["points"].Serialize() + " / 150");
  });
  Each("points after a rest", [&](const Json& one) {
    data->kingdom->actionPoint->value = one["had"].Int();
    data->kingdom->actionPoint->lastUpdated = Ago(one["seconds"]);
    EXPECT_EQ(data->GetActionPoint(), one["has"].Int());
  });
}

TEST_F(Prices, AreRightForFieldsAndWalls) {
  auto farm = Build(101, Code::farm, 1, R"({"param": {"cap": 100000000}})");
  Build(7, Code::hallofalliance, 1);
  Build(8, Code::wall, 1);
  Show();
  Each("goods on a field", [&](const Json& one) {
    farm->param->prod = one["an hour"].Int();
    farm->lastHarvested = Ago(one["seconds"]);
    Frames(1, 0.1);
    EXPECT_EQ(At(101)->harvested, one["ready"].Int());
  });
  Each("friends behind the wall", [&](const Json& one) {
    Core::ui()->ClearPopups();
    Frames(2);
    CityWindow::Open("PopupHallOfAlliance", 7);
    Frames(3);
    Reply("/kingdom/support/troops", R"({"result": true})");
    const std::string most = " / " + Common::ConvertCommaNumber(one["most"].Int());
    EXPECT_TRUE(Find<PopupHallOfAlliance>()->txtTotalTroops->text().ends_with(most));
  });
  Core::ui()->ClearPopups();
  Frames(2);
  CityWindow::Open("PopupWall", 8);
  Frames(3);
  auto window = Core::ui()->Get<PopupWall>();
  Reply("/kingdom/wall/info", R"({"result": false})");  // unblocks the window
  auto wall = data->wall = Make<WallData>();
  wall->maxDurability = 1000;
  Each("a burning wall of 1000", [&](const Json& one) {
    Help("[27, 1, 0.1]");
    wall->fireType =
        one["fire"].Str() == "big" ? Consts::FireType::big_fire : Consts::FireType::small_fire;
    wall->durability = one["stood at"].Int();
    wall->lastFireDate = Ago(one["burns"]);
    wall->lastCheckDate = Ago(one["seconds ago"]);
    Reply("s/wall/update", "{}");
    Frames(1, 0.1);
    EXPECT_NE(window->txtDurability->text().find(">" + one["stands at"].Serialize() + "<"),
              std::string::npos);
    EXPECT_FLOAT_EQ(wall->atkBuf, one["attack"].Float());
  });
  Each("the masons' rest", [&](const Json& one) {
    wall->lastRepairDate = Ago(one["seconds since the last repair"]);
    Frames(40);
    Requests();
    Tap(window->btnRepair);
    EXPECT_EQ(Requests() == " /kingdom/wall/repair", one["repair"].Bool());
    Reply("/kingdom/wall/repair", R"({"result": false})");
    Frames(30);
  });
}

}  // namespace ostravel
