// Time to load the game's real table file: parsing alone, and with all indexes.
#include "state/table.h"

#include <benchmark/benchmark.h>

#include <cstdio>

#include "engine/data/json_events.h"
#include "engine/data/mapper.h"
#include "engine/data/text.h"

namespace ostravel {
namespace {

// The file as the server sends it
const std::string& File() {
  // Static, so node runs once per process, however often the benchmarks ask for the file.
  static const std::string file = [] {
    std::string text;
    std::FILE* out = popen("node -p \"JSON.stringify(require('" SOURCE_DIR
                           "/server/content/content').tables())\"",
                           "r");
    char part[1 << 16];
    while (size_t size = std::fread(part, 1, sizeof part, out)) text.append(part, size);
    // Waits for node to end and frees the pipe.
    pclose(out);
    // Kept compressed, so both benchmarks include the time of unpacking.
    return Gzip(text);
  }();
  return file;
}

struct IgnoreEvents : JsonEvents {
  void Scalar(const JsonScalar&) override {}
  void SelectMember(std::string_view) override {}
  void BeginObject() override {}
  void BeginArray() override {}
  void End() override {}
};

// Unpacks and parses without keeping anything. The difference to GameTable is the cost of creating
// rows and indexes.
void GameTableText(benchmark::State& state) {
  IgnoreEvents ignored;
  File();  // creates the file before the measurement
  for (auto _ : state) benchmark::DoNotOptimize(ParseJson(*Gunzip(File()), ignored));
  state.counters["bytes"] = double(Gunzip(File())->size());
}

void GameTable(benchmark::State& state) {
  int64_t rows = 0;
  for (auto _ : state) {
    auto table = Make<Table>();
    // Rows first, then Init, which works on the filled table. Each iteration starts with a new
    // table, so none finds rows of the previous one.
    ReadInto(*Gunzip(File()), ClassOf<Table>(), table.get());
    Table::Init(table);
  }
  // Counts the rows of all tables in a separate tree after the loop, where it costs no measured
  // time.
  Json::Parse(*Gunzip(File())).Each([&](const std::string&, const Json& t) { rows += t.Count(); });
  state.counters["rows"] = double(rows);
}

BENCHMARK(GameTableText)->Unit(benchmark::kMillisecond);
BENCHMARK(GameTable)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace ostravel
