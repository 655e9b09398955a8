// Cells and rows of troops: their number, strength and owner.
#include "engine/assets/bundle.h"
#include "engine/data/mapper.h"
#include "engine/net/http.h"
#include "harness/stage.h"
#include "march/node_march_troop.h"
#include "march/node_rally_troop.h"
#include "state/alliance_records.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/tooltips.h"

namespace ostravel {
namespace {

constexpr int kSword = 50100101, kBow = 50100203, kHorse = 50100306, kOrc = 20200101;

struct Troops : Stage {
  std::shared_ptr<harness::SilentServer> server = std::make_shared<harness::SilentServer>();
  Troops() {
    SetHttp(server);
    harness::LoadBundles({"ani", "monster"});
    ReadInto(R"({"troop": [
      {"code": 50100101, "type": 1, "hp": 100, "attack": 20, "defense": 10, "speed": 12, "carry": 2},
      {"code": 50100203, "type": 2},
      {"code": 50100306, "type": 3, "hp": 400, "attack": 90, "defense": 40, "speed": 30, "carry": 6.5}],
      "field_monster": [{"code": 20200101, "level": 3, "hp": 9000, "attack": 70, "defense": 60}],
      "item": [{"code": 10101013, "category": 1, "ability_1": 44, "ability_value_1": 1000,
                "asset": "icon_10101013", "grade": 2},
               {"code": 10103005, "category": 3, "ability_value_1": 3600, "grade": 3,
                "asset": "icon_10103005"}]})",
             ClassOf<Table>(), Table::instance.get());
    Data()->kingdom = A<KingdomData>(R"({"_id": "me", "name": "Aldric",
      "boost": {"total": [[65, 2, 0.25], [50, 2, 0.25], [51, 2, 9], [69, 2, 0.5]]}})");
  }
  ~Troops() override { SetHttp(nullptr); }
  template <class T>
  static Ref<T> A(const std::string& json) {
    return Read<T>(Json::Parse(json));
  }
  static Ref<TroopsData> Some(int code, int amount, int select = 0) {
    auto troop = Make<TroopsData>(code, amount);
    troop->select = select;
    return troop;
  }
  // A list as windows have it.
  Ptr<ListView> Rows(const std::string& row, const std::string& place = "w=\"900\" h=\"900\"") {
    return Show("<ListView " + place + "><Column gap=\"10\" at=\"fill\"><Node name=\"" + row +
                "\"/></Column></ListView>")
        ->Get<ListView>();
  }
};

}  // namespace

TEST_F(Troops, ShareTheRoomOfAMarch) {
  auto list = Rows("NodeMarchTroopsAmount");
  int heard = 0;
  list->SetHandler(Handler::Detached([&] { heard++; }));
  auto swords = Some(kSword, 500, 100), bows = Some(kBow, 40'000'000);
  list->Set(List<Ref<TroopsData>>{swords, bows});
  Frames(2);
  EXPECT_EQ(heard, 0);  // drawing doesn't change the selection
  auto& remain = NodeMarchTroopsAmount::remain;
  remain = 300;
  const struct {
    int row;
    const char* typed;  // "" means by the slider
    float slide;
    int chosen, left;
  } steps[] = {
      {0, "", 250, 250, 150}, {0, "900", 0, 400, 0},        {1, "", 10, 0, 0},
      {0, "350", 0, 350, 50}, {1, "70", 0, 50, 0},          {0, "-5", 0, 0, 350},
      {0, "", 500, 350, 0},   {1, "99999999999", 0, 50, 0}, {1, "", 0, 0, 50},
  };
  for (auto& step : steps) {
    auto row = list->Get<NodeMarchTroopsAmount>(step.row);
    if (*step.typed) {
      harness::Type(*row->inputField, step.typed);
      row->inputField->FinishEditing();
    } else {
      row->slider->SetValue(step.slide);
    }
    EXPECT_EQ(row->data->select, step.chosen) << step.typed << step.slide;
    EXPECT_EQ(remain, step.left) << step.typed << step.slide;
    EXPECT_EQ(row->slider->value(), float(step.chosen));
    EXPECT_EQ(row->inputField->text(), std::to_string(step.chosen));
  }
  EXPECT_GE(heard, 7);

  remain = 50'000'000;  // more than a slider can distinguish
  harness::Type(*list->Get<NodeMarchTroopsAmount>(1)->inputField, "33554435");
  EXPECT_EQ(bows->select, 33554435);
  remain = -20;  // a smaller dragon reduced the limit: no more can be added, but none are removed
  list->Get<NodeMarchTroopsAmount>(0)->OnChange(500);
  EXPECT_EQ(swords->select, 350);
  EXPECT_EQ(remain, 0);
}

