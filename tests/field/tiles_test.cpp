// Tiles of the map show the state of their object, and nothing of an earlier one.
#include "engine/core/wall_clock.h"
#include "engine/data/text.h"
#include "engine/draw/screen.h"
#include "field/building_tile.h"
#include "field/cloud_map.h"
#include "field/field_control.h"
#include "field/game_map.h"
#include "field/grid.h"
#include "field/kingdom_tile.h"
#include "field/monster_tile.h"
#include "field/places.h"
#include "field/resource_tile.h"
#include "field/site_tile.h"
#include "state/contest_codes.h"
#include "state/march_codes.h"
#include "state/march_object.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"

namespace ostravel {
namespace {

struct Tiles : Places {
  Tiles() {
    harness::LoadBundles({"map", "monster"});
    Core::res()->Instant("SceneField", Ptr<Node>());
    Frames(2);
    FieldControl::instance->SetGrid({100, 100});
  }
  ~Tiles() override { Grid::ClearTiles(); }

  static void Rules(const std::string& json) {
    auto table = Make<Table>();
    ReadInto(Quoted(json), ClassOf<Table>(), table.get());
    Table::Init(table);
  }
  // Adds an object near the middle of the view. The same id updates it.
  template <class T>
  Ptr<T> Set(const std::string& members) {
    auto news = Read<FieldObject>(Quoted("{'loc': [1, 101, 100], " + members + "}"));
    auto fo = Grid::GetMap(news->_id);
    if (fo) fo->Update(news);
    if (!fo) Grid::SetMap(fo = news);
    fo->Update();
    fo->Render();
    Frames(1);
    return dynamic_cast<T*>(fo->tile.get());
  }
  void Leave(const std::string& id) {
    Grid::RemoveMap(Grid::GetMap(id));
    Frames(1);
  }
  static bool Shows(const Ptr<Node>& node) { return node && node->ActiveInTree(); }
  template <class T>
  static bool Shows(const Ptr<T>& part) {
    return part && part->node()->ActiveInTree();
  }
  static std::string Look(const Ptr<SpineObject>& figure) {
    return figure->currentCode + " " + figure->GetAnim();
  }
};

const std::string kBo = "'id': 'bo', 'name': 'Bo'";

}  // namespace

TEST_F(Tiles, GoWithTheZoneThatLeavesTheView) {
  for (int code : {20300101, 20100201}) {
    auto site = Make<FieldObject>(100, 100 + 4 * int(Grid::foIdMap.size()));
    site->_id = std::to_string(code);
    site->code = code;
    Grid::SetMap(site);
  }
  EXPECT_EQ(Grid::foIdMap.size(), 2u);
  FieldControl::instance->SetGrid({500, 500});
  EXPECT_TRUE(Grid::foIdMap.empty()) << "the server names them again when the player comes back";
}

// --- castles

TEST_F(Tiles, ShowACastlesLevelAndSkin) {
  Rules("{'item': [{'code': 10701001, 'asset': 'icon_10701001'}]}");
  const std::string castle = "'_id': 'bo', 'code': 20300101, ";
  for (auto [level, skin, look] :
       {std::tuple{25, "", "fo_20300101_4 action"},
        {26, "", "fo_20300101_5 action"},
        {26, ", 'skin': 10701001, 'skinGrade': 3", "10701001 action"},
        {26, ", 'skin': 10701001, 'skinGrade': 4", "10701001 action_legend"},
        {26, ", 'skin': 10701001, 'skinGrade': 5", "10701001 action_mythic"},
        {26, ", 'skin': 19999999", "fo_20300101_5 action"}}) {
    auto tile = Set<KingdomTile>(castle + "'level': " + std::to_string(level) + ", 'occupied': {" +
                                 kBo + skin + "}");
    EXPECT_EQ(Look(tile->spineTile), look);
  }

  auto tile = Set<KingdomTile>(castle +
                               "'level': 9, 'fireType': 2, 'occupied': {'shield': 1,"
                               " 'titleCode': 112, 'name': '<b>Bo</b>'}");
  EXPECT_TRUE(Shows(tile->spineFire));
  EXPECT_TRUE(Shows(tile->spineShield));
  EXPECT_EQ(Says(tile->txtKingdomTitle), Says("title_112"));
  EXPECT_EQ(Says(tile->txtKingdomName), "<b>Bo</b>");
  EXPECT_FALSE(tile->txtKingdomName->style().marks);
  Picture("castle");

  // A long name must not cover the map.
  std::string endless = "a\\nb\\u2028";
  for (int i = 0; i < 100; i++) endless += "WWW";
  tile = Set<KingdomTile>(castle + "'level': 9, 'occupied': {'name': '" + endless + "'}");
  EXPECT_LE(tile->imgKingdomTag->node()->size().x, 460);
  EXPECT_LE(tile->txtKingdomName->Measure().y, 24);
  tile = Set<KingdomTile>(castle + "'level': 9, 'fireType': 1, 'occupied': {" + kBo + "}");
  EXPECT_FALSE(Shows(tile->spineFire));
  EXPECT_FALSE(Shows(tile->spineShield));
  EXPECT_FALSE(Shows(tile->panelKingdomTitle));
}

// A window may still refer to the old place.
TEST_F(Tiles, ShowAMovedCastleOnce) {
  const std::string castle = "'_id': 'bo', 'code': 20300101, 'level': 9, 'occupied': {" + kBo + "}";
  Set<KingdomTile>(castle);
  auto before = Grid::GetMap("bo");
  before->Focus();
  Leave("bo");
  Set<KingdomTile>(castle + ", 'loc': [1, 104, 101]");
  auto now = Grid::GetMap("bo");
  for (bool back : {false, true}) {
    before->Focus();
    EXPECT_TRUE(before->tile);
    back ? before->Unfocus() : now->Focus();
    EXPECT_FALSE(before->tile);
    EXPECT_TRUE(now->tile);
  }
}

// Objects that are far away have no tile. Windows that focus one don't move the view.
TEST_F(Tiles, KeepTheViewWithoutAnObject) {
  Set<KingdomTile>("'_id': 'bo', 'code': 20300101, 'level': 9, 'occupied': {" + kBo + "}");
  Node* map = FieldControl::instance->node();
  const Vec3 place = map->position();
  const float scale = map->scale().x;
  Grid::GetMap("bo")->Focus();
  Pass(1);
  ASSERT_NE(map->position(), place);
  auto far = Make<FieldObject>(900, 900);
  far->_id = "far";
  far->code = 20300101;
  far->Focus();
  Pass(1);
  EXPECT_EQ(map->position(), place);
  EXPECT_EQ(map->scale().x, scale);
}

TEST_F(Tiles, LetTheViewMoveWhileAWindowCloses) {
  Set<KingdomTile>("'_id': 'bo', 'code': 20300101, 'level': 9, 'occupied': {" + kBo + "}");
  Grid::GetMap("bo")->Focus();
  Pass(1);
  Grid::GetMap("bo")->Unfocus();
  Pass(0.1);
  FieldControl::instance->MoveGrid({120, 130});
  Pass(1);
  EXPECT_EQ(Grid::center, (Vec2{120, 130}));
  EXPECT_EQ(Grid::zoom, 1);
}

TEST_F(Tiles, AnimateACurseOnItsTargetOnly) {
  const std::string castle = "'code': 20300101, 'level': 9, 'occupied': {" + kBo + "}, ";
  auto effect = [](const Ptr<KingdomTile>& tile) { return tile->node()->Child("debuff1"); };
  auto tile = Set<KingdomTile>(castle + "'_id': 'ada'");
  tile->ShowDebuff(1);
  Pass(3);
  EXPECT_TRUE(effect(tile));
  Pass(2);
  EXPECT_FALSE(effect(tile));

  tile->ShowDebuff(1);
  Leave("ada");
  auto next = Set<KingdomTile>(castle + "'_id': 'bo'");
  ASSERT_EQ(next, tile);
  Pass(3);
  EXPECT_FALSE(effect(next));
}

TEST_F(Tiles, AnimateATeleport) {
  const std::string castle = "'code': 20300101, 'level': 9, 'occupied': {" + kBo + "}, ";
  auto tile = Set<KingdomTile>(castle + "'_id': 'ada'");
  tile->ShowTeleport();
  EXPECT_FALSE(Shows(tile->spineTile));
  Pass(1.2);
  EXPECT_TRUE(Shows(tile->spineTile));
  Ptr<Node> words = tile->words;
  Grid::GetMap("ada")->teleport = true;
  Leave("ada");
  EXPECT_TRUE(Shows(tile));
  Pass(1.2);
  EXPECT_FALSE(tile);
  EXPECT_FALSE(words) << "its name goes, too";
}

// --- fields

TEST_F(Tiles, ShowAFieldsAmountAndGatherer) {
  Rules(
      "{'field_object': [{'code': 20100101, 'level': 1, 'production': 1000},"
      " {'code': 20100101, 'level': 7, 'production': 5000}]}");
  const std::string field = "'_id': 'wheat', 'code': 20100101, 'level': 7, ";
  auto tile = Set<ResourceTile>(field + "'param': {'value': 5000}");
  EXPECT_TRUE(Shows(tile->infoLevel));
  EXPECT_FALSE(Shows(tile->infoEmpty));
  EXPECT_EQ(Says(tile->txtLevel), "Lv. 7");
  tile = Set<ResourceTile>(field + "'param': {'value': 2500}");
  EXPECT_TRUE(Shows(tile->infoEmpty));
  EXPECT_FLOAT_EQ(tile->imgGauge->node()->size().x, 45);

  const std::string mine =
      "'occupied': {'id': 'me', 'targetValue': 4000,"
      " 'started': '2026-03-10T11:59:00Z', 'ended': '";
  tile = Set<ResourceTile>(field + "'param': {'value': 2500}, " + mine + "2026-03-10T12:03:00Z'}");
  EXPECT_EQ(Look(tile->spineTile), "40100202 action");
  tile->Select(Read<FieldObject>(Quoted("{'_id': 'other'}")));
  EXPECT_FALSE(Shows(tile->infoRemain));
  tile->Select(tile->obj);
  EXPECT_TRUE(Shows(tile->infoGather));
  EXPECT_EQ(Says(tile->txtGather), "1,000/4,000");
  clock::FreezeAt(*ParseTime("2026-03-10T12:01:00Z"));
  Pass(0.2);
  EXPECT_EQ(Says(tile->txtGather), "2,000/4,000");
  Picture("own_field");
  tile = Set<ResourceTile>(field + "'param': {'value': 2500}, " + mine + "2026-03-10T12:03:00Z'}");
  EXPECT_TRUE(Shows(tile->infoGather)) << "news don't end the choice";
  tile->Unselect();
  EXPECT_FALSE(Shows(tile->infoGather));

  tile = Set<ResourceTile>(field + mine + "2026-03-10T11:59:00Z'}");  // no time
  tile->Select(tile->obj);
  EXPECT_EQ(Says(tile->txtGather), "0/4,000");

  tile = Set<ResourceTile>(field + "'occupied': {'allianceTag': 'WLF', " + kBo + "}");
  tile->Select(tile->obj);
  EXPECT_FALSE(Shows(tile->infoGather));
  EXPECT_EQ(Says(tile->txtOccupiedKingdomName), "[WLF] Bo");
  Picture("their_field");
}

// --- monsters

TEST_F(Tiles, ShowAMonstersHealthAndShield) {
  Rules(
      "{'field_monster': [{'code': 20200207, 'level': 2, 'amount': 1000},"
      " {'code': 20200100, 'level': 1, 'amount': 90}]}");
  const std::string giant = "'_id': 'giant', 'code': 20200207, 'level': 2, 'param': {'value': ";
  auto tile = Set<MonsterTile>(giant + "9000, 'shield': [false, false]}");
  const float whole = tile->imgGauge->node()->size().x;
  EXPECT_FALSE(Shows(tile->gargantuaGuage));
  tile = Set<MonsterTile>(giant + "500, 'shield': [true, true, false, true, false]}");
  EXPECT_FLOAT_EQ(tile->imgGauge->node()->size().x, whole / 2);
  EXPECT_EQ(Says(tile->gargantuaGuage->txtCount), "3");
  EXPECT_TRUE(Shows(tile->spineTile_shield));

  tile->PlayMonster("atk", 45);
  EXPECT_EQ(Look(tile->spineTile), "20200207_atk 20200207_atk_045");
  tile->PlayMonsterIdle();
  EXPECT_EQ(Look(tile->spineTile).substr(0, 28), "20200207_idle 20200207_idle_");

  auto cub = Set<MonsterTile>("'_id': 'cub', 'code': 20200100, 'level': 0, 'param': {'value': 90}");
  EXPECT_FLOAT_EQ(cub->imgGauge->node()->size().x, whole) << "of the first lesson";
}

// The monster fights also if the fight began before its tile was shown.
TEST_F(Tiles, AnimateAMonsterDuringAFight) {
  auto march = Read<MarchObject>(
      Quoted("{'_id': 'hunt', 'kingdomId': 'bo', 'marchType': 5, 'fromLoc': [1, 98, 100],"
             " 'toLoc': [1, 101, 100], 'time': 100, 'startTime': '2026-03-10T12:00:00Z'}"));
  march->state = Consts::MarchState::attack;
  Grid::marchIdMap[march->_id] = march;
  Frames(2);
  auto tile = Set<MonsterTile>("'_id': 'orc', 'code': 20200101, 'level': 1");
  Frames(2);
  auto fights = [&] { return tile->spineTile->GetAnim().find("_atk_") != std::string::npos; };
  EXPECT_TRUE(fights());
  march->state = Consts::MarchState::finished;
  Frames(2);
  EXPECT_FALSE(fights());
}

TEST_F(Tiles, ShowAFortressCountdown) {
  const std::string fortress = "'_id': 'f', 'code': 20100201, 'param': {'status': ";
  auto tile = Set<MonsterFortressTile>(
      fortress + "0, 'startCooltime': 30, 'startDate': '2026-03-10T11:50:00Z'}");
  EXPECT_EQ(tile->spineTile->GetAnim(), "fo_20100201_off");
  tile->OnFixedUpdate();
  EXPECT_EQ(Says(tile->txtStateTime), "00:20:00");
  EXPECT_NEAR(tile->barStateTime->value(), 2 / 3.f, 0.01f);
  clock::FreezeAt(*ParseTime("2026-03-10T12:21:00Z"));  // the monster awakes
  tile->OnFixedUpdate();
  EXPECT_FALSE(Shows(tile->goUI));
  EXPECT_EQ(tile->spineTile->GetAnim(), "fo_20100201_on");
  clock::FreezeAt(*ParseTime("2026-03-10T12:00:00Z"));
  tile = Set<MonsterFortressTile>(fortress +
                                  "1, 'wave': 2, 'maxWave': 5, 'waveInterval': 3,"
                                  " 'waveDate': '2026-03-10T12:01:30Z'}");
  EXPECT_EQ(tile->spineTile->GetAnim(), "fo_20100201_on");
  tile->OnFixedUpdate();
  EXPECT_EQ(Says(tile->txtState), "Wave 2/5");
  EXPECT_NEAR(tile->barStateTime->value(), 0.5f, 0.01f);
}

// --- buildings and shrines

TEST_F(Tiles, ShowABuildingsOwnerAndTime) {
  const std::string site =
      "'_id': 'b', 'code': 20600101, 'param': {'info': {'territory': 12},"
      " 'building': {'alliance': {'_id': 'oaks', 'tag': 'OAK'}, 'status': ";
  auto tile = Set<AllyBuildingTile>(
      site +
      "0, 'buildTask': {'time': 1800, 'expectedEnded': '2026-03-10T12:09:59Z'}}},"
      " 'occupied': {'allianceId': 'oaks'}");
  EXPECT_EQ(Look(tile->spineBuilding[0]), "fo_20600101_1 building");
  EXPECT_TRUE(Shows(tile->imgTimer[0]));
  EXPECT_FALSE(Shows(tile->panel[1]));
  EXPECT_NEAR(tile->barTime[0]->value(), 2 / 3.f, 0.01f);
  EXPECT_EQ(Says(tile->txtTime[0]), "00:10:00");
  Picture("building_site");
  tile = Set<AllyBuildingTile>(site + "1}}, 'occupied': {'allianceId': 'wolves'}, 'fireType': 2");
  EXPECT_EQ(Look(tile->spineBuilding[0]), "fo_20600101_2 building_fin");
  EXPECT_FALSE(Shows(tile->imgTimer[0]));
  EXPECT_TRUE(Shows(tile->spineFire));
  tile->HideTerritory();
  EXPECT_TRUE(Shows(tile->imgTerritory)) << "its land stays to be seen";

  const std::string tower =
      "'_id': 't', 'code': 20600102, 'loc': [1, 98, 100], 'param': {'info': {'territory': 6},"
      " 'building': {'alliance': {'_id': 'oaks', 'tag': 'OAK'}, 'status': 1}}";
  tile = Set<AllyBuildingTile>(tower);
  EXPECT_FALSE(Shows(tile->imgTerritory));
  tile->ShowTerritory();  // while its menu is open
  tile = Set<AllyBuildingTile>(tower + ", 'fireType': 2");
  EXPECT_TRUE(Shows(tile->imgTerritory));
  tile->HideTerritory();
  EXPECT_FALSE(Shows(tile->imgTerritory));
}

TEST_F(Tiles, ShowAShrinesCountdown) {
  const std::string shrine = "'_id': 's', 'code': 20400201, 'param': {";
  auto state = [&](const std::string& param) {
    auto tile = Set<ShrineTile>(shrine + param + "}");
    return (Shows(tile->spineShield) ? "safe " : "open ") +
           (Shows(tile->txtStateTime) ? Says(tile->txtStateTime)
            : Shows(tile->txtCalc)    ? Says(tile->txtCalc)
                                      : "");
  };
  const std::string open =
      "'shield': {'started': '2026-03-10T11:00:00Z',"
      " 'ended': '2026-03-10T13:00:00Z'}";
  auto time = [](const char* key, const char* left) {
    return std::string(Says(key)) + " <color=#6cff00>" + left + "</color>";
  };
  EXPECT_EQ(state(""), "safe ");
  EXPECT_EQ(state("'shield': {'started': '2026-03-10T12:09:59Z'}"),
            "safe " + time("in protect", "00:10:00"));
  EXPECT_EQ(state("'shield': {'started': '2026-03-10T10:00:00Z', 'ended': '2026-03-10T11:00:00Z'}"),
            "safe " + time("in protect", "00:00:00"));
  // The bar shows the elapsed part of the protection.
  const std::pair<const char*, float> protections[] = {
      {"'since': '2026-03-10T11:30:00Z', 'started': '2026-03-10T12:09:59Z'", 0.75f},
      {"'started': '2026-03-10T11:00:00Z', 'ended': '2026-03-10T11:30:00Z',"
       " 'next': '2026-03-10T12:30:00Z'",
       0.5f}};
  for (auto& [shield, waited] : protections)
    EXPECT_NEAR(Set<ShrineTile>(shrine + "'shield': {" + shield + "}}")->barStateTime->value(),
                waited, 0.01f);
  EXPECT_EQ(state(open), "open " + time("siege", "01:00:01"));
  EXPECT_EQ(state(open + ", 'siege': {'_id': 'oaks', 'name': 'Oaks'}"),
            "open " + time("Occupied", "01:00:01"));
  EXPECT_EQ(state(open + ", 'inFinalApproach': true").substr(5, 8), Says("cvc_calculating"));
}

TEST_F(Tiles, ShowWorldsAsHoldersInAWar) {
  data->kingdom->bf = Make<BFData>();
  data->kingdom->bf->status = Consts::BFStatus::online;
  const std::string held = "'param': {'info': {'territory': 4}, 'building': {'siege': {'worldId': ";
  for (auto [code, world, look] : {std::tuple{20800301, 0, "empty"},
                                   {20800301, 1, "center_continent_1"},
                                   {20800301, 2, "center_continent_2"},
                                   {20800302, 1, "building_alliance"},
                                   {20800302, 2, "building_enemy"}}) {
    const int layout = code == 20800301 ? 0 : 1;
    auto tile = Set<BFBuildingTile>(
        "'_id': 'b" + std::to_string(code) + "', 'loc': [1, " + std::to_string(layout ? 98 : 101) +
        ", 100], 'code': " + std::to_string(code) + ", " + held + std::to_string(world) + "}}}");
    EXPECT_EQ(tile->spineBuilding[layout]->GetAnim(), look);
    EXPECT_EQ(Shows(tile->imgWorldMark[layout]), world != 0);
    EXPECT_EQ(Shows(tile->imgTerritory), layout == 0);
  }
  auto gate = Set<GateTile>(
      "'_id': 'g', 'loc': [1, 104, 100], 'code': 20700101, 'occupied':"
      " {'worldId': 2}, 'param': {'siege': {'worldId': 2}, 'shield':"
      " {'started': '2026-03-10T11:00:00Z', 'ended': '2026-03-10T13:00:00Z'}}");
  EXPECT_TRUE(Shows(gate->imgWorldBg));
  EXPECT_FALSE(Shows(gate->imgAllyBg));
  EXPECT_EQ(Says(gate->txtWorld), "2");
  auto castle = Set<KingdomTile>(
      "'_id': 'k', 'loc': [1, 95, 100], 'code': 20300101, 'level': 30,"
      " 'occupied': {'worldId': 2, " +
      kBo + "}");
  EXPECT_EQ(Says(castle->txtServer), "2");
  Pass(0.5);
  Picture("war");
}

// A place that is shared in a chat may be invalid.
TEST_F(Tiles, MoveInvalidPlacesToTheMapsEdge) {
  FieldControl::instance->SetGrid({2e9f, -7});
  Frames(2);
  EXPECT_EQ(Grid::center, Vec2(float(Grid::MAP_SIZE - 1), 0));
}

// Castles in the last row must be visible and can be attacked.
TEST_F(Tiles, AreNotHiddenByCloudsAtTheEdge) {
  Find<CloudMap>()->node()->SetActive(false);  // clouds move over the map
  const auto last = float(Grid::MAP_SIZE - 1);
  for (const Vec2 cell : {Vec2{100, 0}, {100, last}, {0, 100}, {last, 100}}) {
    FieldControl::instance->SetGrid(cell);
    Pass(0.5);
    Screen::SetUnseen(false);
    Screen::Paint();
    const Vec2 middle = Screen::Size() / 2;
    const Color ground = Screen::PixelAt(int(middle.x), int(middle.y));
    Screen::SetUnseen(true);
    EXPECT_LT(ground.r, 0.7f) << "white at " << cell.x << " " << cell.y;
  }
}

}  // namespace ostravel
