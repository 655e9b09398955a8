#include "engine/core/wall_clock.h"

#include <chrono>

namespace engine::clock {
namespace {

Time fixed;

}  // namespace

Time Wall() {
  using namespace std::chrono;
  if (fixed) return fixed;
  return {duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count()};
}

void SetWall(Time now) { fixed = now; }

}  // namespace engine::clock
