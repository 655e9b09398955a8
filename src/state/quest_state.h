// The player's quests, and the running events.
#pragma once

#include "state/session_state.h"

namespace ostravel {

struct QuestState : Record {
  List<Ref<QuestData>> mainQuests, sideQuests;
  Ref<QuestData> mainQuest;
  Ref<DailyQuestData> dailyQuest, weeklyQuest;
  List<Ref<EventListData>> events;
  int castle = 0;  // castle level when the events were listed
  Ref<BFEventOpenData> rouletteEventOpen;

  void QuestUpdate(const Ref<QuestData>& quest);
};

}  // namespace ostravel
