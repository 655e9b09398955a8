// A grid that begins where one begins to read: in Arabic at the right.
#include "engine/draw/font.h"
#include "engine/ui/layout.h"
#include "state/forward.h"

namespace ostravel {

class ReadingGrid : public Grid {
 public:
  void Place() override {
    Grid::Place();
    if (!fonts::RightToLeft()) return;
    const float width = node()->size().x;
    for (Node* child : node()->children()) {
      Placement p = child->placement();
      if (!child->active() || p.anchor_min.x != 0) continue;
      p.place.x = width - padding.right + padding.left - p.place.x + (2 * p.pivot.x - 1) * p.size.x;
      child->SetPlacement(p);
    }
  }
};

FIELDS(ReadingGrid, Grid)

}  // namespace ostravel
