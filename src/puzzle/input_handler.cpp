#include "puzzle/input_handler.h"

#include "puzzle/level_manager.h"

namespace ostravel {

FIELDS(InputHandler, Touchable)

// In the board's units, or far outside while there is no board.
static Vec2 PlaceOf(Vec2 pixel) {
  const Ptr<FieldBoard> board = LevelManager::THIS->field();
  return board ? pointer::ToLocal(board->node(), pixel) : Vec2{-1000, 0};
}

// Ignores touches outside the board, such as a resting thumb.
bool InputHandler::Wants(const Touch& touch) const {
  return LevelManager::THIS->IsTouchForBoard(PlaceOf(touch.begun));
}

// The dragged piece keeps its finger, even if others touch the board.
int InputHandler::TouchPriority(Vec2) const {
  const Ptr<SweetItem> piece = LevelManager::THIS->lastTouchedItem;
  return piece && piece->dragThis;
}

void InputHandler::OnDown(const Touch& touch) { LevelManager::THIS->MouseDown(PlaceOf(touch.at)); }

void InputHandler::OnMove(const Touch& touch) {
  const Ptr<SweetItem> piece = LevelManager::THIS->lastTouchedItem;
  if (!piece || !piece->dragThis) return;
  constexpr float kPush = 0.2f;
  const Vec2 pushed = PlaceOf(touch.at) - piece->mousePos;  // movement since the touch began
  if (pushed.Length() > kPush) LevelManager::THIS->RequestSwap(pushed);
}

void InputHandler::OnUp(const Touch& touch, bool) {
  LevelManager::THIS->MouseUp(PlaceOf(touch.at));
}
void InputHandler::OnLost() { LevelManager::THIS->MouseUp({}); }

}  // namespace ostravel
