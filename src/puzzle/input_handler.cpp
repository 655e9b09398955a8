#include "puzzle/input_handler.h"

#include "puzzle/level_manager.h"

namespace ostravel {

FIELDS(InputHandler, Touchable)

// In the units of the board in play; far away while there is none.
static Vec2 PlaceOf(const Touch& touch) {
  const Ptr<FieldBoard> board = LevelManager::THIS->field();
  return board ? pointer::Inside(board->node(), touch.at) : Vec2{-1000, 0};
}

void InputHandler::OnDown(const Touch& touch) { LevelManager::THIS->MouseDown(PlaceOf(touch)); }

void InputHandler::OnMove(const Touch& touch) {
  const Ptr<SweetItem> piece = LevelManager::THIS->lastTouchedItem;
  if (!piece || !piece->dragThis) return;
  constexpr float kPush = 0.2f;
  const Vec2 pushed = PlaceOf(touch) - piece->mousePos;  // since it came down
  if (pushed.Length() > kPush) LevelManager::THIS->Push(pushed);
}

void InputHandler::OnUp(const Touch& touch, bool) { LevelManager::THIS->MouseUp(PlaceOf(touch)); }
void InputHandler::OnLost() { LevelManager::THIS->MouseUp({}); }

}  // namespace ostravel
