// Simulates the server during the first lessons. While a lesson runs, these components are on its
// overlay: they build, train and research, and notify the windows. When the lesson is complete, the
// server makes the results permanent.
#pragma once

#include "state/forward.h"

namespace ostravel {

// Running tasks, and their results.
class TutorialTask : public Component {
 public:
  Event<> OnAddBuild, OnAddResearch, OnAddTrain;
  Event<> OnCompleteBuild, OnCompleteResearch, OnCompleteTrain;
  Event<> OnClaimedResearch, OnClaimedTrain;
  Ref<TaskData> buildTask, researchTask, trainTask;  // started last
  int power = 0;  // gained in the lesson, and unknown to the server until its end

  void AddTask(const Ref<TaskData>& task, float seconds);
  void TaskClaimedResearch();
  void TrainTaskClaim();
  bool IsVeryShortTaskRunning() const;
  void CancelTasksAndResetPower();  // drops unfinished tasks, which the server doesn't know

 private:
  Sequence CompleteAfter(Ref<TaskData> task, float seconds);
  void Claim(const Ref<TaskData>& task, Event<>& claimed);
  List<Ref<TaskData>> running;
};

class TutorialBuild : public Component {
 public:
  List<int> listComplete;  // codes of all tasks so far
  Ref<Buildings> data;     // under construction
  Event<int> OnUpdate;     // code of a finished building

  void RunProcess(int position, int buildingCode);
  void Start() override;

 private:
  void OnCompleteBuild();
  List<Ref<TaskData>> sites;
};

class TutorialResearch : public Component {
 public:
  List<Ref<JDResearch>> lstResearchLv1;  // all that is available here
  List<Ref<Research>> researches;        // learned
  int curResearchCode = 0;

  Ref<JDResearch> GetResearchInfo(int code, int level) const;
  void RunProcess(int researchCode);
  void OnTaskClaimedResearch();
  void UpdateResearch(int researchCode);
  void CopyKingdomResearches();
  void Start() override;
  int LevelOf(int code) const;
};

class TutorialTrain : public Component {
 public:
  Event<> OnTrainStart;
  void RunProcess();
};

// The bag of the lessons, and the effects of its items.
class TutorialInventory : public Component {
 public:
  List<Ref<ItemData>> ItemList;
  Event<> OnItemUpdate;  // an item was used

  List<Ref<ItemData>> GetItemList(int category) const;
  void ClickUseItem(int code);  // uses the selected item
  void Start() override;
};

// The quests of the lessons, beginning with the first one of the story.
class TutorialQuest : public Component {
 public:
  List<Ref<QuestData>> mainQuests, sideQuests;
  Event<> OnUpdate;      // the first quest has changed
  Event<int> OnClaimed;  // code of a quest whose reward was claimed

  void OnBuildUpdate(int buildingCode);
  void OnResearchUpdate(int researchCode);
  void OnTrainStart();
  void QuestClaimed();  // claims the story's first quest
  void CreateQuests();  // leaves out the first ones if they are complete
  void Start() override;

 private:
  Ref<QuestData> FindMainQuest(int target) const;
  void FulfillQuest(const Ref<QuestData>& quest, int status);
};

// The monster of the first hunt. The server knows neither it nor the march on it.
constexpr const char* kLessonMonster = "TutorialMonster";

// Changes a resource, which never falls below 0. Other goods are ignored.
void AddResource(int code, int64_t amount);

// The overlay of a running lesson, or null.
Ptr<Node> LessonOverlay();
// The component of the running lesson, such as one that simulates a part of the server, or null.
template <class T>
Ptr<T> FindLessonComponent() {
  auto overlay = LessonOverlay();
  return overlay ? overlay->Get<T>() : nullptr;
}

}  // namespace ostravel
