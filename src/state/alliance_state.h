// What the player knows of alliances, besides his own kingdom's.
#pragma once

#include "state/session_state.h"

namespace ostravel {

struct AllianceState : Record {
  // The player's own alliance, and the one that a window shows.
  Ref<AllianceInfoData> myAllianceInfo, allianceInfo;
  std::string allianceIdForInfo;
  List<Ref<AllianceBattleData>> allianceBattles;
  Ref<AllianceResearchList> allianceResearchList;
  bool allyTechRecommend = false;

  // What members of this rank and above may do. While the own rank isn't known yet, the server
  // decides.
  bool Allows(int leastRank) const;
};

}  // namespace ostravel
