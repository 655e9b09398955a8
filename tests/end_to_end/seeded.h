// Random tests that can be repeated: OSTRAVEL_SEED=number uses the seed that a failure names, and
// OSTRAVEL_RESTLESS=seconds plays longer, with one seed after the other.
#pragma once

#include <chrono>
#include <memory>
#include <random>

#include "end_to_end/on_map.h"

namespace ostravel {

class Seeded : public OnMap {
 protected:
  using Clock = std::chrono::steady_clock;

  static int Setting(const char* name, int otherwise) {
    const char* text = std::getenv(name);
    return text ? std::atoi(text) : otherwise;
  }
  int Any(int n) { return n > 0 ? int(chance() % unsigned(n)) : 0; }
  void Note(const std::string& deed) { deeds += "\n    " + deed; }

  unsigned seed = unsigned(Setting("OSTRAVEL_SEED", 1));

  // Starts the next run with a new seed, kingdom and world, while there is time.
  bool Next() {
    if (Clock::now() > end) return false;
    std::fprintf(stderr, "seed %u\n", seed);
    std::destroy_at(&play);  // restarts the game
    std::construct_at(&play);
    SetUp();
    chance.seed(++seed);
    deeds.clear();
    return !HasFatalFailure();
  }
  // Fails if there are differences.
  void Expect(const std::vector<std::string>& differences) {
    if (differences.empty()) return;
    std::string all;
    for (const std::string& one : differences) all += "\n  " + one;
    ADD_FAILURE() << "OSTRAVEL_SEED=" << seed << all << "\n  after" << deeds;
  }

 private:
  std::mt19937 chance{seed};
  const Clock::time_point end =
      Clock::now() + std::chrono::seconds(Setting("OSTRAVEL_RESTLESS", 0));
  std::string deeds;
};

}  // namespace ostravel
