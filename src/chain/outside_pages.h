// Outside sites that know the chain: block explorers, marketplaces, the map of all lands.
#pragma once

#include <string>

namespace ostravel {

// The address of a page outside for the wallet's network; "" when there is none. It comes from a
// setting, such as `transaction_page_polygon`, or `transaction_page` for all networks; without a
// setting from the server. What the page shall show is added to the address.
struct OutsidePages {
  static std::string Address(const std::string& page);
  static bool Has(const std::string& page) { return !Address(page).empty(); }
  static void Open(const std::string& page, const std::string& what = "");
};

}  // namespace ostravel
