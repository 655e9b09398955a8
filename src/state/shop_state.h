// Offers for money.
#pragma once

#include <optional>

#include "state/session_state.h"

namespace ostravel {

struct ShopState : Record {
  List<Ref<KingdomPkgData>> popupPkgs, recommendPkgs;
  bool buyTimePkg = false;
  std::optional<std::string> checked;  // the login for which unfinished purchases have been checked

  void AddPopupPkg(const Ref<KingdomPkgData>& pkg);
  void UpdatePkg(const Ref<KingdomPkgData>& pkg);
  void RemovePopupPkg(const Ref<KingdomPkgData>& pkg);
};

}  // namespace ostravel
