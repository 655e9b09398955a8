// The sound of using an item, by its kind.
#pragma once

namespace ostravel {

struct ItemSound {
  static void PlayUse(int itemCode);
};

}  // namespace ostravel
