// The most expensive move of the puzzle: two colour bombs are swapped, and all pieces explode at
// once.
#include <benchmark/benchmark.h>

#include "engine/core/random.h"
#include "kingdom/grown_city.h"
#include "puzzle/level_manager.h"
#include "puzzle/socket_io_mini_game.h"
#include "work.h"

namespace {

using namespace ostravel;

// Starts one stage and repeats the move on it in each iteration. Only the frames after the swap
// count for the counters, whereas the benchmark's own time also includes the 60 frames before it.
void PuzzleCascade(benchmark::State& state) {
  GrownCity game;
  harness::LoadBundles({"puzzle"});
  const auto stage = Make<JDStage>();
  stage->hp = 100'000'000;
  stage->turn = 100;
  stage->monster = 20200102;
  stage->grade = 1;
  stage->damage_limit = 5000;
  // The stage has to be in place before the scene loads and the start event is triggered.
  SocketIOMiniGame::instance()->stageInfo = stage;
  SocketIOMiniGame::instance()->puzzleDamage = 1620;
  // A fixed seed makes runs comparable, as the pieces are drawn at random.
  random::Seed(3);
  Scenes::Load("gameStatic");
  game.Frames(2);
  EventManager::TriggerEvent("s/puzzle/start", "/puzzle/start");
  const Ptr<LevelManager> levels = LevelManager::THIS;
  game.Frames(200);
  Screen::SetUnseen(false);
  harness::Settle();
  double longest = 0, all = 0;
  int frames = 0;
  for (auto _ : state) {
    // Turns the neighbours (3, 4) and (4, 4) into bombs, in every iteration anew because the
    // explosion uses them up.
    for (int col : {3, 4})
      levels->field()->GetSquare(col, 4)->item->SetType(ItemsTypes::MULTICOLOR, {}, false);
    game.Frames(60);
    levels->field()->GetSquare(3, 4)->item->SwitchDirection({-1, 0});
    // Draws at least one frame before it looks at the flags, then continues until dragging is
    // possible again and no search for matches runs.
    do {
      const double start = CpuMsWithoutDriver();
      loop::Frame(1.0 / 60);
      longest = std::max(longest, CpuMsWithoutDriver() - start);
      all += CpuMsWithoutDriver() - start;
      frames++;
    } while (levels->DragBlocked() || levels->findMatchesStarted);
  }
  state.counters["own_ms"] = all / frames;
  state.counters["longest_ms"] = longest;
  state.counters["batches"] = Screen::Batches();
}
BENCHMARK(PuzzleCascade)->Unit(benchmark::kMillisecond)->Iterations(5);

}  // namespace
