// Time to load the table file: parsing alone, into a tree, and into rows.
#include <benchmark/benchmark.h>

#include "engine/data/json_events.h"
#include "engine/data/mapper.h"
#include "state/rows.h"

namespace ostravel {

// The fields decide what is measured: Text() writes a table of 10,000 rows for each of them, and
// ReadToRows reads that text back into the same fields. Another list here enlarges the text for
// all three benchmarks.
struct BenchTables : engine::Record {
  List<Ref<JDBuilding>> building;
  List<Ref<JDQuest>> quest;
  List<Ref<JDSkin>> skin;
  List<Ref<JDMonster>> field_monster;
};
FIELDS(BenchTables, engine::Root, building, quest, skin, field_monster)

namespace {

// 40,000 rows of 20 to 45 columns.
const std::string& Text() {
  static const std::string text = [] {
    Json tables;
    for (const engine::Field* table : engine::ClassOf<BenchTables>().AllFields()) {
      Json rows = Json::Array();
      for (int i = 0; i < 10000; i++) {
        Json row;
        int column = 0;
        // The columns come from the description of the row type, so the text follows changes to
        // the row classes by itself.
        for (const engine::Field* field : table->type->item->record().AllFields()) {
          // Leaves out columns 2, 5, 8 and so on, so readers also meet rows in which fields are
          // missing.
          if (column++ % 3 == 2) continue;
          if (field->type->kind == engine::Kind::kText)
            row.Set(field->name, "row " + std::to_string(i));
          else if (field->type->kind == engine::Kind::kFloat)
            row.Set(field->name, i * 0.05);
          else
            row.Set(field->name, 10100000 + i);
          // Ends a row at 45 values. With every third column left out, that happens at the 67th
          // field, after 22 skipped ones.
          if (row.Count() == 45) break;
        }
        rows.Add(row);
      }
      tables.Set(table->name, rows);
    }
    return tables.Serialize();
  }();
  return text;
}

// Drops every event, so that ParseTextAlone pays for the parser and an empty virtual call, but not
// for storing anything.
struct IgnoreEvents : engine::JsonEvents {
  void Scalar(const engine::JsonScalar&) override {}
  void SelectMember(std::string_view) override {}
  void BeginObject() override {}
  void BeginArray() override {}
  void End() override {}
};

void ParseTextAlone(benchmark::State& state) {
  IgnoreEvents ignored;
  Text();  // creates the text before the measurement
  for (auto _ : state) benchmark::DoNotOptimize(engine::ParseJson(Text(), ignored));
  state.SetBytesProcessed(int64_t(state.iterations()) * int64_t(Text().size()));
}
void ParseToTree(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(Json::Parse(Text()));
}
void ReadToRows(benchmark::State& state) {
  for (auto _ : state) {
    // New in each iteration, so the time includes creating the rows and also freeing them at the
    // end of the loop's body.
    BenchTables tables;
    engine::ReadInto(Text(), engine::ClassOf<BenchTables>(), &tables);
    benchmark::DoNotOptimize(tables);
  }
}
BENCHMARK(ParseTextAlone)->Unit(benchmark::kMillisecond);
BENCHMARK(ParseToTree)->Unit(benchmark::kMillisecond);
BENCHMARK(ReadToRows)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace ostravel
