// The first lessons are played without the server. While they run, these stand on the lessons'
// overlay and do its work: they build, train and teach, and tell the screens.
#pragma once

#include "state/forward.h"

namespace ostravel {

// The tasks that run, and what comes of them.
class TutorialTask : public Component {
 public:
  Event<> OnAddBuild, OnAddResearch, OnAddTrain;
  Event<> OnCompleteBuild, OnCompleteResearch, OnCompleteTrain;
  Event<> OnClaimedResearch, OnClaimedTrain;

  void Add(int code, int seconds, const Json& param);
  void TaskClaimedResearch();
  void TaskClaimedTrain();
  void Start() override;

 private:
  void Step();
  void Finish(const Ref<TaskData>& task);
  void Claim(const Ref<TaskData>& task);
  int made = 0;
  List<Ref<TaskData>> running;
};

class TutorialBuild : public Component {
 public:
  int buildingCode = 0;  // begun last
  void RunProcess(int position, int code);
};

class TutorialResearch : public Component {
 public:
  List<Ref<Research>> researches;
  Ref<JDResearch> GetResearchInfo(int code, int level) const;
  int LevelOf(int code) const;
  void RunProcess(int researchCode);
};

class TutorialTrain : public Component {
 public:
  void RunProcess();
};

// The bag of the lessons: what it holds, and what comes of using any of it.
class TutorialInventory : public Component {
 public:
  Event<> OnItemUpdate;  // something was used

  virtual List<Ref<ItemData>> GetItemList(int category) const = 0;
  virtual void ClickUseItem() = 0;
};

// The quests of the lessons. The first of the story is the one to do now.
class TutorialQuest : public Component {
 public:
  List<Ref<QuestData>> mainQuests, sideQuests;
  Event<> OnUpdate;
  Event<int> OnClaimed;  // its code, while it still is the first

  virtual void QuestClaimed() = 0;  // the first of the story
};

// The overlay while a lesson runs, else none.
Ptr<Node> LessonOverlay();
// What stands in for the server now; none in ordinary play.
template <class T>
Ptr<T> InLesson() {
  auto overlay = LessonOverlay();
  return overlay ? overlay->Get<T>() : nullptr;
}

}  // namespace ostravel