TEST_F(Troops, ShowTheirStrength) {
  auto cell = Core::res()->Instant<NodeMarchTroop>(FindNode("View"));
  auto told = [&](const Ref<TroopsData>& troop) {
    cell->SetData(troop);
    cell->Tooltip();
    Frames(2);
    std::string all;
    for (auto& line : Find<PanelTooltip>()->node()->AllHereOrBelow<NodeTooltipLine>())
      all += line->txtLine->text() + "|";
    Find<PanelTooltip>()->Hide();
    Frames(1);
    return all.starts_with("Type") ? all.substr(all.find("HP")) : all;
  };
  const std::string plus = " + <color=#197830>";
  EXPECT_EQ(told(Some(kSword, 5, 5)), "HP: 100" + plus + "50</color>|ATK: 20|DEF: 10|SPD: 12|" +
                                          "CARRY: 2" + plus + "1</color>|");
  cell->SetIsMail(true);  // another player's troops
  EXPECT_EQ(told(Some(kSword, 5, 5)), "HP: 100|ATK: 20|DEF: 10|SPD: 12|CARRY: 2|");
  auto orc = A<TroopsData>(R"({"code": 20200101, "hp": 1234, "attack": 5, "defense": 6})");
  orc->select = 1;
  EXPECT_EQ(told(orc), "HP: 1,234|ATK: 5|DEF: 6|");
  orc->level = 3;
  EXPECT_EQ(told(orc), "HP: 9,000|ATK: 70|DEF: 60|");
  texts::SetLanguageAndRefreshTexts("de");
  EXPECT_EQ(told(orc), "Leben: 9.000|Angriff: 70|Abwehr: 60|");
  cell->SetData(Some(kSword, 5, 0));
  EXPECT_FALSE(cell->node()->active());
}

