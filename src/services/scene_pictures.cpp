#include "services/scene_pictures.h"

#include "engine/draw/ahead.h"
#include "services/core.h"
#include "services/resource_manager.h"

namespace ostravel {

void scene_pictures::Prefetch(const std::string& path) {
  if (auto sprite = Core::res()->Get<Sprite>(path))
    ahead::Fetch(sprite);
  else
    ahead::Fetch(Core::res()->Get<FigureData>(path));
}

bool scene_pictures::Complete() { return ahead::Complete(); }

}  // namespace ostravel
