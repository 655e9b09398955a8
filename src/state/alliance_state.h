// What the player knows of alliances, besides his own kingdom's.
#pragma once

#include "state/mine.h"

namespace ostravel {

struct AllianceState : Record {
  Ref<AllianceInfoData> myAllianceInfo, allianceInfo;  // the own, and the one in the window
  std::string allianceIdForInfo;
  List<Ref<AllianceBattleData>> allianceBattles;
  Ref<AllianceResearchList> allianceResearchList;
  bool allyTechRecommend = false;
};

}  // namespace ostravel