TEST_F(Troops, OfARallyExpandOnTap) {
  auto list = Rows("NodeRallyAllyTroop");
  list->Set(ReadList<Ref<RallyTroopsData>>(Json::Parse(R"([
    {"kingdomId": "ada", "mo": {"kingdom": {"_id": "ada", "name": "Ada"}},
     "troops": [{"code": 50100101, "amount": 1200}, {"code": 50100203, "amount": 34}]},
    {"kingdomId": "me", "mo": {"kingdom": {"_id": "me", "name": "Aldric"}}},
    {"kingdomId": "gone"}])")));
  Frames(2);
  auto heights = [&] {
    std::string all;
    for (auto& row : list->items) all += std::to_string(int(row->node()->size().y)) + " ";
    return all;
  };
  auto ada = list->Get<NodeRallyAllyTroop>(0), me = list->Get<NodeRallyAllyTroop>(1);
  EXPECT_EQ(ada->txtTroop->text(), "1,234 troops");
  EXPECT_EQ(me->txtTroop->text(), "0 troops");
  EXPECT_TRUE(ada->objImgLeader->active());
  EXPECT_FALSE(me->objImgLeader->active());
  EXPECT_EQ(heights(), "100 100 100 ");
  Tap(ada->node());
  EXPECT_EQ(heights(), "204 100 100 ");
  ASSERT_EQ(ada->lstTroop->items.Count(), 2);
  EXPECT_EQ(ada->lstTroop->Get<NodeAllyBattleTroop>(0)->txtAmount->text(), "1,200");
  Tap(me->imgToggle->node());
  EXPECT_EQ(heights(), "100 204 100 ");
  Tap(me->imgToggle->node());
  EXPECT_EQ(heights(), "100 100 100 ");
}

TEST_F(Troops, ThatExpandAtTheEndAreScrolledIntoView) {
  for (const int height : {220, 180}) {  // room for the whole row, and for most of it
    auto list = Show("<ListView w=\"900\" h=\"" + std::to_string(height) +
                     "\"><Scroll at=\"fill\"><Column at=\"wide top\" gap=\"10\">"
                     "<Node name=\"NodeRallyAllyTroop\"/></Column></Scroll></ListView>")
                    ->Get<ListView>();
    list->Set(ReadList<Ref<RallyTroopsData>>(
        Json::Parse(R"([{"kingdomId": "a"}, {"kingdomId": "b"}, {"kingdomId": "c"}])")));
    Frames(2);
    Tap(list->items[1]->node());
    Frames(2);
    const Rect view = list->node()->WorldRect(), row = list->items[1]->node()->WorldRect();
    EXPECT_EQ(row.h, 204);
    EXPECT_NEAR(height > 204 ? row.y - view.y : row.top() - view.top(), 0, 1);
    list->node()->Destroy();
  }
}

// Saves a picture of all kinds.
TEST_F(Troops, DrawAllKinds) {
  Show("<Node at=\"fill\" color=\"#2c2638\"/>");
  auto amounts =
      Rows("NodeMarchTroopsAmount", "at=\"top left\" x=\"50\" y=\"90\" w=\"540\" h=\"900\"");
  auto members =
      Rows("NodeRallyAllyTroop", "at=\"top left\" x=\"640\" y=\"90\" w=\"1200\" h=\"420\"");
  auto shares =
      Rows("NodeGainItemsInRally", "at=\"top left\" x=\"640\" y=\"540\" w=\"1200\" h=\"300\"");
  auto cells = Show(
                   "<ListView at=\"bottom left\" x=\"640\" y=\"40\" w=\"1200\" h=\"110\"><Row "
                   "gap=\"14\" at=\"fill\"><Node name=\"NodeMarchTroop\"/></Row></ListView>")
                   ->Get<ListView>();
  List<Ref<TroopsData>> troops;
  for (int tier = 1; tier <= 7; tier++)
    troops.Add(Some(50100000 + 100 * (1 + tier % 3) + tier, 1500 * tier * tier, 400 * tier * tier));
  NodeMarchTroopsAmount::remain = 100;
  amounts->Set(troops);
  troops.Add(Some(kOrc, 1, 1));
  troops.Add(Some(kHorse, 1, 1'234'567));
  cells->Set(troops);
  cells->Get<NodeMarchTroop>(2)->ViewBtnDismiss();
  auto rally = ReadList<Ref<RallyTroopsData>>(Json::Parse(R"([
    {"kingdomId": "ada", "mo": {"kingdom": {"_id": "ada", "name": "Ada of the Long Bridge",
     "faceCode": 2}}}, {"kingdomId": "me", "mo": {"kingdom": {"_id": "me", "name": "Aldric",
     "faceCode": 1}}}])"));
  for (auto& member : rally) member->troops = troops;
  members->Set(rally);
  members->Select(0);
  shares->Set(ReadList<Ref<RallyItemData>>(Json::Parse(R"([
    {"kingdom": {"_id": "me", "name": "Aldric", "faceCode": 1},
     "items": [{"code": 10101013, "amount": 12}, {"code": 10103005, "amount": 1234}]},
    {"kingdom": {"_id": "ada", "name": "Ada of the Long Bridge", "faceCode": 2},
     "items": [{"code": 10103005, "amount": 1}]}])")));
  Pass(0.5);
  Picture("troops");
  Tap(cells->items.back()->node());
  Pass(0.5);
  Picture("troops_tooltip");
}

}  // namespace ostravel
