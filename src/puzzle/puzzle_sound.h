// Music and sounds of the puzzle. Its menus switch them for the current visit only.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class PuzzleSound : public Component {
 public:
  static void Play(const std::string& key);  // a file of assets/sound/Puzzle
  static void AddTap(UI* screen, const Ptr<Node>& button, Handler action);
  static void SwitchToPuzzleMusic();  // continues across stages
  static void StopMusic();

  static bool Music(), Sound();
  static void SetMusic(bool on);
  static void SetSound(bool on);
  static void CopyGameSettings();  // its switches for music and sound
};

}  // namespace ostravel
