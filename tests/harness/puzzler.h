// Plays the puzzle: chooses the move that does the most damage, preferring those that create a
// bonus piece.
#pragma once

#include "puzzle/level_manager.h"

namespace harness {

inline float Worth(const ostravel::Move& move) {
  using namespace ostravel;
  float worth = 0;
  for (const auto& piece : move.items) {
    worth += LevelManager::GetStrongWeakBonus(piece->COLOR);
    if (piece->currentType != ItemsTypes::NONE) worth += 8;
  }
  return worth * float(move.items.Count());
}

inline ostravel::Move BestMove() {
  const auto moves = ostravel::FindMoves(ostravel::LevelManager::THIS->field());
  ostravel::Move best;
  float most = -1;
  for (const auto& move : moves)
    if (const float worth = Worth(move); worth > most) best = move, most = worth;
  return best;
}

}  // namespace harness
