// The outside wallet that a player may link.
#pragma once

#include "state/forward.h"

namespace ostravel {

class WalletManager : public Object {
 public:
  std::string publicKey;
  void Init();
};

}  // namespace ostravel
