#include "field/site_on_map.h"

#include "field/grid.h"
#include "state/field_object.h"

namespace ostravel {

bool SiteOnMap::ConsumeChange(const std::string& foId) {
  auto fo = Grid::GetMap(foId);
  const std::string now = fo ? fo->param.Serialize() : known;
  return std::exchange(known, now) != now;
}

}  // namespace ostravel
