// CPU time of full-size frames, without the work of the graphics card.
#include <benchmark/benchmark.h>

#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/data/json.h"
#include "engine/draw/figure.h"
#include "engine/draw/screen.h"

namespace {

using namespace engine;

// Writes the same value into all four bytes of each pixel. Each call creates a texture of its own,
// so sprites from two calls don't share one.
Ref<Sprite> Plain(uint8_t shade) {
  std::vector<uint8_t> pixels(32 * 32 * 4, shade);
  return Sprite::Whole(Texture::FromPixels(32, 32, pixels.data()));
}

// The benchmarks run in one process, so the nodes of the previous one have to go first. Otherwise
// they would be drawn and measured again.
void Open() {
  Scenes::Clear();
  Screen::Open({.title = "bench", .headless = true});
}

// Lays the images out in rows of 60 without overlap: each is 30 by 18 in a cell of 32 by 20. For
// 3,000 images, x runs from -944 to 944 and y from -500 to 480.
std::vector<Image*> Images(int count) {
  Node* canvas = Node::Create("canvas");
  canvas->Add<Canvas>();
  const Ref<Sprite> sprites[] = {Plain(200), Plain(120)};
  std::vector<Image*> images;
  for (int i = 0; i < count; i++) {
    Node* node = Node::Create("sprite", canvas);
    node->SetSize({30, 18});
    node->SetPosition(Vec2{float(i % 60) * 32 - 944, float(i / 60) * 20 - 500});
    images.push_back(node->Add<Image>());
    // Neighbours in a row use different textures.
    images.back()->SetSprite(sprites[i % 2]);
  }
  return images;
}

void StillSprites(benchmark::State& state) {
  Open();
  Images(3000);
  // Work that is only done for new sprites falls into these frames, outside the measurement.
  for (int i = 0; i < 3; i++) loop::Frame(0.016);
  for (auto _ : state) loop::Frame(0.016);
}
BENCHMARK(StillSprites)->Unit(benchmark::kMicrosecond);

// Every sprite moves in every frame. Measures only the game's thread: without a graphics card, the
// rasterizer works on threads of its own.
void MovingSprites(benchmark::State& state) {
  Open();
  auto images = Images(3000);
  float x = 0;
  for (auto _ : state) {
    // x alternates between 1 and 0, so the sprites shift by 0.5 and then by -0.5. They are back in
    // place after two frames and never drift off the screen, however many iterations run.
    x = 1 - x;
    for (Image* image : images)
      image->node()->SetPosition(image->node()->position() + Vec3(x - 0.5f, 0));
    loop::Frame(0.016);
  }
  state.counters["batches"] = Screen::Batches();
}
BENCHMARK(MovingSprites)->Unit(benchmark::kMicrosecond);

void Figures(benchmark::State& state) {
  Open();
  Node* canvas = Node::Create("canvas");
  canvas->Add<Canvas>();
  // Twenty parts, each a child of the previous one, all turning.
  Json parts = Json::Array(), tracks = Json::Object();
  for (int i = 0; i < 20; i++) {
    std::string name = "p" + std::to_string(i);
    Json part = Json::Object();
    part.Set("name", name).Set("region", "r").Set("x", 2);
    // p0 has no parent, p1 hangs on p0, and so on up to p19. A turn of p0 therefore moves all the
    // other parts.
    if (i) part.Set("in", "p" + std::to_string(i - 1));
    parts.Add(part);
    tracks.Set(name, Json::Parse(R"({"turn": [0, 20, -10, 0], "y": [[0, 0, "both"], [1, 3]]})"));
  }
  Json json = Json::Parse(
      R"({"regions": {"r": [0, 0, 32, 32, 16, 16]}, "animations": {"a": {"length": 1}}})");
  json.Set("parts", parts);
  json["animations"]["a"].Set("tracks", tracks);
  // All 300 figures share this data, so loading it happens once and outside the measurement.
  auto data = FigureData::Load("bench", json, {Plain(200)->texture});
  for (int i = 0; i < 300; i++) {
    Node* node = Node::Create("figure", canvas);
    // Fifteen rows of 20 figures, with x from -850 to 860 and y from -490 to 490.
    node->SetPosition(Vec2{float(i % 20) * 90 - 850, float(i / 20) * 70 - 490});
    node->Add<Figure>()->player.SetData(data);
  }
  for (auto _ : state) loop::Frame(0.016);
  state.counters["batches"] = Screen::Batches();
}
BENCHMARK(Figures)->Unit(benchmark::kMicrosecond);

}  // namespace
