#include "state/quest_state.h"

#include "state/lists.h"
#include "state/quest_codes.h"
#include "state/shop_records.h"

namespace ostravel {

void QuestState::QuestUpdate(const Ref<QuestData>& quest) {
  auto same = [&](const auto& one) { return one->code == quest->code; };
  if (quest->group == Consts::QuestGroup::main) {
    if (auto old = FindFirstIterator(mainQuests, same); old != mainQuests.end()) *old = quest;
    return;
  }
  if (quest->group == Consts::QuestGroup::side) {
    if (auto old = FindFirstIterator(sideQuests, same); old != sideQuests.end()) {
      *old = quest;
      SortBy(sideQuests, [](const auto& one) { return -one->status; });
      return;
    }
    if (quest->status == Consts::QuestStatus::complete) {
      sideQuests.Insert(0, quest);
      sideQuests.pop_back();
    }
  }
  if (!dailyQuest) return;
  if (auto old = FindFirstIterator(dailyQuest->quests, same); old != dailyQuest->quests.end())
    *old = quest;
}

}  // namespace ostravel
