// A turn: the player's move, then destruction, falling and new matches until the board is at rest.
// Also handles a board without possible moves.
#include "engine/core/loop.h"
#include "engine/core/random.h"
#include "engine/ui/tween.h"
#include "puzzle/level_manager.h"
#include "puzzle/puzzle_sound.h"
#include "puzzle/waits.h"
#include "ui/ui.h"

namespace ostravel {
namespace {

constexpr double kPatience = 5;  // seconds without progress, after which the turn ends anyway
int blockers = 0;

}  // namespace

GameBlocker::GameBlocker() { blockers++; }
GameBlocker::~GameBlocker() { blockers--; }
bool LevelManager::StopFall() const { return blockers > 0; }

// --- touches

// During the finale after a victory, a tap anywhere ends it.
bool LevelManager::IsTouchForBoard(Vec2 position) const {
  if (GameStatus == GameState::PreWinAnimations) return true;
  const Ptr<Square> square = field() ? field()->SquareAt(position) : nullptr;
  return square && square->item;
}

void LevelManager::MouseDown(Vec2 position) {
  if (GameStatus == GameState::PreWinAnimations) skipWin = true;
  if (GameStatus != GameState::Playing && GameStatus != GameState::Tutorial) return;
  const Ptr<Square> square = field()->SquareAt(position);
  if (!square || !square->item) return;
  lastTouchedItem = square->item;
  const bool blocked = DragBlocked();
  if (!blocked && UseBoostAt(square)) return;
  if (!square->CanGoOut()) return;
  lastTouchedItem->dragThis = true;
  lastTouchedItem->mousePos = position;
  wished = 0;
  if (!blocked) lastTouchedItem->PlayAnimation(SweetItem::Motion::kLand);  // a small animation
}

void LevelManager::RequestSwap(Vec2 push) {
  if (IsSettled()) return lastTouchedItem->SwitchDirection(-push);
  lastTouchedItem->dragThis = false;
  wish = push;
  wished = clock::Now();
}

// A move that was made while the last pieces were landing is done now, if the piece is still in the
// same place.
void LevelManager::RunQueuedBoostsAndSwap() {
  constexpr double kAhead = 0.6;
  ActivateBoostsTappedDuringFall();
  const double asked = std::exchange(wished, 0);
  if (asked == 0 || clock::Now() - asked > kAhead || !lastTouchedItem) return;
  if (GameStatus != GameState::Playing || !IsSettled()) return;
  const Ptr<Square> square = field()->SquareAt(lastTouchedItem->mousePos);
  if (square && square->item == lastTouchedItem) lastTouchedItem->SwitchDirection(-wish);
}

void LevelManager::MouseUp(Vec2) {
  if (lastTouchedItem) lastTouchedItem->dragThis = false;
}

// Whether pieces can't be moved now. A block that wasn't ended expires.
bool LevelManager::DragBlocked() {
  constexpr double kLongest = 10;
  if (dragBlocked && GameStatus == GameState::Playing && clock::Now() - blockTime >= kLongest)
    dragBlocked = false;
  return dragBlocked;
}

void LevelManager::SetDragBlocked(bool blocked) {
  dragBlocked = blocked;
  blockTime = clock::Now();
  blocks++;
  if (blocked) Run(ResetBlock(moveID, blocks));
}

// Ends a block that no move followed.
Sequence LevelManager::ResetBlock(int move, int block) {
  co_await Seconds(3);
  if (moveID == move && blocks == block) dragBlocked = false;
}

// --- the cascade

void LevelManager::FindMatches() {
  checkMatchesAgain = findMatchesStarted;
  if (!findMatchesStarted) Run(FallingDown());
}

// Repeats falling and matching until the board is at rest. The turn ends even after an error.
Sequence LevelManager::FallingDown() {
  findMatchesStarted = true;
  // not the falling before the first move
  turnOpen |= GameStatus == GameState::Playing || moveID > 0;
  try {
    co_await Cascade();
  } catch (const std::exception& e) {
    log::Failure("cascade", e.what());
  }
  findMatchesStarted = checkMatchesAgain = false;
  SetDragBlocked(false);
  if (GameStatus != GameState::Playing) co_return;
  AI::THIS->CheckPossibleCombines();
  ActivateBoostsTappedDuringFall();
  EndTurn();
  RunQueuedBoostsAndSwap();
}

Sequence LevelManager::Cascade() {
  field()->thrivingBlockDestroyed = false;
  double last = clock::Now();  // time of the last blow
  int waves = -1;
  int64_t score = Score;
  std::function<bool()> mayFall = [this] { return !StopFall(); };
  for (destLoopIterations = 1;; destLoopIterations++) {
    checkMatchesAgain = false;
    List<Ptr<SweetItem>> marked;
    for (const auto& piece : field()->GetItems())
      if (piece->destroyNext) marked.Add(piece);
    if (!marked.empty()) {
      CountDestoryItemColor(marked);
      co_await WaitWhileDestroyPipeline(marked);
    }
    co_await WaitWhileDestroying();
    co_await Until(mayFall);
    co_await WaitWhileFall();
    co_await WaitWhileCollect();

    const List<Ref<Combine>> found = GetCombines(field());
    if (comboCount != waves || Score != score) last = clock::Now();
    waves = comboCount, score = Score;
    const bool still = found.empty() && !checkMatchesAgain && !field()->DestroyingItemsExist() &&
                       field()->GetEmptySquares().empty();
    if (still || clock::Now() - last > kPatience) co_return;
    // In the first wave, the swapped or landed pieces determine the bonus pieces.
    if (destLoopIterations > 1) MarkToDestroyAndPickBonus(found);
  }
}

void LevelManager::MarkToDestroyAndPickBonus(const List<Ref<Combine>>& found) {
  for (const auto& combine : found) {
    const auto& pieces = combine->items;
    if (std::any_of(pieces.begin(), pieces.end(),
                    [](const auto& piece) { return piece->dontDestroyForThisCombine; }))
      continue;
    if (combine->nextType != ItemsTypes::NONE)
      pieces[random::Range(0, pieces.Count())]->NextType = combine->nextType;
    for (const auto& piece : pieces) piece->destroyNext = true;
  }
}

// Ends the turn. If the game is paused or the board is being shuffled, the turn ends when the game
// continues.
void LevelManager::EndTurn() {
  if (GameStatus != GameState::Playing || !std::exchange(turnOpen, false)) return;
  OnTurnEnd();
  CheckWinLose();
}

// --- a hint about the direction of falling, on boards where it isn't obvious

Sequence LevelManager::IdleItemsDirection() {
  std::function<bool()> nudged = [this] { return hinted; };
  while (HasManyDirections()) {
    co_await Seconds(3);
    const List<List<Ptr<SweetItem>>> chains = PiecesByFallPathIfSettled();
    for (const auto& pieces : chains) {
      hinted = false;
      for (const auto& piece : pieces)
        if (piece) piece->DirectionAnimation(Handler(this, [this] { hinted = true; }));
      co_await Until(nudged);
    }
    co_await Seconds(1);
  }
  hinting = false;
}

// Chains of pieces that fall one behind another, longest first. Empty while anything moves.
List<List<Ptr<SweetItem>>> LevelManager::PiecesByFallPathIfSettled() const {
  if (GameStatus != GameState::Playing || findMatchesStarted) return {};
  std::map<int, List<Ptr<SweetItem>>> groups;
  for (const auto& piece : field()->GetItems()) groups[piece->square->squaresGroup].Add(piece);
  std::multimap<int, List<Ptr<SweetItem>>, std::greater<>> sorted;
  for (const auto& [group, pieces] : groups) {
    int top = 0;
    for (const auto& piece : pieces) top = std::max(top, piece->square->orderInSequence);
    sorted.emplace(top, pieces);
  }
  List<List<Ptr<SweetItem>>> chains;
  for (const auto& [top, pieces] : sorted) chains.Add(pieces);
  return chains;
}

bool LevelManager::HasManyDirections() const {
  const auto& squares = field()->GetSquares();
  return std::any_of(squares.begin(), squares.end(), [&](const auto& square) {
    return !square->IsNone() && square->direction != squares[0]->direction;
  });
}

// --- no possible move

void LevelManager::NoMatches() {
  if (GameStatus != GameState::Playing) return;
  if (!field()->fieldData->noRegenLevel) {
    Run(NoMatchesCor());
    return;
  }
  noTip = true;
  CheckWinLose();
}

Sequence LevelManager::NoMatchesCor() {
  SetDragBlocked(true);
  PuzzleSound::Play("noMatch");
  SetGameStatusIfAllowed(GameState::RegenLevel);
  co_await ShowWordBriefly(NoMoreMatches);
  co_await RegenMatches();
}

// Changes all colours until a move is possible and there is no match.
Sequence LevelManager::RegenMatches() {
  constexpr int kTries = 50;
  constexpr float kGrow = 0.3f;
  co_await WaitWhileFall();
  for (int i = 0; i < kTries; i++) {
    field()->RegenItems(i >= kTries / 2);
    field()->ChangeFoundCombines();
    if (!FindMoves(field()).empty()) break;
  }
  SetPreBoosts();
  for (const auto& piece : field()->GetItems()) {
    Node* node = piece->node();
    const Vec2 own(node->scale().x, node->scale().y);
    node->SetScale(0);
    tween::Scale(node, own, kGrow);
  }
  co_await Seconds(kGrow);
  SetDragBlocked(false);
  SetGameStatusIfAllowed(GameState::Playing);
}

}  // namespace ostravel
