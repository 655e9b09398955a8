// The player's tokens.
#pragma once

#include "state/session_state.h"

namespace ostravel {

struct ChainState : Record {
  List<Ref<DragoData>> dragos;
  int landId = 0;
  Ref<BFEventOpenData> klaytnEventOpen;
};

}  // namespace ostravel
