// Loading times and memory of scenes. Needs the bundles, which `node tools/assets/build.js out`
// creates.
#include <SDL.h>
#include <benchmark/benchmark.h>
#include <malloc.h>
#include <unistd.h>

#include <fstream>
#include <thread>

#include "kingdom/grown_city.h"
#include "work.h"

namespace {

using namespace ostravel;

double Megabytes() {
  malloc_trim(0);
  long all = 0, resident = 0;
  std::ifstream("/proc/self/statm") >> all >> resident;
  return double(resident) * double(sysconf(_SC_PAGESIZE)) / (1 << 20);
}

// Finishes the frame, as showing it in a window does. Otherwise the driver would queue a hundred
// frames, which take 150 MB.
void Present() {
  using Finish = void (*)();
  if (auto finish = Finish(SDL_GL_GetProcAddress("glFinish"))) finish();
}

// Plays at 60 frames a second. Returns the longest frame in milliseconds.
double Play(double seconds) {
  double longest = 0;
  for (int i = 0; i < int(seconds * 60); i++) {
    double start = CpuMs();
    loop::Frame(1.0 / 60);
    double took = CpuMs() - start;
    longest = std::max(longest, took);
    Present();
    if (took < 16)
      std::this_thread::sleep_for(std::chrono::duration<double, std::milli>(16 - took));
  }
  return longest;
}

// Opens a city with everything in it for the first time.
void CityAppears(benchmark::State& state) {
  mallopt(M_MMAP_THRESHOLD, 1 << 20);  // as in the game
  double longest = 0, memory = 0;
  for (auto _ : state) {
    GrownCity city;
    city.BuildAll();
    city.Show();
    Screen::SetUnseen(false);
    longest = Play(8);
    memory = Megabytes();
  }
  state.counters["longest_frame_ms"] = longest;
  state.counters["memory_MB"] = memory;
}
BENCHMARK(CityAppears)->Iterations(1)->Unit(benchmark::kMillisecond);

// Loads each figure, which blocks the frame in which it first appears.
void FiguresAppear(benchmark::State& state) {
  GrownCity city;
  harness::LoadBundles({"monster"});
  double longest = 0, all = 0;
  int count = 0;
  for (auto _ : state)
    for (const char* bundle : {"ani", "monster"}) {
      auto files = Core::res()->bundleMap[bundle];
      for (const std::string& path : files->Paths()) {
        if (!path.starts_with("figures/") || !path.ends_with(".json")) continue;
        double start = CpuMs();
        auto figure = files->ReadFigure(path);
        double took = CpuMs() - start;
        longest = std::max(longest, took), all += took, count++;
      }
    }
  state.counters["mean_ms"] = all / count;
  state.counters["longest_ms"] = longest;
}
BENCHMARK(FiguresAppear)->Iterations(1)->Unit(benchmark::kMillisecond);

// Switches between the city and pictures of the map a hundred times: memory must not grow.
void ScenesChange(benchmark::State& state) {
  double longest = 0, before = 0, after = 0;
  for (auto _ : state) {
    GrownCity city;
    harness::LoadBundles({"map", "monster"});
    city.BuildAll();
    city.Show();
    Screen::SetUnseen(false);
    for (int i = 0; i < 100; i++) {
      if (i == 10) {  // everything has been loaded once
        Play(5);
        before = Megabytes();
      }
      FindNode("SceneKingdom")->Destroy();
      FindNode("SceneCanvas")->Destroy();
      Ptr<Node> map = Node::Create("map");
      map->Add<Canvas>();
      for (int code = 20200201; code <= 20200207; code++) {
        std::string name = std::to_string(code);
        Node::Create(name, map.get())
            ->Add<Figure>()
            ->player.SetData(
                Core::res()->Get<FigureData>("Animations/monsters/" + name + "_SkeletonData"));
      }
      Node::Create("shrine", map.get())
          ->Add<Image>()
          ->SetSprite(Core::res()->GetShrineSpr(20500101));
      longest = std::max(longest, Play(0.2));
      map->Destroy();
      city.Show();
      longest = std::max(longest, Play(0.2));
    }
    Play(5);
    after = Megabytes();
  }
  state.counters["longest_frame_ms"] = longest;
  state.counters["before_MB"] = before;
  state.counters["after_MB"] = after;
}
BENCHMARK(ScenesChange)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
