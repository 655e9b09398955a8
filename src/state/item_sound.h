// The sound of using an item, by its kind.
#pragma once

namespace ostravel {

struct ItemSound {
  static void Use(int itemCode);
};

}  // namespace ostravel
