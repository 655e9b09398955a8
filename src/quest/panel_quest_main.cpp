#include "quest/panel_quest_main.h"

#include "engine/ui/tween.h"
#include "kingdom/simulation.h"
#include "net/api_quest.h"
#include "quest/node_quest.h"
#include "state/data_manager.h"
#include "state/quest_state.h"
#include "state/shop_records.h"

namespace ostravel {

FIELDS(PanelQuestMain, UI, goMain, boxMainQuest, goTold, boxSide, boxQuestContent, nodeMainQuest,
       lstSideQuests)

void PanelQuestMain::Wake() {
  Listen("/quest/claim", &PanelQuestMain::Render);
  Listen("s/quest/update", &PanelQuestMain::OnQuestUpdate);
  if (auto lesson = FindLessonComponent<TutorialQuest>())
    lesson->OnUpdate.Add(Handler(this, &PanelQuestMain::Render));
}

// Shows the known quests at once, which pushes keep up to date.
void PanelQuestMain::Enabled() {
  if (FindLessonComponent<TutorialQuest>()) return Render();
  if (SessionState<QuestState>()->mainQuests.empty()) return Load(goMain);
  Render();
  Load(nullptr);
}

void PanelQuestMain::Load(const Ptr<Node>& waits) {
  Query(
      waits, [] { return APIService::QuestList(); }, &PanelQuestMain::Render);
}

void PanelQuestMain::OnQuestUpdate() {
  if (!NodeQuest::PageHasPendingClaim(node())) Render();
}

void PanelQuestMain::Render() {
  auto lesson = FindLessonComponent<TutorialQuest>();
  auto mine = SessionState<QuestState>();
  auto story = (lesson ? lesson->mainQuests : mine->mainQuests).Get(0);
  SetVisible(boxMainQuest, bool(story));
  SetVisible(goTold, !story);
  if (story) {
    const auto before = nodeMainQuest->data;
    nodeMainQuest->SetData(story);
    if (before && before->code != story->code)  // the next quest
      tween::Scale(nodeMainQuest->objPanel.get(), 0.8f, 0.25f).Reverse().Ease(Easing::kOutBack);
  }
  lstSideQuests->Renew(lesson ? lesson->sideQuests : mine->sideQuests);
}

}  // namespace ostravel
