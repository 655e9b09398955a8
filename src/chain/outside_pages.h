// Outside sites that know the chain: block explorers, marketplaces, the map of all lands.
#pragma once

#include <string>

namespace ostravel {

// Where a page stands for the wallet's network, "" when nobody has named it. A setting does, such
// as `transaction_page_polygon`, or `transaction_page` for all networks; or else the server.
// What the page shall show follows the address.
struct OutsidePages {
  static std::string Address(const std::string& page);
  static bool Has(const std::string& page) { return !Address(page).empty(); }
  static void Open(const std::string& page, const std::string& what = "");
};

}  // namespace ostravel
