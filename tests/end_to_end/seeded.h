// Random tests that can be repeated: OSTRAVEL_SEED=number uses the seed that a failure names, and
// OSTRAVEL_RESTLESS=seconds plays longer, with one seed after the other.
#pragma once

#include <chrono>
#include <memory>
#include <random>

#include "end_to_end/on_map.h"
#include "net/event_manager.h"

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
  // Waits until the game has read every push that the server has sent on a channel: on a busy
  // machine that takes seconds. Pushes keep their order, and this one, which changes nothing, is
  // the last.
  void WaitForPushes(const char* channel, const std::string& event) {
    const auto arrived = std::make_shared<bool>();
    EventManager::StartListening(
        "s" + event,
        Listener::Detached([arrived](const auto&, const auto&, const auto&) { *arrived = true; }));
    const Json push = Json::Object()
                          .Set("channel", channel)
                          .Set("event", event)
                          .Set("data", Json::Object().Set("zone", -1));
    for (int tries = 0; tries < 10 && !*arrived; tries++) {  // the channel may be reconnecting
      play.Tell("push", push);
      play.Until([&] { return *arrived; }, 6);
    }
    EXPECT_TRUE(*arrived) << channel;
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
