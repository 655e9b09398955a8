// Where features ask for another scene, or for a place on the world map.
#pragma once

#include "state/forward.h"

namespace ostravel {

// The map shall turn to this cell.
struct ShowCellRequested {
  Vec2 cell;
};

// The map shows another world, and shall show the player's own.
struct ShowHomeRequested {};

class GameSceneManager {
 public:
  struct SCENE_IDX {
    static constexpr int splash = 0, app = 1, title = 2, field = 3, kingdom = 4,
                         tutorial_acting = 5;
  };
  // loadHandler runs when the new scene begins to show, moveHandler when it is fully in view.
  static Handler loadHandler, moveHandler;

  static void Enter();  // after the login: the city, or the lesson that waits
  static void GoKingdom();
  static void GoField();
  static void GoTutorialActing();
  static void Go3Match();
  static void GoTitle();
  static void CancelSwitch();  // gives up the change that runs
  static bool InLesson();
  // The map is the player's own: who looks around in another world comes home first.
  static void Go(const std::string& scene, Handler move, Handler load);
  static void ReloadScene(Handler move);  // the scene in view, as if the player had just come
  static void OnLoad();
  static void OnMove();
  static void Move(Vec2 cell);    // on the player's own map
  static void LookAt(Vec2 cell);  // moves the view of the map that is open
  static int GetScene(const std::string& name);
  static int GetCurrentScene();
  static int GetNextScene();  // the scene that is loading; else the current scene
};

}  // namespace ostravel
