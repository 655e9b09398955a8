// The first lessons are played without the server. While they run, these stand on the lessons'
// overlay and do its work: they build, train and teach, and tell the screens. What they show, the
// server makes true when the lesson is reported.
#pragma once

#include "state/forward.h"

namespace ostravel {

// The tasks that run, and what comes of them.
class TutorialTask : public Component {
 public:
  Event<> OnAddBuild, OnAddResearch, OnAddTrain;
  Event<> OnCompleteBuild, OnCompleteResearch, OnCompleteTrain;
  Event<> OnClaimedResearch, OnClaimedTrain;
  Ref<TaskData> buildTask, researchTask, trainTask;  // begun last

  void AddTask(const Ref<TaskData>& task, float seconds);
  void TaskClaimedResearch();
  void TrainTaskClaim();
  bool IsBusy() const;  // something is done in a moment
  void Drop();          // what isn't done, and no server knows

 private:
  Sequence Pass(Ref<TaskData> task, float seconds);
  void Claim(const Ref<TaskData>& task, Event<>& claimed);
  List<Ref<TaskData>> running;
};

class TutorialBuild : public Component {
 public:
  List<int> listComplete;  // codes of all that was begun
  Ref<Buildings> data;     // under construction
  Event<int> OnUpdate;     // its code: it is built

  void RunProcess(int position, int buildingCode);
  void Start() override;

 private:
  void OnCompleteBuild();
  List<Ref<TaskData>> sites;
};

class TutorialResearch : public Component {
 public:
  List<Ref<JDResearch>> lstResearchLv1;  // all that can be learned here
  List<Ref<Research>> researches;        // learned
  int curResearchCode = 0;

  Ref<JDResearch> GetResearchInfo(int code, int level) const;
  void RunProcess(int researchCode);
  void OnTaskClaimedResearch();
  void UpdateResearch(int researchCode);
  void Begin();  // with what the kingdom knows
  void Start() override;
  int LevelOf(int code) const;
};

class TutorialTrain : public Component {
 public:
  Event<> OnTrainStart;
  void RunProcess();
};

// The bag of the lessons: what it holds, and what comes of using any of it.
class TutorialInventory : public Component {
 public:
  List<Ref<ItemData>> ItemList;
  Event<> OnItemUpdate;  // something was used

  List<Ref<ItemData>> GetItemList(int category) const;
  void ClickUseItem(int code);  // the chosen one
  void Start() override;
};

// The quests of the lessons. The first of the story is the one to do now.
class TutorialQuest : public Component {
 public:
  List<Ref<QuestData>> mainQuests, sideQuests;
  Event<> OnUpdate;      // the first one changed
  Event<int> OnClaimed;  // its code

  void OnBuildUpdate(int buildingCode);
  void OnResearchUpdate(int researchCode);
  void OnTrainStart();
  void QuestClaimed();  // the first of the story
  void Begin();         // with what the kingdom hasn't done yet
  void Start() override;

 private:
  Ref<QuestData> Asking(int target) const;
  void Reach(const Ref<QuestData>& quest, int status);
};

// Other goods don't count here, and nothing falls below 0.
void AddResource(int code, int64_t amount);

// The overlay while a lesson runs, else none.
Ptr<Node> LessonOverlay();
// What stands in for the server now; none in ordinary play.
template <class T>
Ptr<T> InLesson() {
  auto overlay = LessonOverlay();
  return overlay ? overlay->Get<T>() : nullptr;
}

}  // namespace ostravel
