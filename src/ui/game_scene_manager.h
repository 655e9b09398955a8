// Lets features open another scene, or show a place on the world map.
#pragma once

#include "state/forward.h"

namespace ostravel {

// Event: the map is to show this cell.
struct ShowCellRequested {
  Vec2 cell;
};

// Event: the map is to return from another world to the player's own.
struct ShowHomeRequested {};

class GameSceneManager {
 public:
  struct SCENE_IDX {
    static constexpr int splash = 0, app = 1, title = 2, field = 3, kingdom = 4,
                         tutorial_acting = 5;
  };
  // loadHandler runs when the new scene begins to show, moveHandler when it is fully visible.
  static Handler loadHandler, moveHandler;

  static void EnterCityOrTutorial();  // after the login: opens the city, or the next lesson
  static void GoKingdom();
  static void GoField();
  static void GoTutorialActing();
  static void Go3Match();
  static void GoTitle();
  static void CancelSwitch();  // cancels a running scene change
  static bool InLesson();
  // Opens the scene. If the map shows another world, returns to the player's own first.
  static void Go(const std::string& scene, Handler whenVisible, Handler whenLoaded);
  // reloads the current scene, as if the player had just opened it
  static void ReloadScene(Handler whenVisible);
  static void OnLoad();
  static void OnMove();
  static void Move(Vec2 cell);    // on the player's own map
  static void CenterOpenMapOn(Vec2 cell);  // moves the view of the map that is open
  static int GetScene(const std::string& name);
  static int GetCurrentScene();
  static int GetLoadingOrCurrentScene();  // the scene that is loading, or else the current one
};

}  // namespace ostravel
