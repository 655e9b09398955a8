// CPU time of frames of the world map with the maximum of objects and marches, on the game's
// thread. Excludes the work of the graphics card.
#include <SDL.h>
#include <benchmark/benchmark.h>
#include <dlfcn.h>

#include "field/field_control.h"
#include "field/grid.h"
#include "field/popup_world_map.h"
#include "field/socket_io_field.h"
#include "kingdom/grown_city.h"
#include "state/field_object.h"
#include "state/march_object.h"
#include "work.h"

namespace {

using namespace ostravel;

constexpr int kMiddle = 1000;  // cell in the centre of the view

std::string Number(int i) { return std::to_string(i); }

// A map with objects of all kinds, as dense as they can be, and marches across the view.
class WideMap : public GrownCity {
 public:
  // `columns`: width of the area with objects in cells; 0 for that of the view
  WideMap(float zoom, int objects, int marches, int columns = 0) {
    harness::LoadBundles({"map", "monster"});
    data->kingdom->loc = {1, kMiddle, kMiddle};
    Core::res()->Instant("SceneField", Ptr<Node>());
    Core::res()->Instant("SceneCanvas", Ptr<Node>());
    Frames(3);
    auto map = FieldControl::instance;
    map->SetZoom({}, 1, zoom, true);
    map->SetGrid({kMiddle, kMiddle});
    AddObjects(objects, columns ? columns : int(Grid::gbound.r - Grid::gbound.l));
    AddMarches(marches);
    Grid::RenderTiles();
    Screen::SetUnseen(false);
    for (int i = 0; i < 6; i++) {  // until all pictures are decoded and all animations cached
      Frames(8, 0.1);
      harness::Settle();
    }
  }
  ~WideMap() { Grid::Clear(); }

 private:
  void AddObjects(int count, int columns) {
    constexpr int kCodes[] = {20300101, 20100101, 20200101, 20100102, 20200102, 20100103,
                              20200103, 20100104, 20200104, 20100105, 20200201, 20500101};
    const int rows = std::max(1, count / columns);
    for (int i = 0; i < count; i++) {
      const int x = int(Grid::gbound.l) + i % columns, y = kMiddle - rows / 2 + i / columns;
      const std::string json = R"({"_id": "o)" + Number(i) + R"(", "code": )" +
                               Number(kCodes[i % 12]) + R"(, "level": )" + Number(1 + i % 9) +
                               R"(, "loc": [1, )" + Number(x) + ", " + Number(y) +
                               R"(], "occupied": {"id": "k)" + Number(i) + R"(", "name": "Lord )" +
                               Number(i) + R"("}, "param": {"value": 5}})";
      SocketIOField::instance()->UpdateFieldObject(Read<FieldObject>(Json::Parse(json)));
    }
  }

  // Each march shows twelve figures of three kinds of troops.
  void AddMarches(int count) {
    for (int i = 0; i < count; i++) {
      const int x = kMiddle - 10 + i % 20, y = kMiddle - 6 + i * 7 % 12;
      const std::string json = R"({"_id": "m)" + Number(i) + R"(", "kingdomId": "k)" + Number(i) +
                               R"(", "fromLoc": [1, )" + Number(x - 4) + ", " +
                               Number(y - 3 + i % 7) + R"(], "toLoc": [1, )" + Number(x + 4) +
                               ", " + Number(y + 3 - i % 5) +
                               R"(], "marchType": 5, "state": 1, "time": 100000, "distance": 10,
             "startTime": "2026-03-10T00:00:00Z", "endTime": "2026-03-12T00:00:00Z",
             "troops": [{"code": 50100101, "amount": 500}, {"code": 50100201, "amount": 500},
                        {"code": 50100301, "amount": 500}]})";
      SocketIOField::instance()->ProcessMarchObject(Read<MarchObject>(Json::Parse(json)));
    }
  }
};

void Measure(benchmark::State& state, float zoom, int objects, int marches) {
  WideMap map(zoom, objects, marches);
  const double start = CpuMsWithoutDriver();
  for (auto _ : state) loop::Frame(1.0 / 30);
  state.counters["own_ms"] = (CpuMsWithoutDriver() - start) / double(state.iterations());
  state.counters["batches"] = Screen::Batches();
  harness::Picture("bench_map");
}

