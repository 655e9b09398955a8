// Switches between the game's scenes behind a cloud. UIApp outlives all scenes.
#pragma once

#include "engine/core/scenes.h"
#include "state/forward.h"
#include "ui/ui.h"

namespace ostravel {

class objSpineAni;

struct AppResumed {};   // from outside, to a game that runs
struct LessonStarted {  // over all scenes, where UIApp::tutorial stands
  std::string code;
};

class UIApp : public UI {
 public:
  static Ptr<UIApp> instance;

  std::string scene;      // switched to last
  bool clouding = false;  // the cloud covers the screen
  bool changing = false;  // the scene is on its way
  Ptr<Node> goInter, goNews;
  Ptr<objSpineAni> cloud;
  Ptr<Node> tutorial;

  static void Show(const std::string& s);
  void FadeInCloud();
  void FadeCloud();
  void StartTutorial(const std::string& code);
  void FinishTutorial();
  bool IsTutorial() const;
  void CancelSwitch();  // a return to the title ends the change that runs

  void Wake() override;
  void Start() override;
  void OnDestroy() override;

 private:
  Sequence Cover(std::string s);
  Sequence Part();
  void Close();  // the cloud
  void Clear();  // the sky
  void Stop();
  void OnNoticeUpdate();
  Ref<SceneLoad> load;  // the scene that comes next
  float closing = 0;    // seconds
  double covered = 0;   // from when on the clouds hide everything
};

}  // namespace ostravel
