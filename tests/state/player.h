// A player's state without screens and without a server: what the game asks for and tells is only
// written down.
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

  // A record from its JSON.
  template <class T>
  static Ref<T> A(const std::string& json) {
    return Read<T>(Json::Parse(json));
  }
  void Rules(const std::string& json);  // the table file
  void Kingdom(const std::string& json) { data->kingdom = A<KingdomData>(json); }
  void Boosts(const std::string& total);  // [[code, type, value], ...]
  void Reply(const std::string& path, const std::string& json);
  void Pass(double seconds);  // on the wall clock
  std::string Requests();     // the paths asked for since the last call
  std::string Statistics();   // the events told since the last call

  Ptr<DataManager> data;
};

}  // namespace ostravel
