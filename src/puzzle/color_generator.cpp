#include "engine/core/random.h"
#include "puzzle/sweet_item.h"

namespace ostravel {

int ColorGenerator::GenColor(const Ptr<Square>& square) {
  const int colors = LevelData::THIS->colorLimit;
  List<int> fine;  // colours that complete no line of three
  for (int color = 0; color < colors; color++)
    if (square->GetMatchColorAround(color) < 2) fine.Add(color);
  // If only one colour is left, ignores the rule: otherwise players could predict the next piece.
  return fine.Count() < 2 ? random::Range(0, colors) : fine[random::Range(0, fine.Count())];
}

}  // namespace ostravel
