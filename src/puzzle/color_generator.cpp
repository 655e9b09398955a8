#include "engine/core/random.h"
#include "puzzle/sweet_item.h"

namespace ostravel {

int ColorGenerator::GenColor(const Ptr<Square>& square) {
  const int colors = LevelData::THIS->colorLimit;
  List<int> fine;  // would complete no line of three
  for (int color = 0; color < colors; color++)
    if (square->GetMatchColorAround(color) < 2) fine.Add(color);
  // Where only one would do, chance decides, or players could tell what comes.
  return fine.Count() < 2 ? random::Range(0, colors) : fine[random::Range(0, fine.Count())];
}

}  // namespace ostravel
