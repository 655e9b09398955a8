#include "engine/core/ref.h"

namespace engine {

void ThrowMissing(const char* what) { throw Missing(std::string("no ") + what); }

void ThrowRange(int64_t index, size_t size) {
  throw Missing("no element " + std::to_string(index) + " in a list of " + std::to_string(size));
}

}  // namespace engine
