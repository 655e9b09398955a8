// The animations of bonus pieces, alone and in pairs. With OSTRAVEL_PICTURES, each is saved as
// twenty pictures a second; OSTRAVEL_FILM selects one.
#include "puzzle/effects.h"

#include <cstdlib>

#include "engine/assets/bundle.h"
#include "engine/core/loop.h"
#include "engine/core/random.h"
#include "engine/core/scenes.h"
#include "engine/draw/screen.h"
#include "harness/stage.h"
#include "puzzle/level_manager.h"
#include "puzzle/socket_io_mini_game.h"
#include "puzzle/sparks.h"
#include "state/rows.h"

namespace ostravel {
namespace {

using Kind = ItemsTypes;

struct Effects : Stage {
  Effects() { harness::LoadBundles({"puzzle", "ani"}); }
  Ptr<LevelManager> levels;

  // Creates a board without matches.
  void Open(int64_t hp, int turn) {
    random::Seed(3);
    auto stage = Make<JDStage>();
    stage->stage = 27;
    stage->hp = hp;
    stage->turn = turn;
    stage->monster = 20200201;
    stage->grade = 2;
    stage->damage_limit = 5000;
    SocketIOMiniGame::instance()->stageInfo = stage;
    SocketIOMiniGame::instance()->puzzleDamage = 1620;
    Scenes::Load("gameStatic");
    Frames(2);
    EventManager::TriggerEvent("s/puzzle/start", "/puzzle/start");
    levels = LevelManager::THIS;
    for (int i = 0; i < 200 && levels->gameStatus() != GameState::Playing; i++) Frames(1);
    for (const auto& cell : levels->field()->GetSquares())
      cell->item->SetColor((cell->col + 2 * (cell->row % 2) + cell->row / 2) % 5);
  }

  Ptr<SweetItem> At(int col, int row) { return levels->field()->GetSquare(col, row)->item; }

  // Swaps two pieces in the middle. A piece that needs a match gets one.
  void Swap(Kind a, Kind b) {
    At(3, 4)->SetType(a, {}, false);
    At(4, 4)->SetType(b, {}, false);
    if (b == Kind::NONE && a != Kind::MULTICOLOR)
      for (int row : {3, 5}) At(4, row)->SetColor(At(3, 4)->COLOR);
    Pass(1);
    At(3, 4)->SwitchDirection({-1, 0});
  }

  void Film(const std::string& name, double seconds) {
    const char* folder = std::getenv("OSTRAVEL_PICTURES");
    if (!folder) return Pass(seconds);
    for (int i = 0; i < int(seconds * 20); i++) {
      Frames(2);
      Screen::SetUnseen(false);
      loop::Redraw();
      Frames(1);
      Screen::SavePicture(std::string(folder) + "/" + name + "_" + std::to_string(1000 + i) +
                          ".png");
      Screen::SetUnseen(true);
    }
  }
};

TEST_F(Effects, EndWithoutLeftovers) {
  const struct {
    const char* name;
    Kind a, b;
    double seconds;
  } films[] = {
      {"match", Kind::NONE, Kind::NONE, 1.6},
      {"striped", Kind::HORIZONTAL_STRIPED, Kind::NONE, 1.6},
      {"package", Kind::PACKAGE, Kind::NONE, 1.8},
      {"winged", Kind::MARMALADE, Kind::NONE, 1.8},
      {"bomb", Kind::MULTICOLOR, Kind::NONE, 2.6},
      {"striped_striped", Kind::HORIZONTAL_STRIPED, Kind::VERTICAL_STRIPED, 1.4},
      {"striped_package", Kind::HORIZONTAL_STRIPED, Kind::PACKAGE, 1.6},
      {"package_package", Kind::PACKAGE, Kind::PACKAGE, 1.8},
      {"winged_package", Kind::MARMALADE, Kind::PACKAGE, 2.2},
      {"bomb_striped", Kind::MULTICOLOR, Kind::VERTICAL_STRIPED, 4},
      {"bomb_bomb", Kind::MULTICOLOR, Kind::MULTICOLOR, 2.6},
  };
  const char* only = std::getenv("OSTRAVEL_FILM");
  for (const auto& [name, a, b, seconds] : films) {
    if (only && std::string(only) != name) continue;
    SCOPED_TRACE(name);
    Open(100'000'000, 30);
    Swap(a, b);
    Film(name, seconds);
    const Ptr<Sparks> sparks = Sparks::Over(levels->field());
    EXPECT_GT(levels->Score, 0);
    for (int i = 0; i < 60 && levels->DragBlocked(); i++) Pass(0.5);
    Pass(1.5);
    EXPECT_LE(sparks->Count(), 1);                                // a bonus piece may sparkle
    EXPECT_EQ(levels->field()->node()->position().xy(), Vec2());  // the shaking has ended
  }
}

TEST_F(Effects, ShowTheDamageInTheLanguagesFormat) {
  Open(100'000'000, 30);
  Pass(3);
  const Ptr<Sparks> sparks = Sparks::Over(levels->field());
  for (auto [language, pictures] : {std::pair{"en", 9}, {"de", 9}, {"fr", 7}}) {
    texts::SetLanguageAndRefreshTexts(language);
    const int before = sparks->Count();
    effects::Score(levels->field()->GetSquare(3, 4), 1234567, 0);
    EXPECT_EQ(sparks->Count() - before, pictures) << language;
    Pass(0.2);
    Screen::SetUnseen(false);
    Frames(1);  // so that all of them are drawn
    Picture(std::string("damage_") + language);
    Screen::SetUnseen(true);
    Pass(2);
  }
}

}  // namespace
}  // namespace ostravel
