// Clouds over a way that the game's own don't outlive: home from the puzzle, where it begins anew.
// Messages lie above them.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class objSpineAni;

class CloudCover : public UI {
 public:
  Ptr<objSpineAni> cloud;

  static void Fit(const Ptr<objSpineAni>& cloud);  // a tall screen needs larger ones
  // Lets clouds come over the whole screen, and answers how long that takes.
  static float Gather(const Ptr<objSpineAni>& cloud);

  static void Close(Handler closed);  // over all that is there
  static bool Stands();
  static void Part();  // and they are gone
  static bool Lift();  // at once, for others that look the same; false where there are none

 private:
  Sequence Cover(Handler closed);
};

}  // namespace ostravel
