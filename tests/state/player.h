// The player's state without screens and server. Requests and analytics are only recorded.
#pragma once

#include "engine/core/wall_clock.h"
#include "engine/data/mapper.h"
#include "harness/basic.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/rows.h"
#include "state/table.h"

namespace ostravel {

struct Player : testing::Test {
  Player();
  ~Player() override;

  // Reads a record from JSON.
  template <class T>
  static Ref<T> A(const std::string& json) {
    return Read<T>(Json::Parse(json));
  }
  void Rules(const std::string& json);  // the tables
  void Kingdom(const std::string& json) { data->kingdom = A<KingdomData>(json); }
  void Boosts(const std::string& total);  // [[code, type, value], ...]
  void Reply(const std::string& path, const std::string& json);
  void Pass(double seconds);  // on the wall clock
  std::string Requests();     // paths of the requests since the last call
  std::string Statistics();   // analytics events since the last call

  Ptr<DataManager> data;
};

}  // namespace ostravel
