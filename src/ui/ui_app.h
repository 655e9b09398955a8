// Changes the game's scenes behind clouds. UIApp survives all scenes.
#pragma once

#include "engine/core/scenes.h"
#include "state/forward.h"
#include "ui/ui.h"

namespace ostravel {

class objSpineAni;

struct AppResumed {};   // event: the application is in front again
struct LessonStarted {  // event: shown above all scenes, on UIApp::tutorial
  std::string code;
};

class UIApp : public UI {
 public:
  static Ptr<UIApp> instance;

  std::string scene;      // the last one requested
  bool clouding = false;  // clouds cover the screen
  bool changing = false;  // a scene change is running
  Ptr<Node> goInter, goNews;
  Ptr<objSpineAni> cloud;
  Ptr<Node> tutorial;

  static void Show(const std::string& s);
  void FadeInCloud();
  void FadeCloud();
  void StartTutorial(const std::string& code);
  void FinishTutorial();
  bool IsTutorial() const;
  void CancelSwitch();  // also used when the game returns to the title

  void Wake() override;
  void Start() override;
  void OnDestroy() override;

 private:
  Sequence SwitchSceneBehindClouds(std::string next);
  Sequence OpenCloudsAndFinishSwitch();
  void Close();  // the cloud
  void Clear();  // the sky
  void StopSwitchKeepingClouds();
  void OnNoticeUpdate();
  Ref<SceneLoad> load;  // loads the next scene
  float closing = 0;    // seconds
  double covered = 0;   // time at which the clouds cover everything
};

}  // namespace ostravel
