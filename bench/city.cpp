// A frame of the full city, all buildings at work and people in the streets: what it costs the
// game's thread before the graphics card has its turn.
#include <benchmark/benchmark.h>

#include "kingdom/grown_city.h"
#include "services/input_manager.h"

namespace {

using namespace ostravel;

void CityAtRest(benchmark::State& state) {
  GrownCity city;
  city.BuildAll();
  city.Show();
  Screen::SetUnseen(false);
  city.Frames(60);
  for (auto _ : state) loop::Frame(1.0 / 60);
  state.counters["batches"] = Screen::Batches();
}
BENCHMARK(CityAtRest)->Unit(benchmark::kMicrosecond);

void CityDragged(benchmark::State& state) {
  GrownCity city;
  city.BuildAll();
  city.Show();
  Screen::SetUnseen(false);
  city.Frames(60);
  pointer::Down(0, {960, 540});
  int frame = 0;
  for (auto _ : state) {
    float turn = float(frame++) / 40;
    pointer::Move(0, {960 + 400 * std::cos(turn), 540 + 250 * std::sin(turn)});
    loop::Frame(1.0 / 60);
  }
  pointer::Up(0, {960, 540});
  state.counters["batches"] = Screen::Batches();
}
BENCHMARK(CityDragged)->Unit(benchmark::kMicrosecond);

}  // namespace
