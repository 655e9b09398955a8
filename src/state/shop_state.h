// What is offered to the player for money.
#pragma once

#include "state/mine.h"

namespace ostravel {

struct ShopState : Record {
  List<Ref<KingdomPkgData>> popupPkgs, recommendPkgs;
  bool buyTimePkg = false;

  void AddPopupPkg(const Ref<KingdomPkgData>& pkg);
  void UpdatePkg(const Ref<KingdomPkgData>& pkg);
  void RemovePopupPkg(const Ref<KingdomPkgData>& pkg);
};

}  // namespace ostravel
