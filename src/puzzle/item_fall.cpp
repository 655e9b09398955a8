// The physics of falling pieces: they accelerate, keep their distance, and bounce when they land.
#include "engine/core/loop.h"
#include "engine/core/random.h"
#include "engine/ui/tween.h"
#include "puzzle/level_manager.h"
#include "puzzle/puzzle_sound.h"

namespace ostravel {
namespace {

constexpr float kCell = FieldBoard::squareHeight;
constexpr float kStart = 2.5f, kPull = 32, kMost = 13;  // units a second

}  // namespace

void SweetItem::Frame() {
  const auto& levels = LevelManager::THIS;
  if (!destroying) unhurt = clock::Now();
  if (dontDestroyForThisCombine && clock::Now() > sparedUntil) dontDestroyForThisCombine = false;
  if (!square || square->item != Ptr<SweetItem>(this) || levels->field() != field) return;
  if (switching || destroying || levels->StopFall()) return;
  if (levels->gameStatus() == GameState::RegenLevel) return;
  CheckSquareBelow();
  if (falling) Fall(float(clock::Delta()));
  if (landed > 0 && clock::Now() - landed > 0.2) DestroyLandedMatches();
}

// --- target

void SweetItem::CheckSquareBelow() {
  square->CheckFallOut();
  if (falling || !square->CanGoOut()) return;
  const Vec2 down = square->direction, side{down.y, -down.x};
  for (Vec2 way : {down - side, down + side}) {
    const Ptr<Square> next = square->GetNeighbor(way);
    if (!next || !next->IsFree() || next->item || next->IsItemAbove()) continue;
    // the next cell gets its pieces from above
    if (next->linkedEnterSquare && !next->IsFallPathBlocked()) continue;
    return ReplaceCurrentSquareToFalling(next);
  }
}

void SweetItem::ReplaceCurrentSquareToFalling(const Ptr<Square>& to) {
  const List<Waypoint> more = field->GetWaypoints(square, to);
  way.insert(way.end(), more.begin(), more.end());
  if (more.empty()) way.Add({to->place(), to});
  square->SetItem(nullptr);
  to->SetItem(this);
  Set();
}

// A new piece falls in from above its cell, behind the previous one.
void SweetItem::StartFalling() {
  const Vec2 up = square->GetReverseDirection();
  float height = kCell;
  if (const Ptr<SweetItem> ahead = PieceAheadInFall(); ahead && ahead->falling) {
    const Vec2 from = ahead->place() - square->place();
    height = std::max(height, from.x * up.x + from.y * up.y + kCell);
    speed = ahead->speed;
  }
  SetPlace(square->place() + up * height);
  way = {{square->place(), square}};
  Set();
}

void SweetItem::Set() {
  if (!std::exchange(falling, true)) fallen = 0, began = clock::Now();
  landed = 0;
  LevelManager::THIS->FindMatches();
}

// --- movement

Ptr<SweetItem> SweetItem::PieceAheadInFall() const {
  Ptr<Square> next = square->nextSquare;
  for (int i = 0; next && !next->item && i < 20; i++) next = next->nextSquare;
  return next ? next->item : nullptr;
}

// How far the piece can move in this direction without touching the next one.
float SweetItem::LimitSpeedAndGetRoom(Vec2 direction) {
  const Ptr<SweetItem> ahead = PieceAheadInFall();
  if (!ahead || !ahead->falling) return kCell * 2;
  const Vec2 gap = ahead->place() - place();
  const float along = gap.x * direction.x + gap.y * direction.y;
  const bool beside = (gap - direction * along).Length() > kCell / 2;
  if (beside || along < 0 || along > 2 * kCell) return kCell * 2;
  if (along < kCell) speed = std::min(speed, ahead->speed);
  return std::max(0.f, along - kCell);
}

void SweetItem::Fall(float seconds) {
  constexpr double kLongest = 6;  // seconds; something blocks it, and the turn must continue
  if (clock::Now() - began > kLongest) return SnapToSquare();
  speed = std::clamp(speed + kPull * seconds, kStart, kMost);
  for (float left = speed * seconds; left > 0 && !way.empty();) {
    const Vec2 to = way[0].destPosition, rest = to - place();
    const float length = rest.Length();
    if (way[0].instant && length > kCell / 2) {  // out of a teleport
      SetPlace(to);
      PlayAnimation(Motion::kAppear);
    } else if (length > 0) {
      const float step = std::min({left, length, LimitSpeedAndGetRoom(rest / length)});
      SetPlace(length - step < 1e-4f ? to : place() + rest * (step / length));
      fallen += step;
      left = step < length ? 0 : left - step;
    }
    if (place() == to) way.RemoveAt(0);
  }
  if (way.empty()) LandOrFallFurther();
}

// --- landing

void SweetItem::SnapToSquare() {
  way.clear();
  SetPlace(square->place());
  LandOrFallFurther();
}

void SweetItem::LandOrFallFurther() {
  falling = false;
  speed = 0;
  square->CheckFallOut();
  if (falling) return;  // the piece can fall further
  landed = clock::Now();
  if (fallen > kCell / 2) {
    PlayAnimation(Motion::kLand);
    PuzzleSound::Play("drop_" + std::to_string(random::Range(1, 4)));
  }
  kind().OnStopFall(*this);
}

// Matches of landed pieces are destroyed at once, while others are still falling.
void SweetItem::DestroyLandedMatches() {
  landed = 0;
  for (const auto& next : square->GetAllNeghborsCross())
    if (next->item && next->item->falling && next->item->color() == color()) return;
  List<Ptr<SweetItem>> pieces;
  List<Ptr<Square>> squares;
  for (const auto& combine : GetMatchesAround()) {
    if (combine->items.Contains(this)) NextType = combine->nextType;
    for (const auto& piece : combine->items) {
      pieces.Add(piece);
      squares.Add(piece->square);
    }
  }
  if (pieces.empty()) return;
  LevelManager::THIS->CountDestoryItemColor(pieces);
  if (square->type == SquareTypes::JellyBlock) LevelData::THIS->CheckSquares(squares);
  for (const auto& piece : pieces) piece->DestroyItem();
}

// --- hint about the direction of falling

void SweetItem::DirectionAnimation(Handler done) {
  LevelManager::THIS->delayedCall(0.05f, done);
  if (falling || destroying || destroyNext || LevelManager::THIS->DragBlocked()) return;
  const Vec2 to = square->direction * 0.1f;
  tween::Move(picture.get(), to, 0.25f).Ease(Easing::kInOutSine).Loops(2, true);
}

}  // namespace ostravel
