// The player's knowledge of alliances, beside what belongs to his own kingdom.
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

  // Whether the player's rank is at least this one. True while the rank isn't known yet: then the
  // server decides.
  bool AllowsOrRankUnknown(int leastRank) const;
};

}  // namespace ostravel
