#include "puzzle/input_handler.h"

#include "puzzle/level_manager.h"

namespace ostravel {

FIELDS(InputHandler, Touchable)

// In the units of the board in play; far away while there is none.
static Vec2 PlaceOf(Vec2 pixel) {
  const Ptr<FieldBoard> board = LevelManager::THIS->field();
  return board ? pointer::Inside(board->node(), pixel) : Vec2{-1000, 0};
}

// A thumb that rests on the screen's edge leaves the pieces to other fingers.
bool InputHandler::Wants(const Touch& touch) const {
  return LevelManager::THIS->Takes(PlaceOf(touch.begun));
}

// A piece stays in the hand, whatever another finger does meanwhile.
int InputHandler::Bid(Vec2) const {
  const Ptr<SweetItem> piece = LevelManager::THIS->lastTouchedItem;
  return piece && piece->dragThis;
}

void InputHandler::OnDown(const Touch& touch) { LevelManager::THIS->MouseDown(PlaceOf(touch.at)); }

void InputHandler::OnMove(const Touch& touch) {
  const Ptr<SweetItem> piece = LevelManager::THIS->lastTouchedItem;
  if (!piece || !piece->dragThis) return;
  constexpr float kPush = 0.2f;
  const Vec2 pushed = PlaceOf(touch.at) - piece->mousePos;  // since it came down
  if (pushed.Length() > kPush) LevelManager::THIS->Push(pushed);
}

void InputHandler::OnUp(const Touch& touch, bool) {
  LevelManager::THIS->MouseUp(PlaceOf(touch.at));
}
void InputHandler::OnLost() { LevelManager::THIS->MouseUp({}); }

}  // namespace ostravel
