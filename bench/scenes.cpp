// What players wait for when a scene appears, and the memory that it takes. The bundles of
// `tools/assets/build.js out` are needed.
#include <SDL.h>
#include <benchmark/benchmark.h>
#include <malloc.h>
#include <time.h>
#include <unistd.h>

#include <fstream>
#include <thread>

#include "kingdom/grown_city.h"

namespace {

using namespace ostravel;

double Megabytes() {
  malloc_trim(0);
  long all = 0, resident = 0;
  std::ifstream("/proc/self/statm") >> all >> resident;
  return double(resident) * double(sysconf(_SC_PAGESIZE)) / (1 << 20);
}

// Of the game's thread: other programs on the machine don't count.
double Worked() {
  timespec time;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) * 1000 + double(time.tv_nsec) / 1e6;
}

// As a window does when it shows a frame. Without one the driver would keep the work of a hundred
// frames, and 150 MB for it.
void Present() {
  using Finish = void (*)();
  if (auto finish = Finish(SDL_GL_GetProcAddress("glFinish"))) finish();
}

// As a window shows them, sixty a second. Gives the longest in milliseconds.
double Play(double seconds) {
  double longest = 0;
  for (int i = 0; i < int(seconds * 60); i++) {
    double start = Worked();
    loop::Frame(1.0 / 60);
    double took = Worked() - start;
    longest = std::max(longest, took);
    Present();
    if (took < 16)
      std::this_thread::sleep_for(std::chrono::duration<double, std::milli>(16 - took));
  }
  return longest;
}

// Everything that a city can have, for the first time.
void CityAppears(benchmark::State& state) {
  mallopt(M_MMAP_THRESHOLD, 1 << 20);  // as the game does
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

// A figure that comes into view: all of it that the frame waits for.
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
        double start = Worked();
        auto figure = files->LoadFigure(path);
        double took = Worked() - start;
        longest = std::max(longest, took), all += took, count++;
      }
    }
  state.counters["mean_ms"] = all / count;
  state.counters["longest_ms"] = longest;
}
BENCHMARK(FiguresAppear)->Iterations(1)->Unit(benchmark::kMillisecond);

// To the pictures of the map and back, a hundred times.
void ScenesChange(benchmark::State& state) {
  double longest = 0, before = 0, after = 0;
  for (auto _ : state) {
    GrownCity city;
    harness::LoadBundles({"map", "monster"});
    city.BuildAll();
    city.Show();
    Screen::SetUnseen(false);
    for (int i = 0; i < 100; i++) {
      if (i == 10) {  // everything was there once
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
