// Clouds over the change from the puzzle to the game, which is restarted there: the clouds of UIApp
// would end with the old run. Messages are shown above them.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class objSpineAni;

class CloudCover : public UI {
 public:
  Ptr<objSpineAni> cloud;

  // Scales the clouds for a tall screen.
  static void FitToScreen(const Ptr<objSpineAni>& cloud);
  // Starts closing the clouds, and returns how long that takes.
  static float PlayClose(const Ptr<objSpineAni>& cloud);

  static void Close(Handler closed);  // covers the whole screen with clouds, then calls `closed`
  static bool IsShown();
  static void PlayOpen();  // the clouds open and disappear
  // Removes the clouds at once, when the identical ones of UIApp take over. False if there are
  // none.
  static bool Remove();

 private:
  Sequence Cover(Handler closed);
};

}  // namespace ostravel
