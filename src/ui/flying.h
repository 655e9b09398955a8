// Pictures and numbers that fly over the screen when the player gains or spends something.
#pragma once

#include "services/on.h"
#include "ui/ui.h"

namespace ostravel {

// --- events: the player has gained something, and pieces fly from `from` to the counter on the
// main screen
struct GoodsWon {
  Vec3 from;
  int code;    // of a resource, or its index in the list of resources; other things have no counter
  int pieces;  // the amount gained; fewer pieces are drawn
};
struct PowerWon {
  Vec3 from;
};

// The change of an amount: a number that floats off the counter and fades.
class FloatingText : public UI {
 public:
  Ptr<Text> desc;
  float targetY = 50, duration = 0.7f;

  static void Show(const Ptr<Text>& beside, int64_t diff);
  void SetText(int64_t diff);
  void SetTimeText(int64_t seconds);  // the time saved by a speed-up
  void DestroyText() { node()->Destroy(); }

 private:
  void Float(const std::string& text, Color color, float way);
};

}  // namespace ostravel
