#include "ui/game_scene_manager.h"

#include "engine/core/scenes.h"
#include "net/socket_channel.h"
#include "services/common.h"
#include "services/core.h"
#include "services/on.h"
#include "services/time_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "ui/app.h"
#include "ui/cloud_cover.h"
#include "ui/ui_app.h"
#include "ui/ui_manager.h"

namespace ostravel {

Handler GameSceneManager::loadHandler;
Handler GameSceneManager::moveHandler;

namespace {

// Opens a scene. If that isn't possible now, its handlers are dropped: otherwise they would run in
// the next scene that opens.
void Show(const std::string& scene) {
  const bool exists = Core::res()->HasPrefab("Scene" + scene);
  if (exists && UIApp::instance) return UIApp::Show(scene);
  GameSceneManager::loadHandler = GameSceneManager::moveHandler = {};
  if (!exists) Core::ui()->AddToast(Common::GetI2Text("COMING SOON"));
}

// Opens a scene without handlers, and drops those of a scene change that the player has left.
void ShowAndDropAbandonedHandlers(const std::string& scene) {
  auto app = UIApp::instance;
  const bool clouds = app && app->goInter && app->goInter->active();  // also while they open
  if (clouds && app->scene != scene)
    GameSceneManager::loadHandler = GameSceneManager::moveHandler = {};
  Show(scene);
}

}  // namespace

void GameSceneManager::EnterCityOrTutorial() {
  // A late reply must not bring back a player who is on the way to the puzzle.
  auto app = UIApp::instance;
  if (app && app->changing && app->scene == "gameStatic") return;
  auto kingdom = Data()->kingdom;
  if (kingdom->IsTutorial() && app)
    app->StartTutorial(kingdom->tutorials[0]);
  else
    GoKingdom();
}

void GameSceneManager::CancelSwitch() {
  if (UIApp::instance) UIApp::instance->CancelSwitch();
}

bool GameSceneManager::InLesson() { return UIApp::instance && UIApp::instance->IsTutorial(); }

void GameSceneManager::GoKingdom() { ShowAndDropAbandonedHandlers("Kingdom"); }
void GameSceneManager::GoField() { ShowAndDropAbandonedHandlers("Field"); }
void GameSceneManager::GoTutorialActing() { ShowAndDropAbandonedHandlers("TutorialActing"); }
void GameSceneManager::Go3Match() { ShowAndDropAbandonedHandlers("gameStatic"); }

void GameSceneManager::GoTitle() {
  Data()->authToken.clear();
  SocketChannel::DisconnectAll();
  if (!App::instance) {  // from the puzzle: restarts the game, once
    CloudCover::Remove();
    return Scenes::Load("App");
  }
  if (!UIApp::instance) return;  // the start is still running, and opens the city anyway
  UIApp::instance->CancelSwitch();
  UIApp::Show("Title");
  Scenes::Load("Title");
  Core::time()->Invoke(Handler::Detached([] {
                         if (Scenes::Active() == "Title" && !FindNode("UITitle"))
                           Core::res()->Instant("UITitle", Ptr<Node>(FindNode("View")));
                       }),
                       0.2f);
}

void GameSceneManager::Go(const std::string& scene, Handler whenVisible, Handler whenLoaded) {
  loadHandler = std::move(whenLoaded);
  moveHandler = std::move(whenVisible);
  const bool leaving = UIApp::instance && UIApp::instance->changing;
  if (leaving || Scenes::Active() != scene) return Show(scene);
  if (scene == "Field" && Data()->isVisitWorld) return On<ShowHomeRequested>::Publish({});
  OnLoad();
  OnMove();
}

void GameSceneManager::ReloadScene(Handler whenVisible) {
  auto app = UIApp::instance;
  if (!app || app->changing) return;
  loadHandler = {};
  moveHandler = std::move(whenVisible);
  Show(std::exchange(app->scene, ""));
}

void GameSceneManager::OnLoad() { std::exchange(loadHandler, {})(); }
void GameSceneManager::OnMove() { std::exchange(moveHandler, {})(); }

void GameSceneManager::Move(Vec2 cell) {
  Go("Field", {}, Handler::Detached([cell] { CenterOpenMapOn(cell); }));
}

void GameSceneManager::CenterOpenMapOn(Vec2 cell) { On<ShowCellRequested>::Publish({cell}); }

int GameSceneManager::GetScene(const std::string& name) {
  if (name == "App") return SCENE_IDX::app;
  if (name == "Title") return SCENE_IDX::title;
  if (name == "Field") return SCENE_IDX::field;
  if (name == "TutorialActing") return SCENE_IDX::tutorial_acting;
  return SCENE_IDX::kingdom;
}

int GameSceneManager::GetCurrentScene() { return GetScene(Scenes::Active()); }

int GameSceneManager::GetLoadingOrCurrentScene() {
  auto app = UIApp::instance;
  return app && app->changing ? GetScene(app->scene) : GetCurrentScene();
}

}  // namespace ostravel
