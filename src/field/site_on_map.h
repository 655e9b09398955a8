// For a site's window: tells when the map's record of the site has changed, which a push does at
// once.
#pragma once

#include <string>

namespace ostravel {

class SiteOnMap {
 public:
  bool HasNews(const std::string& foId);  // since the last call

 private:
  std::string known;
};

}  // namespace ostravel
