// The panel beside the board: the monster, its health, and the player's lives.
#include "engine/core/scenes.h"
#include "engine/draw/screen.h"
#include "harness/stage.h"
#include "puzzle/hit_light.h"
#include "puzzle/level_manager.h"
#include "puzzle/pv_panel_ui.h"
#include "puzzle/socket_io_mini_game.h"
#include "state/core_records.h"
#include "state/data_manager.h"

namespace ostravel {
namespace {

struct Panel : Stage {
  Panel() { harness::LoadBundles({"puzzle", "ani"}); }
  const Ptr<PVPanelUI>& panel() const { return LevelManager::THIS->panelUI; }

  void Open(const Ref<JDStage>& stage) {
    stage->damage_limit = 10;
    SocketIOMiniGame::instance()->stageInfo = stage;
    SocketIOMiniGame::instance()->puzzleDamage = 10;
    LevelManager::Score = 0;
    Scenes::Load("gameStatic");
    Frames(2);
  }
  static std::string Shown(const List<Ptr<Image>>& images) {
    std::string all;
    for (const auto& image : images)
      if (image->node()->ActiveInTree()) all += image->sprite()->name + " ";
    return all;
  }
};

TEST_F(Panel, ShowsTheMonsterAndItsWeakness) {
  const struct {
    int monster, grade, weak, strong;  // the second one of each
    const char *monsters, *weaknesses, *strengths;
  } cases[] = {{20200103, 1, 0, 0, "monster_golem monster_golem monster_golem ", "", ""},
               {20200205, 2, 2, 4, "monster_magdar ", "item_05 ", "item_03 "},
               {7, 2, 3, 5, "monster_orc ", "item_02 ", "item_04 "}};
  for (const auto& c : cases) {
    const auto stage = Make<JDStage>();
    stage->monster = c.monster;
    stage->grade = c.grade;
    stage->weak_2 = c.weak;
    stage->strong_2 = c.strong;
    stage->hp = 100;
    Open(stage);
    EXPECT_EQ(Shown(panel()->imgMonster), c.monsters);
    EXPECT_EQ(Shown(panel()->imgBuff), c.weaknesses);
    EXPECT_EQ(Shown(panel()->imgNuff), c.strengths);
  }
}

TEST_F(Panel, FillsEveryScreenWithItsBackground) {
  const auto stage = Make<JDStage>();
  stage->hp = 100;
  for (const Vec2 size : {Vec2{1080, 1920}, Vec2{1440, 1080}, Vec2{3440, 1440}, Vec2{1920, 1080}}) {
    Screen::ResizeWindow(int(size.x), int(size.y));
    Open(stage);
    const Rect meadow = panel()->imgBg->node()->WorldRect();
    const Vec2 corner = Screen::Units() / 2;
    EXPECT_TRUE(meadow.Contains(corner) && meadow.Contains(corner * -1)) << size.x << "x" << size.y;
  }
}

// The health falls when the animation arrives, and reaches the right value also for small damage.
TEST_F(Panel, AnimatesTheHealthAfterDamage) {
  const auto stage = Make<JDStage>();
  stage->hp = 5'000'000'000;
  Open(stage);
  const std::pair<int64_t, const char*> cases[] = {
      {7, "4,999,999,993"}, {3'000'000'000, "2,000,000,000"}, {6'000'000'000, "0"}};
  for (const auto& [score, left] : cases) {
    const std::string before = UI::GetText(panel()->txtHp);
    LevelManager::Score = score;
    Pass(0.3);
    EXPECT_EQ(UI::GetText(panel()->txtHp), before);
    Pass(1.2);
    EXPECT_EQ(UI::GetText(panel()->txtHp), left);
  }
}

TEST_F(Panel, UpdatesTheDamageWithTheKingdomsPower) {
  const auto stage = Make<JDStage>();
  stage->hp = 100;
  Open(stage);
  stage->damage_limit = 25;
  for (const auto& [damage, shown] : {std::pair{10, "10"}, {13, "13"}, {60, "25"}}) {
    SocketIOMiniGame::instance()->puzzleDamage = damage;
    Pass(0.3);
    EXPECT_EQ(UI::GetText(panel()->txtMatchDamageValue), shown);
  }
}

TEST_F(Panel, RestoresLivesWithTime) {
  const auto status = Make<PuzzleStatusInfo>();
  status->life = 1;
  status->lifeMax = 5;
  status->regenInterval = 60'000;
  status->regenTime = Data()->GetServerTime() + -90;
  SocketIOMiniGame::instance()->statusInfo = status;
  const auto stage = Make<JDStage>();
  stage->hp = 100;
  Open(stage);
  Pass(0.3);
  EXPECT_EQ(UI::GetText(panel()->txtLife), "3/5") << "two were due";
  EXPECT_EQ(UI::GetText(panel()->txtRegenTime), "00:30");
  EXPECT_NEAR(panel()->slRegenTime->value(), 0.5f, 0.05f);
  status->regenTime = status->regenTime + -120;
  Pass(0.3);
  EXPECT_EQ(UI::GetText(panel()->txtLife), "5/5");
  EXPECT_EQ(panel()->slRegenTime->value(), 1);
}

TEST_F(Panel, CountsTheWavesOfAMove) {
  const auto stage = Make<JDStage>();
  stage->hp = 100;
  Open(stage);
  const Ptr<ComboWord> word = LevelManager::THIS->comboWord;
  for (const auto& [waves, digits] : {std::pair{2, "hit_num_1 "}, {13, "hit_num_1 hit_num_2 "}}) {
    LevelManager::THIS->comboCount = waves;
    word->Show();
    EXPECT_EQ(Shown(word->imgNum), digits);
    Pass(1.1);
    EXPECT_FALSE(word->node()->active());
  }
}

}  // namespace
}  // namespace ostravel
