// CPU time of a frame of the full city on the game's thread, with all buildings working and people
// in the streets. Excludes the work of the graphics card.
#include <benchmark/benchmark.h>

#include <thread>

#include "engine/draw/ahead.h"
#include "kingdom/grown_city.h"
#include "services/input_manager.h"

namespace {

using namespace ostravel;

// Renders frames until all pictures are decoded.
void Settle(GrownCity& city) {
  Screen::SetUnseen(false);
  do {
    city.Frames(30);
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
  } while (!ahead::IsDecoded());
}

void CityAtRest(benchmark::State& state) {
  GrownCity city;
  city.BuildAll();
  city.Show();
  Settle(city);
  for (auto _ : state) loop::Frame(1.0 / 60);
  state.counters["batches"] = Screen::Batches();
}
BENCHMARK(CityAtRest)->Unit(benchmark::kMicrosecond);

void CityDragged(benchmark::State& state) {
  GrownCity city;
  city.BuildAll();
  city.Show();
  Settle(city);
  pointer::QueuePress(0, {960, 540});
  int frame = 0;
  for (auto _ : state) {
    float turn = float(frame++) / 40;
    pointer::QueueMove(0, {960 + 400 * std::cos(turn), 540 + 250 * std::sin(turn)});
    loop::Frame(1.0 / 60);
  }
  pointer::QueueRelease(0, {960, 540});
  state.counters["batches"] = Screen::Batches();
}
BENCHMARK(CityDragged)->Unit(benchmark::kMicrosecond);

}  // namespace
