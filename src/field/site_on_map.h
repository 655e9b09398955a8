// Tells a site's window when a push has changed the map's record of it.
#pragma once

#include <string>

namespace ostravel {

class SiteOnMap {
 public:
  bool ConsumeChange(const std::string& foId);  // true if it has changed since the last call

 private:
  std::string known;
};

}  // namespace ostravel
