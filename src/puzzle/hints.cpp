#include "engine/core/random.h"
#include "puzzle/effects.h"
#include "puzzle/level_manager.h"

namespace ostravel {

FIELDS(AI, Root)

Ptr<AI> AI::THIS;

namespace {

void SwapPieces(Square& a, Square& b) {
  std::swap(a.item, b.item);
  a.item->square = &a;
  b.item->square = &b;
}

// The pieces that this one would destroy from its current cell, itself first.
List<Ptr<SweetItem>> PiecesMatchedWith(const Ptr<SweetItem>& piece) {
  List<Ptr<SweetItem>> items;
  for (const auto& combine : Combine::FindCombines(piece->square->FindMatchesAround(), piece))
    items.insert(items.end(), combine->items.begin(), combine->items.end());
  if (items.Remove(piece)) items.Insert(0, piece);
  return items;
}

// The move for a swap of two cells; empty if nothing matches.
Move TryMove(Square& from, Square& to, Vec2 way) {
  const Ptr<SweetItem> piece = from.item, other = to.item;
  if (piece->IsSwitchBonus(*other)) return {piece, way, {piece, other}};
  if (piece->color() == other->color()) return {};
  SwapPieces(from, to);
  Move move{piece, way, PiecesMatchedWith(piece)};
  if (move.items.empty()) move = {other, -way, PiecesMatchedWith(other)};
  SwapPieces(from, to);
  return move;
}

}  // namespace

List<Move> FindMoves(const Ptr<FieldBoard>& field) {
  List<Move> lines, bonuses;
  for (const auto& square : field->GetSquares())
    for (Vec2 way : {Vec2{1, 0}, Vec2{0, -1}}) {
      const Ptr<Square> next = square->GetNeighbor(way);
      if (!square->item || !next || !next->item) continue;
      if (!square->CanGoOut() || !next->CanGoOut()) continue;
      const Move move = TryMove(*square, *next, way);
      if (move.items.empty()) continue;
      (move.items.size() > 2 ? lines : bonuses).Add(move);
    }
  lines.insert(lines.end(), bonuses.begin(), bonuses.end());
  return lines;
}

void AI::Wake() { THIS = this; }

void AI::CheckPossibleCombines() {
  if (std::exchange(searching, true)) return;
  if (!Run(ShowHintsOrReshuffle())) searching = false;
}

static bool IsLevelInPlay() {
  const GameState state = LevelManager::GetGameStatus();
  return state == GameState::Playing || state == GameState::Tutorial;
}
static bool IsBusy() {
  return LevelManager::THIS->findMatchesStarted || LevelManager::THIS->DragBlocked();
}

// Shows a hint to a hesitating player, repeatedly until something moves.
Sequence AI::ShowHintsOrReshuffle() {
  constexpr float kRest = 1, kPatience = 4;
  const Searching now{this};
  while (IsLevelInPlay()) {
    co_await Seconds(kRest);
    if (!IsLevelInPlay() || IsBusy()) continue;
    const List<Move> moves = FindMoves(LevelManager::THIS->field());
    if (moves.empty()) {
      LevelManager::THIS->NoMatches();
      co_return;
    }
    tip = moves[random::Range(0, moves.Count())];
    const int move = LevelManager::THIS->moveID;
    co_await Seconds(kPatience);
    if (!IsLevelInPlay() || IsBusy() || move != LevelManager::THIS->moveID) continue;
    for (const auto& piece : tip.items)
      if (piece) {
        piece->PlayAnimation(SweetItem::Motion::kTip);
        effects::Glint(piece);
      }
  }
}

}  // namespace ostravel
