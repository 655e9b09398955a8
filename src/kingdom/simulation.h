// The first lessons are played without the server. While a lesson runs, the components of this
// header stand on the lessons' overlay and do the server's work: they build, train and research,
// and tell the screens. The server makes everything true when the lesson is reported.
#pragma once

#include "state/forward.h"

namespace ostravel {

// The tasks that run, and what happens when they end.
class TutorialTask : public Component {
 public:
  Event<> OnAddBuild, OnAddResearch, OnAddTrain;
  Event<> OnCompleteBuild, OnCompleteResearch, OnCompleteTrain;
  Event<> OnClaimedResearch, OnClaimedTrain;
  Ref<TaskData> buildTask, researchTask, trainTask;  // begun last
  int power = 0;  // that the lesson brought: the server doesn't know of it before its end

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
  Event<int> OnUpdate;     // the code of a building that is finished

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

// The bag of the lessons: the items in it, and what happens when the player uses one.
class TutorialInventory : public Component {
 public:
  List<Ref<ItemData>> ItemList;
  Event<> OnItemUpdate;  // something was used

  List<Ref<ItemData>> GetItemList(int category) const;
  void ClickUseItem(int code);  // uses the chosen item
  void Start() override;
};

// The quests of the lessons. The first quest of the story is to be done now.
class TutorialQuest : public Component {
 public:
  List<Ref<QuestData>> mainQuests, sideQuests;
  Event<> OnUpdate;      // the story's first quest has changed
  Event<int> OnClaimed;  // the code of a quest whose reward was claimed

  void OnBuildUpdate(int buildingCode);
  void OnResearchUpdate(int researchCode);
  void OnTrainStart();
  void QuestClaimed();  // claims the story's first quest
  void Begin();         // with what the kingdom hasn't done yet
  void Start() override;

 private:
  Ref<QuestData> Asking(int target) const;
  void Reach(const Ref<QuestData>& quest, int status);
};

// The monster of the first hunt. No server knows it, nor the march on it.
constexpr const char* kLessonMonster = "TutorialMonster";

// Adds to one of the kingdom's resources, which never fall below 0. Other goods are ignored.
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
