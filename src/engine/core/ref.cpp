#include "engine/core/ref.h"

#include <dlfcn.h>
#include <execinfo.h>
#include <link.h>

#include <cstdio>

namespace engine {
namespace {

// The game's call stack, last call first. `addr2line -Cipfe build/release/ostravel ADDRESS...`
// names its lines. Fast enough for a list of thousands that fails in each frame.
[[gnu::noinline]] std::string CallStack() {
  constexpr int kMost = 9;
  void* calls[kMost];
  const int count = backtrace(calls, kMost);
  dl_find_object game;
  if (_dl_find_object(reinterpret_cast<void*>(&CallStack), &game) != 0) return "";
  std::string text;
  int own = 2;  // skips this function and the one that throws
  for (int i = 0; i < count; i++) {
    const bool is_game = calls[i] >= game.dlfo_map_start && calls[i] < game.dlfo_map_end;
    if (!is_game || own-- > 0) continue;
    char place[24];
    std::snprintf(place, sizeof place, " %zx", size_t(calls[i]) - game.dlfo_link_map->l_addr - 1);
    text += place;
  }
  return text.empty() ? "" : " at" + text;
}

}  // namespace

void ThrowMissing(const char* what) { throw Missing(std::string("no ") + what + CallStack()); }

void ThrowRange(int64_t index, size_t size) {
  throw Missing("no element " + std::to_string(index) + " in a list of " + std::to_string(size) +
                CallStack());
}

}  // namespace engine
