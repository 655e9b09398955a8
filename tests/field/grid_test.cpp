// The map's cells and zones, and the objects on them.
#include "field/grid.h"

#include "engine/core/loop.h"
#include "engine/core/settings.h"
#include "engine/core/wall_clock.h"
#include "engine/data/text.h"
#include "field/game_map.h"
#include "harness/basic.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/march_object.h"

namespace ostravel {
namespace {

constexpr int kCastle = 20300101, kWheat = 20100101, kOrc = 20200101, kDragon = 20200202,
              kShrine = 20400201, kCouncil = 20400101;

struct Map : testing::Test {
  Map() {
    settings::Open("");
    Node::Create("DataManager")->Add<DataManager>();
    Data()->kingdom = Make<KingdomData>();
    Grid::Clear();
    Grid::InitMapSize(2048);
  }
  ~Map() override {
    Grid::Clear();
    Grid::OnCenterChanged.Clear();
    Grid::OnZoneChanged.Clear();
    Data()->node()->DestroyNow();
  }
  static Ref<FieldObject> Put(const std::string& id, int code, int x, int y) {
    auto fo = Make<FieldObject>(x, y);
    fo->_id = id;
    fo->code = code;
    Grid::SetMap(fo);
    return fo;
  }
  static std::string At(int x, int y) { return Grid::GetMap(x, y)->_id; }
};

}  // namespace

TEST_F(Map, LoadsZonesAroundTheView) {
  int centers = 0, changes = 0;
  Grid::OnCenterChanged.Add(Handler::Detached([&] { centers++; }));
  Grid::OnZoneChanged.Add(Handler::Detached([&] { changes++; }));
  const struct {
    int x, y;
    List<int> enter, leave;
    int centers, changes;
  } steps[] = {{31, 31, {0, 64, 1, 65}, {}, 1, 1},
               {30, 31, {0, 64, 1, 65}, {}, 2, 1},
               {40, 40, {0, 64, 128, 1, 65, 129, 2, 66, 130}, {}, 3, 2},
               {70, 40, {1, 65, 129, 2, 66, 130, 3, 67, 131}, {0, 64, 128}, 4, 3},
               {70, 40, {1, 65, 129, 2, 66, 130, 3, 67, 131}, {0, 64, 128}, 4, 3}};
  for (const auto& s : steps) {
    Grid::SetCenter(s.x, s.y);
    EXPECT_EQ(Grid::enterZones, s.enter) << s.x;
    EXPECT_EQ(Grid::leaveZones, s.leave) << s.x;
    EXPECT_EQ(centers, s.centers);
    EXPECT_EQ(changes, s.changes);
  }
  // After a change of world, all zones are loaded again.
  Grid::Clear();
  Grid::SetCenter(70, 40);
  EXPECT_EQ(Grid::enterZones.Count(), 9);
  EXPECT_EQ(Grid::leaveZones.Count(), 0);
  for (auto [size, zones] :
       {std::pair{2000, 64}, {1024, 32}, {2147483647, 32}, {31, 32}, {-1, 32}}) {
    Grid::InitMapSize(size);
    EXPECT_EQ(Grid::ZN, zones);
  }
}

TEST_F(Map, FindsObjectsInView) {
  EXPECT_EQ(Grid::GetGrid({70, 210}), (Vec2{0, 2}));
  EXPECT_EQ(Grid::GetPos({3.9f, -0.5f}), (Vec2{420, 0}));
  const std::pair<Vec2, Vec2> steps[] = {{{69, -70}, {}},
                                         {{140, 0}, {1, 1}},
                                         {{-90, 60}, {-1, 1}},
                                         {{-100, -100}, {-1, -1}},
                                         {{20, -130}, {1, -1}}};
  for (const auto& [way, cells] : steps) EXPECT_EQ(Grid::GetDiffGrid(way), cells) << way.x;
  Grid::SetZoom(2);
  Grid::SetPos({14000, 7000});
  EXPECT_EQ(Grid::center, (Vec2{100, 50}));
  EXPECT_TRUE(Grid::bound.IsIn({14479, 7269}));
  EXPECT_FALSE(Grid::bound.IsIn({14481, 7000}));
  EXPECT_FALSE(Grid::bound.IsIn({14000, 7271}));

  Grid::gbound = {90, 110, 60, 40};
  const struct {
    int code, x, y;
    bool visible;
  } cases[] = {{kCastle, 111, 50, true},  {kCastle, 112, 50, false}, {kCastle, 100, 39, true},
               {kCastle, 100, 38, false}, {kOrc, 100, 45, true},     {kCouncil, 900, 900, true}};
  for (const auto& c : cases)
    EXPECT_EQ(Put(std::to_string(c.x) + "," + std::to_string(c.y), c.code, c.x, c.y)->IsVisible(),
              c.visible)
        << c.x << " " << c.y;
}

TEST_F(Map, CastlesStandAboveFields) {
  Grid::gbound = {0, 50, 50, 0};
  auto field = Put("field", kWheat, 11, 11);
  EXPECT_TRUE(field->IsVisible());
  auto castle = Put("castle", kCastle, 10, 10);
  Put("orc", kOrc, 10, 11);
  for (auto [x, y] : {std::pair{10, 10}, {11, 10}, {10, 11}, {11, 11}})
    EXPECT_EQ(At(x, y), "castle");
  EXPECT_FALSE(field->IsVisible());
  EXPECT_TRUE(field->overlap);
  Put("dragon", kDragon, 11, 11);  // summoned monsters keep their place
  EXPECT_EQ(At(11, 11), "dragon");

  // Neighbours that share cells: the first one keeps them, except for the other's own cell.
  Put("late", kCastle, 9, 9);
  EXPECT_EQ(At(10, 10), "castle");
  EXPECT_EQ(At(9, 9), "late");

  Grid::RemoveMap(castle);
  EXPECT_EQ(At(10, 10), "");
  EXPECT_EQ(Grid::GetMap(10, 10)->code, 0);
  EXPECT_FALSE(Grid::GetMap("castle"));
}

// As soon as its cells are free again, a hidden object would stand there for good.
TEST_F(Map, LeavesNoHiddenObjectBehind) {
  Put("castle", kCastle, 10, 10);
  Put("hidden", kWheat, 11, 11);
  Put("next zone", kWheat, 32, 10);
  auto* map = Node::Create("map")->Add<GameMap>();
  map->RemoveZone(0);
  ASSERT_EQ(Grid::foIdMap.size(), 1u);
  EXPECT_EQ(Grid::foIdMap.begin()->first, "next zone");
  map->node()->DestroyNow();
}

TEST_F(Map, MovesAnObjectToItsNewPlace) {
  auto shrine = Put("shrine", kShrine, 2046, 20);
  EXPECT_EQ(At(2047, 23), "shrine");
  EXPECT_EQ(At(2043, 17), "shrine");
  EXPECT_EQ(At(0, 21), "") << "beyond the edge lies nothing, and not the next row";
  EXPECT_EQ(At(-1, 21), "");

  auto castle = Put("castle", kCastle, 10, 10), news = Make<FieldObject>(20, 20);
  news->code = kCastle;
  news->level = 7;
  castle->Update(news);
  Grid::SetMap(castle);
  EXPECT_EQ(At(20, 20), "castle");
  EXPECT_EQ(At(21, 21), "castle");
  EXPECT_EQ(At(10, 10), "");
  EXPECT_EQ(castle->level, 7);

  // After a teleport, the castle comes as a new record.
  auto again = Put("castle", kCastle, 40, 40);
  EXPECT_EQ(Grid::GetMap("castle"), again);
  EXPECT_EQ(At(20, 20), "");
  EXPECT_EQ(castle->FromMap(), again);

  auto lost = Make<FieldObject>();
  lost->_id = "castle";
  lost->loc = {1, 5};
  EXPECT_THROW(Grid::SetMap(lost), std::exception);
  EXPECT_EQ(Grid::GetMap("castle"), again);
}

TEST_F(Map, HasSizesByKind) {
  const struct {
    int code, size;
    bool shrine, council;
  } cases[] = {
      {kCastle, 2, false, false},  {20600101, 2, false, false}, {20600102, 1, false, false},
      {20700101, 2, false, false}, {20700201, 7, false, false}, {20700301, 9, false, false},
      {kShrine, 7, true, false},   {20800202, 7, true, false},  {kCouncil, 9, false, true},
      {20800201, 9, true, true},   {kWheat, 1, false, false}};
  for (const auto& c : cases) {
    FieldObject fo(0, 0);
    fo.code = c.code;
    EXPECT_EQ(fo.size(), c.size) << c.code;
    EXPECT_EQ(fo.IsShrine(), c.shrine) << c.code;
    EXPECT_EQ(fo.IsParliament(), c.council) << c.code;
  }
}

TEST_F(Map, KnowsWhenShrinesAreOpen) {
  auto when = [](int hours) { return IsoTime(clock::Wall() + hours * 3600.0); };
  const struct {
    int code;
    std::string started, ended;
    bool shield;
  } cases[] = {{kShrine, "", "", true},
               {kShrine, when(1), when(2), true},
               {kShrine, when(-1), when(1), false},
               {kShrine, when(-2), when(-1), true},
               {kShrine, when(-1), "", false},
               {kCastle, when(1), when(2), false}};
  for (const auto& c : cases) {
    FieldObject fo(0, 0);
    fo.code = c.code;
    if (!c.started.empty()) {
      Json shield = Json::Object().Set("started", c.started);
      if (!c.ended.empty()) shield.Set("ended", c.ended);
      fo.param.Set("shield", shield);
    }
    EXPECT_EQ(fo.IsInShield(), c.shield) << c.started << " " << c.ended;
  }
}

TEST_F(Map, MeasuresRoutesAndTheirZones) {
  EXPECT_EQ(Grid::GetDistance({1, 0, 0}, {1, 3, 4}), 5);
  EXPECT_EQ(Grid::GetDistance({1, 0, 0}, {1, 1, 1}), 2) << "rounded up";
  EXPECT_EQ(Grid::GetDistance({1, 0, 0}, {2, 3, 4}), -1);
  EXPECT_EQ(Grid::GetZoneFromLoc(-1, 5), -1);
  EXPECT_EQ(Grid::GetZoneFromLoc(5, 1 << 20), -1);

  const int start = Grid::GetZoneFromLoc(100, 100), end = Grid::GetZoneFromLoc(100, 40);
  const List<int> around{start - 65, start - 64, start - 1, start, start + 63, start + 64};
  EXPECT_EQ(Grid::GetZoneListInRoute({1, 100, 100}, {2, 100, 40}), around);
  EXPECT_EQ(Grid::GetZoneListInRoute({1, 100, 100}, {1, 100, 100}), around);
  constexpr int kFar = 2147483647;
  EXPECT_LT(Grid::GetZoneListInRoute({1, 100, -kFar}, {1, kFar, kFar}).Count(), 2000);
  const List<int> down = Grid::GetZoneListInRoute({1, 100, 100}, {1, 100, 40});
  EXPECT_EQ(List<int>(down.begin(), down.begin() + 6), around);
  EXPECT_EQ(down.back(), end + 64);
  EXPECT_FALSE(down.Contains(Grid::GetZoneFromLoc(100, 160)));
}

}  // namespace ostravel
