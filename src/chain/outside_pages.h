// Addresses of sites outside the game: block explorers, marketplaces, the map of all plots.
#pragma once

#include <string>

namespace ostravel {

// The address of an outside page for the wallet's network, or "". It comes from a setting, such as
// `transaction_page_polygon`, or `transaction_page` for all networks, or else from the server. The
// subject of the page is appended.
struct OutsidePages {
  static std::string PageAddressPrefix(const std::string& page);
  static bool Has(const std::string& page) { return !PageAddressPrefix(page).empty(); }
  static void Open(const std::string& page, const std::string& subject = "");
};

}  // namespace ostravel
