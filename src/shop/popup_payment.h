// The ways to pay for an offer.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupPayment : public BackPopup {
 public:
  Ref<KingdomPkgData> data;

  void Set(const Ref<KingdomPkgData>& offer) { data = offer; }
};

}  // namespace ostravel
