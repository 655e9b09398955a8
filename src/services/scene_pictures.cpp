#include "services/scene_pictures.h"

#include "engine/core/loop.h"
#include "engine/draw/ahead.h"
#include "engine/ui/template.h"
#include "services/words.h"

namespace ostravel {

void scene_pictures::Prefetch(const std::string& path) {
  if (auto sprite = CurrentLibrary().sprite(path))
    ahead::Prefetch(sprite);
  else
    ahead::Prefetch(CurrentLibrary().figure(path));
}

bool scene_pictures::IsDecoded() { return ahead::IsDecoded(); }

std::function<bool()> scene_pictures::DecodedOrTimeout(double patience) {
  const double latest = clock::RealNow() + patience;
  return [latest] { return IsDecoded() || clock::RealNow() > latest; };
}

}  // namespace ostravel
