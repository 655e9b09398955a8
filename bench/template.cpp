// Time to create a window from its template, and to lay out a long list.
#include "engine/ui/template.h"

#include <benchmark/benchmark.h>

#include <fstream>
#include <sstream>

#include "engine/core/loop.h"
#include "engine/draw/text.h"
#include "engine/ui/layout.h"

namespace {

using namespace engine;

// Returns the whole file, or an empty text if it can't be opened.
std::string Source(const std::string& path) {
  std::ifstream file(std::string(SOURCE_DIR "/assets/") + path);
  std::ostringstream text;
  text << file.rdbuf();
  return text.str();
}

// Gives each benchmark a fresh start: resets the loop, loads the theme and sets the library before
// any template is made.
Node* CreateRoot() {
  loop::Reset();
  theme::Load(Source("theme.xml"), "theme.xml");
  auto picture = Make<Sprite>();
  picture->size = {100, 100};
  Library library;
  // Every name yields the same picture of 100 by 100, so no image files are needed. The function
  // holds a reference, which keeps the picture alive after this method returns.
  library.sprite = [picture](std::string_view) { return picture; };
  SetLibrary(library);
  Node* root = Node::Create("root");
  root->SetSize({1920, 1080});
  return root;
}

// A window with 138 objects
void MakeWindow(benchmark::State& state) {
  Node* root = CreateRoot();
  auto window = Template::Parse("looks", Source("templates/engine/looks.xml"), "looks");
  for (auto _ : state) {
    Node* made = window->Make(root);
    state.PauseTiming();
    // Removes the window at once and outside the timing. Otherwise windows would pile up under the
    // root and slow down later iterations.
    made->DestroyNow();
    loop::Frame(0.01);
    state.ResumeTiming();
  }
}
BENCHMARK(MakeWindow)->Unit(benchmark::kMicrosecond);

// Each of the 300 rows has four children in this order: picture, column, time, button.
// ChangeOneLabel finds the time by its position, so a change of the order here needs one there.
Node* LongList(Node* root) {
  return Template::Parse("list", R"(
      <Column at="top" gap="10">
        <Row look="row" repeat="300" padding="0 16" gap="16">
          <Image sprite="icon" w="72" h="72"/>
          <Column grow="1"><Text look="strong" text="A name"/><Text look="small" text="note"/></Column>
          <Text text="12:34"/>
          <Button look="green" text="Go"/>
        </Row>
      </Column>)",
                         "list")
      ->Make(root);
}

void LayOutLongList(benchmark::State& state) {
  Node* root = CreateRoot();
  for (auto _ : state) {
    state.PauseTiming();
    Node* list = LongList(root);
    state.ResumeTiming();
    // The list is new in each iteration, so this lays out all its rows.
    LayOutAllNow();
    state.PauseTiming();
    list->DestroyNow();
    loop::Frame(0.01);
    state.ResumeTiming();
  }
}
BENCHMARK(LayOutLongList)->Unit(benchmark::kMicrosecond);

// Changes a countdown in one of 300 rows.
void ChangeOneLabel(benchmark::State& state) {
  Node* list = LongList(CreateRoot());
  LayOutAllNow();
  // Row 150, and in it the third child, the time.
  auto* label = list->Child(150)->Child(2)->Get<Text>();
  int i = 0;
  for (auto _ : state) {
    // Starts with "112:35", as the label already shows "12:34". Each iteration thus changes the
    // text and its length, and none repeats the text before it.
    label->SetText(i++ % 2 ? "12:34" : "112:35");
    LayOutAllNow();
  }
}
BENCHMARK(ChangeOneLabel)->Unit(benchmark::kMicrosecond);

}  // namespace
