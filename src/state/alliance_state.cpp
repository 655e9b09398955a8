#include "state/alliance_state.h"

#include "state/alliance_records.h"

namespace ostravel {

bool AllianceState::AllowsOrRankUnknown(int leastRank) const {
  return !myAllianceInfo || !myAllianceInfo->my || myAllianceInfo->my->rank >= leastRank;
}

}  // namespace ostravel
