// Music and sounds of the puzzle. Its menus switch them for this visit alone.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class PuzzleSound : public Component {
 public:
  static void Play(const std::string& key);  // of assets/sound/Puzzle
  static void AddTap(UI* screen, const Ptr<Node>& button, Handler action);
  static void StartMusic();  // goes on from stage to stage
  static void StopMusic();

  static bool Music(), Sound();
  static void SetMusic(bool on);
  static void SetSound(bool on);
  static void FollowGame();  // as the game's own switches stand
};

}  // namespace ostravel
