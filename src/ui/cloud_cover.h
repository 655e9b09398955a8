// Clouds that cover the way home from the puzzle. The game begins anew there, and the clouds of
// UIApp would end with the old game. Messages lie above these clouds.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class objSpineAni;

class CloudCover : public UI {
 public:
  Ptr<objSpineAni> cloud;

  // Makes the clouds large enough for a tall screen.
  static void Fit(const Ptr<objSpineAni>& cloud);
  // Lets clouds come over the whole screen, and answers how long that takes.
  static float PlayClose(const Ptr<objSpineAni>& cloud);

  static void Close(Handler closed);  // covers the whole screen with clouds, then calls `closed`
  static bool IsShown();
  static void PlayOpen();  // the clouds part and disappear
  // Removes the clouds at once, as UIApp's look the same and take over; false where there are none.
  static bool Remove();

 private:
  Sequence Cover(Handler closed);
};

}  // namespace ostravel
