// Positions, directions and the end of marches.
#include "engine/core/settings.h"
#include "engine/core/wall_clock.h"
#include "engine/data/text.h"
#include "field/grid.h"
#include "harness/basic.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/march_object.h"

namespace ostravel {
namespace {

enum { kGather = 1, kBattle = 2, kMonster = 5, kSpy = 6, kSupport = 7, kJoin = 8 };
enum { kMarch = 1, kWork = 2, kReturn = 3, kRally = 4, kJoined = 5, kAttack = 6 };

struct OwnMarchIds : testing::Test {
  OwnMarchIds() {
    clock::FreezeAt(*ParseTime("2026-03-10T12:00:00Z"));  // the clock stands still
    settings::Open("");
    Node::Create("DataManager")->Add<DataManager>();
    auto kingdom = Data()->kingdom = Make<KingdomData>();
    kingdom->_id = "me";
    Grid::Clear();
  }
  ~OwnMarchIds() override {
    Grid::Clear();
    Data()->node()->DestroyNow();
    clock::FreezeAt({});
  }
  // A march from 10, 10 that began this number of seconds ago.
  static Ref<MarchObject> Go(int type, int state, int x, int y, double since = 0) {
    auto march = Make<MarchObject>();
    march->_id = "march";
    march->marchType = type;
    march->state = state;
    march->fromLoc = {1, 10, 10};
    march->toLoc = {1, x, y};
    march->time = 70;
    march->startTime = clock::Wall() + -since;
    march->endTime = march->startTime + 70;
    march->Compute();
    return march;
  }
};

}  // namespace

TEST_F(OwnMarchIds, StopBesideTheirStartAndTarget) {
  const struct {
    int type;
    bool rally, shrine;
    const char* mover;
    float before, after;
  } cases[] = {{kBattle, true, false, "MarchRally", 170, 230},
               {kSupport, true, true, "MarchRally", 170, 250},
               {kGather, false, false, "MarchGathering", 140, 100},
               {kMonster, false, false, "MarchBattle", 140, 200},
               {kMonster, false, true, "MarchBattle", 140, 320},
               {kSpy, false, false, "MarchSpy", 70, 30},
               {kSpy, false, true, "MarchSpy", 70, 150}};
  for (const auto& c : cases) {
    SCOPED_TRACE(std::string(c.mover) + (c.shrine ? " to a shrine" : ""));
    auto march = Go(c.type, kMarch, 30, 10);
    march->isRally = c.rally;
    if (c.shrine) march->targetShrineId = "shrine";
    march->computed = false;
    march->Compute();
    EXPECT_EQ(march->mover, c.mover);
    EXPECT_NEAR((march->ms - march->ps).Length(), c.before, 0.01);
    EXPECT_NEAR((march->pe - march->me).Length(), c.after, 0.01);
  }
  // A short route begins at the gate, and ends half as far from the target.
  auto near = Go(kGather, kMarch, 12, 10);
  EXPECT_EQ(near->ms, near->ps);
  EXPECT_NEAR((near->pe - near->me).Length(), 50, 0.01);
}

TEST_F(OwnMarchIds, FaceTheirDirection) {
  const struct {
    int x, y, rotfix;
    float rot;
  } cases[] = {{10, 20, 0, 0},    {20, 20, 45, -45}, {20, 10, 90, -90}, {20, 0, 135, -135},
               {10, 0, 180, 180}, {0, 0, 225, 135},  {0, 10, 270, 90},  {0, 20, 315, 45}};
  for (const auto& c : cases) {
    auto march = Go(kBattle, kMarch, c.x, c.y);
    march->targetKingdomId = "castle";  // so that both ends have the same distance
    march->computed = false;
    march->Compute();
    EXPECT_EQ(march->rotfix, c.rotfix) << c.x << " " << c.y;
    EXPECT_NEAR(march->rot, c.rot, 0.01) << c.x << " " << c.y;
  }
}

TEST_F(OwnMarchIds, FollowTheServersClock) {
  const struct {
    int type, state, attack;
    double since;
    int status;
    float way;  // 0 at the start, 1 at the target
    bool line;
  } cases[] = {{kBattle, kReturn, 10, 5, MarchObject::ATTACK_STATUS, 1, false},
               {kBattle, kReturn, 10, 40, MarchObject::RETURN_STATUS, 0.5f, true},
               {kBattle, kReturn, 10, 90, MarchObject::RETURN_STATUS, 0, true},
               {kGather, kReturn, 10, 5, MarchObject::RETURN_STATUS, 1, false},
               {kGather, kMarch, 0, 35, MarchObject::MARCH_STATUS, 0.5f, true},
               {kBattle, kAttack, 0, 35, MarchObject::ATTACK_STATUS, 1, false},
               // A march that has just arrived isn't drawn at home.
               {kGather, kWork, 0, 1, MarchObject::MARCH_STATUS, 1, false},
               {kJoin, kJoined, 0, 1, MarchObject::MARCH_STATUS, 1, false},
               // A fight that lasts as long as the whole stage leaves no time for the way.
               {kGather, kMarch, 70, 5, MarchObject::MARCH_STATUS, 1, true},
               {kGather, kReturn, 70, 71, MarchObject::RETURN_STATUS, 0, true}};
  for (const auto& c : cases) {
    SCOPED_TRACE(std::to_string(c.state) + " since " + std::to_string(c.since));
    auto march = Go(c.type, c.state, 30, 10, c.since);
    march->attackTime = c.attack;
    EXPECT_EQ(march->GetStatus(), c.status);
    const Vec2 at = march->GetPos().xy(), there = march->ms + march->range * c.way;
    EXPECT_NEAR(at.x, there.x, 1);
    EXPECT_NEAR(at.y, there.y, 1);
    EXPECT_EQ(march->HasLine(), c.line);
  }
}

TEST_F(OwnMarchIds, EndWhenTheyArrive) {
  const struct {
    int type, state, attack;
    bool rally;
    double since;
    bool removed;
  } cases[] = {{kBattle, kMarch, 0, false, 90, false}, {kBattle, kMarch, 0, true, 70, false},
               {kBattle, kMarch, 0, true, 72, true},   {kJoin, kMarch, 0, false, 72, true},
               {kSupport, kWork, 10, false, 5, false}, {kSupport, kWork, 10, false, 11, true},
               {kGather, kWork, 0, false, 5, true},    {kBattle, kReturn, 0, false, 60, false},
               {kBattle, kReturn, 0, false, 72, true}, {kBattle, kRally, 0, true, 5, true},
               {kBattle, 99, 0, false, 5, true},       {kBattle, -1, 0, false, 5, true}};
  for (const auto& c : cases) {
    auto march = Go(c.type, c.state, 30, 10, c.since);
    march->attackTime = c.attack;
    march->isRally = c.rally;
    EXPECT_EQ(march->IsRemoved(), c.removed)
        << c.type << " " << c.state << (c.rally ? " rally " : " ") << c.since;
  }
}

TEST_F(OwnMarchIds, TakeChangesFromTheServer) {
  auto march = Go(kBattle, kMarch, 30, 10);
  const Vec2 start = march->ps;
  auto news = Go(kBattle, kMarch, 50, 50);
  news->fromLoc = {1, 11, 11};
  march->Update(news);
  march->Compute();
  EXPECT_EQ(march->ps, start) << "the way stays while the march only goes on";
  news->fromLoc = {1};
  news->state = kReturn;
  march->Update(news);
  march->Compute();
  EXPECT_EQ(march->state, kReturn);
  EXPECT_EQ(march->ps, Grid::GetPos(11, 11) + Grid::KINGDOM_MOVE_OFFSET);
  EXPECT_EQ(march->toLoc, (List<int>{1, 30, 10}));
}

TEST_F(OwnMarchIds, KnowFriendsAndEnemies) {
  auto player = Data()->kingdom;
  const struct {
    const char *kingdom, *alliance, *own;
    int type, state, relation;
  } cases[] = {{"me", "a", "a", kBattle, kMarch, 0}, {"x", "a", "a", kBattle, kMarch, 1},
               {"x", "b", "a", kBattle, kMarch, 2},  {"x", "", "", kSpy, kMarch, 2},
               {"x", "b", "a", kGather, kMarch, 3},  {"x", "b", "a", kBattle, kReturn, 3}};
  for (const auto& c : cases) {
    auto march = Go(c.type, c.state, 30, 10);
    march->kingdomId = c.kingdom;
    march->allianceId = c.alliance;
    player->allianceId = c.own;
    EXPECT_EQ(march->GetAllianceType(), c.relation) << c.kingdom << c.alliance << c.own;
  }
}

TEST_F(OwnMarchIds, StayOnTheMapWhileTheirRouteIsVisible) {
  Grid::SetCenter(1000, 1000);
  auto march = Go(kBattle, kMarch, 30, 10);
  EXPECT_TRUE(march->IsLeaveZone());
  Grid::marchIdMap["march"] = march;
  march->kingdomId = "me";
  march->Leave();
  EXPECT_EQ(Grid::marchIdMap.size(), 1u) << "the player's own stay";
  march->kingdomId = "x";
  march->Leave();
  EXPECT_EQ(Grid::marchIdMap.size(), 0u);
  Grid::SetCenter(60, 20);
  EXPECT_FALSE(march->IsLeaveZone());
}

}  // namespace ostravel
