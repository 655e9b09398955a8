#include "engine/core/ref.h"

#include <dlfcn.h>
#include <execinfo.h>

#include <cstdio>

namespace engine {
namespace {

// The calls that led here, the last one first. `addr2line -Cipfe build/release/ostravel ADDRESS...`
// names their lines.
std::string Calls() {
  constexpr int kOwn = 2, kMost = 8;
  void* calls[kMost];
  std::string text;
  const int count = backtrace(calls, kMost);
  for (int i = kOwn; i < count; i++) {
    Dl_info program;
    if (!dladdr(calls[i], &program)) break;
    char place[24];
    std::snprintf(place, sizeof place, " %zx",
                  size_t(static_cast<char*>(calls[i]) - static_cast<char*>(program.dli_fbase)) - 1);
    text += place;
  }
  return text.empty() ? "" : " at" + text;
}

}  // namespace

void ThrowMissing(const char* what) { throw Missing(std::string("no ") + what + Calls()); }

void ThrowRange(int64_t index, size_t size) {
  throw Missing("no element " + std::to_string(index) + " in a list of " + std::to_string(size) +
                Calls());
}

}  // namespace engine
