// A frame of the world map with all that may stand and march on it: what it costs the game's thread
// before the graphics card has its turn.
#include <benchmark/benchmark.h>

#include "field/field_control.h"
#include "field/field_object.h"
#include "field/grid.h"
#include "kingdom/grown_city.h"
#include "march/march_object.h"
#include "net/socket_io_field.h"

namespace {

using namespace ostravel;

constexpr int kMiddle = 1000;  // cell of the view

// Objects of all kinds, as close as they ever stand, and marches across the view.
class WideMap : public GrownCity {
 public:
  WideMap(float zoom, int objects, int marches) {
    harness::LoadBundles({"ui", "image", "ani", "map", "monster"});
    data->kingdom->loc = {1, kMiddle, kMiddle};
    Core::res()->Instant("SceneField", Ptr<Node>());
    Core::res()->Instant("SceneCanvas", Ptr<Node>());
    Frames(3);
    auto map = FieldControl::instance;
    map->SetZoom({}, 1, zoom, true);
    map->SetGrid({kMiddle, kMiddle});
    AddObjects(objects);
    AddMarches(marches);
    Grid::RenderTiles();
    Screen::SetUnseen(false);
    for (int i = 0; i < 40; i++) {  // all pictures are there, and all films taken
      Frames(10, 0.05);
      harness::Settle();
    }
  }
  ~WideMap() { Grid::Clear(); }

 private:
  static std::string Number(int i) { return std::to_string(i); }

  void AddObjects(int count) {
    constexpr int kCodes[] = {20300101, 20100101, 20200101, 20100102, 20200102, 20100103,
                              20200103, 20100104, 20200104, 20100105, 20200201, 20500101};
    const int columns = int(Grid::gbound.r - Grid::gbound.l), rows = std::max(1, count / columns);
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

  // Twelve figures each: three kinds of troops.
  void AddMarches(int count) {
    for (int i = 0; i < count; i++) {
      const int x = kMiddle - 10 + i % 20, y = kMiddle - 6 + i * 7 % 12;
      const std::string json = R"({"_id": "m)" + Number(i) + R"(", "kingdomId": "k)" + Number(i) +
                               R"(", "fromLoc": [1, )" + Number(x - 4) + ", " +
                               Number(y - 3 + i % 7) + R"(], "toLoc": [1, )" + Number(x + 4) +
                               ", " + Number(y + 3 - i % 5) +
                               R"(], "marchType": 5, "time": 100000, "distance": 10,
             "startTime": "2026-03-10T00:00:00Z", "endTime": "2026-03-12T00:00:00Z",
             "troops": [{"code": 50100101, "amount": 500}, {"code": 50100201, "amount": 500},
                        {"code": 50100301, "amount": 500}]})";
      SocketIOField::instance()->ProcessMarchObject(Read<MarchObject>(Json::Parse(json)));
    }
  }
};

void Measure(benchmark::State& state, float zoom, int objects, int marches) {
  WideMap map(zoom, objects, marches);
  for (auto _ : state) loop::Frame(1.0 / 30);
  state.counters["batches"] = Screen::Batches();
}

void MapFromAfar(benchmark::State& state) { Measure(state, 0.5132f, 400, 60); }
BENCHMARK(MapFromAfar)->Unit(benchmark::kMicrosecond);

void MapAtRest(benchmark::State& state) { Measure(state, 1, 120, 15); }
BENCHMARK(MapAtRest)->Unit(benchmark::kMicrosecond);

// Ten screens to the side, with all that comes into view.
void MapDragged(benchmark::State& state) {
  WideMap map(1, 120, 15);
  double longest = 0;
  for (auto _ : state) {
    FieldControl::instance->SetGrid({kMiddle, kMiddle});
    for (int step = 0; step < 320; step++) {
      const auto start = std::chrono::steady_clock::now();
      FieldControl::instance->SetPos(FieldControl::instance->node()->position() - Vec3(60, 0));
      loop::Frame(1.0 / 60);
      const std::chrono::duration<double, std::milli> took =
          std::chrono::steady_clock::now() - start;
      longest = std::max(longest, took.count());
    }
  }
  state.counters["longest_ms"] = longest;
}
BENCHMARK(MapDragged)->Unit(benchmark::kMillisecond)->Iterations(3);

}  // namespace
