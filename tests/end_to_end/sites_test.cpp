// All kinds of objects on the map are drawn.
#include "end_to_end/on_map.h"
#include "field/field_control.h"
#include "field/grid.h"
#include "field/label_tile.h"

namespace ostravel {
namespace {

class Sites : public OnMap {
 protected:
  // Shows the object, and returns the kinds that are visible. Fails for those that aren't.
  std::set<int> Look(const Ref<FieldObject>& fo, const std::string& picture) {
    FieldControl::instance->SetGrid({float(fo->x()), float(fo->y())});
    play.For(1.5);
    play.Picture(picture);
    std::set<int> kinds;
    for (auto& [id, one] : Grid::foIdMap) {
      if (!Grid::gbound.IsIn(float(one->x()), float(one->y()), 0) || one->overlap) continue;
      const bool shows = one->tile && one->tile->node()->ActiveInTree();
      EXPECT_TRUE(shows) << one->code << " at " << one->pos();
      kinds.insert(one->code);
    }
    return kinds;
  }
};

TEST_F(Sites, AreAllDrawn) {
  std::set<int> seen;
  for (int code :
       {20300101, 20600101, 20600102, 20100201, 20100107, 20500101, 20500104, 20200205, 20200207}) {
    const Ref<FieldObject> site = Near(code);
    if (site) seen.merge(Look(site, "site_" + std::to_string(code)));
  }
  for (int code : {101, 201, 301, 402})
    seen.merge(Look(Shrine(code), "site_" + std::to_string(code)));
  for (int code : {20300101, 20600101, 20400101, 20400201, 20100201, 20100101, 20200101})
    EXPECT_TRUE(seen.count(code)) << code;
}

}  // namespace
}  // namespace ostravel
