// CPU time of new labels, changed labels, and a screen full of them, without the work of the
// graphics card.
#include "engine/draw/text.h"

#include <benchmark/benchmark.h>

#include <filesystem>

#include "engine/core/loop.h"
#include "engine/draw/screen.h"

namespace engine {
namespace {

struct Labels {
  Labels(int count, float outline) {
    std::string built = SOURCE_DIR "/out/builtin/fonts";
    Font::AddFolder(std::filesystem::exists(built) ? built : "/usr/share/fonts/truetype/lato");
    loop::Reset();
    Screen::Open({.title = "bench", .width = 1920, .height = 1080, .headless = true});
    Node* canvas = Node::Create("canvas");
    canvas->Add<Canvas>();
    for (int i = 0; i < count; i++) {
      Node* node = Node::Create("label", canvas);
      node->SetSize({180, 32});
      node->SetPosition(Vec2{float(i % 10) * 190 - 860, float(i / 10) * 34 - 510});
      all.Add(node->Add<Text>());
      all[i]->SetStyle({.outline = outline});
    }
  }
  ~Labels() { loop::Reset(); }
  List<Text*> all;
};

// Texts of thirty characters that aren't cached. The second argument is the outline's width.
void NewTexts(benchmark::State& state) {
  Labels labels(int(state.range(0)), float(state.range(1)));
  int n = 0;
  for (auto _ : state) {
    for (Text* label : labels.all)
      label->SetText("A label of thirty letters " + std::to_string(n++));
    loop::Frame(0.02);
  }
  state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(NewTexts)->Args({1, 0})->Args({1, 3})->Args({300, 0})->Args({300, 3})->Unit(
    benchmark::kMicrosecond);

// Sentences of two and a half lines. With argument 1 they are centred, which balances the lines.
void NewSentences(benchmark::State& state) {
  Labels labels(100, 0);
  const auto align = state.range(0) ? Text::Align::kCenter : Text::Align::kStart;
  for (Text* label : labels.all) {
    label->node()->SetSize({400, 120});
    label->SetStyle({.align = align, .wrap = true, .shorten = Text::Shorten::kShrink});
  }
  int n = 0;
  for (auto _ : state) {
    for (Text* label : labels.all)
      label->SetText("The higher the castle, the higher all other buildings can grow " +
                     std::to_string(n++));
    loop::Frame(0.02);
  }
  state.SetItemsProcessed(state.iterations() * 100);
}
BENCHMARK(NewSentences)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

void Countdown(benchmark::State& state) {
  Labels labels(int(state.range(0)), 3);
  for (Text* label : labels.all) label->SetText("Ready");
  int n = 0;
  for (auto _ : state) {
    labels.all[0]->SetText("0:12:" + std::to_string(n++ % 60));
    loop::Frame(0.02);
  }
}
BENCHMARK(Countdown)->Arg(1)->Arg(300)->Unit(benchmark::kMicrosecond);

void StillTexts(benchmark::State& state) {
  Labels labels(300, 3);
  for (Text* label : labels.all) label->SetText("Ready");
  for (auto _ : state) {
    loop::Redraw();
    loop::Frame(0.02);
  }
}
BENCHMARK(StillTexts)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace engine
