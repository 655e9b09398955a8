// Purchases with real money and tokens.
#pragma once

#include "state/forward.h"

namespace ostravel {

class BillingManager : public Object {
 public:
  void Init();
};

}  // namespace ostravel