void MapFromAfar(benchmark::State& state) { Measure(state, 0.5132f, 400, 60); }
BENCHMARK(MapFromAfar)->Unit(benchmark::kMicrosecond)->Iterations(200);

void MapAtRest(benchmark::State& state) { Measure(state, 1, 120, 15); }
BENCHMARK(MapAtRest)->Unit(benchmark::kMicrosecond)->Iterations(200);

// Drags the map by ten screens, which loads all objects that come into view.
void MapDragged(benchmark::State& state) {
  WideMap map(1, 1200, 15, 150);
  double longest = 0;
  for (auto _ : state) {
    FieldControl::instance->SetGrid({kMiddle, kMiddle});
    for (int step = 0; step < 320; step++) {
      const double start = CpuMsWithoutDriver();
      FieldControl::instance->SetPos(FieldControl::instance->node()->position() - Vec3(60, 0));
      loop::Frame(1.0 / 60);
      longest = std::max(longest, CpuMsWithoutDriver() - start);
    }
  }
  state.counters["longest_ms"] = longest;
}
BENCHMARK(MapDragged)->Unit(benchmark::kMillisecond)->Iterations(1);

// Zooms the overview of the world, with all layers and every plot coloured, and drags it from edge
// to edge at each zoom.
void WorldDragged(benchmark::State& state) {
  GrownCity city;
  harness::LoadBundles({"map"});
  Core::res()->Instant("SceneCanvas", Ptr<Node>());
  city.Frames(2);
  auto map = Core::ui()->Popup<PopupWorldMap>();
  map->shows = {1, 1, 1, 1};
  city.Frames(2);
  std::string owners, ranks, sales;
  for (int id = 100000; id < 165536; id++) {
    const std::string comma = id > 100000 ? "," : "";
    owners += comma + "[" + Number(id % 2) + "," + Number(id) + ",255]";
    ranks += char('0' + id % 10);
    sales += comma + Number(id);
  }
  const std::string good = R"({"result": true, )";
  city.Reply("/field/worldmap/lands", good + R"("lands": [)" + owners + "]}");
  city.Reply("/field/worldmap/devrank", good + R"("lands": ")" + ranks + "\"}");
  city.Reply("/field/worldmap/sale", good + R"("onSales": [)" + sales + R"(], "soldOuts": []})");
  Screen::SetUnseen(false);
  for (int i = 0; i < 6; i++) {  // until all pictures are decoded
    city.Frames(8);
    harness::Settle();
  }
  constexpr int kSteps = 60;
  double longest = 0, start = CpuMsWithoutDriver();
  int frames = 0;
  for (auto _ : state)
    for (float zoom = map->ZOOM_MIN; zoom <= map->ZOOM_MAX; zoom *= 1.5f) {
      map->SetZoom({}, zoom);
      for (int step = 0; step < kSteps; step++, frames++) {
        const double before = CpuMsWithoutDriver();
        map->SetPos(Vec2{1, 0.5f} * (map->CENTER.x * zoom * (1 - 2.f * float(step) / kSteps)));
        loop::Frame(1.0 / 60);
        longest = std::max(longest, CpuMsWithoutDriver() - before);
      }
    }
  state.counters["own_ms"] = (CpuMsWithoutDriver() - start) / frames;
  state.counters["longest_ms"] = longest;
  state.counters["batches"] = Screen::Batches();
}
BENCHMARK(WorldDragged)->Unit(benchmark::kMillisecond)->Iterations(1);

}  // namespace

// Overrides SDL functions to measure the driver's time, which is most of the work without a
// graphics card.
template <class F, class... A>
static int Driver(const char* name, F*, A... arguments) {
  static const auto work = reinterpret_cast<F*>(dlsym(RTLD_NEXT, name));
  const double start = CpuMs();
  const int result = work(arguments...);
  inDriver += CpuMs() - start;
  return result;
}
extern "C" int SDL_RenderFlush(SDL_Renderer* renderer) {
  return Driver("SDL_RenderFlush", SDL_RenderFlush, renderer);
}
extern "C" int SDL_UpdateTexture(SDL_Texture* texture, const SDL_Rect* part, const void* pixels,
                                 int pitch) {
  return Driver("SDL_UpdateTexture", SDL_UpdateTexture, texture, part, pixels, pitch);
}
