// The destruction of a piece: exceptions, damage to the monster, its own effect, and its removal.
#include "puzzle/effects.h"
#include "puzzle/hit_light.h"
#include "puzzle/level_manager.h"
#include "puzzle/puzzle_sound.h"
#include "puzzle/waits.h"

namespace ostravel {

void SweetItem::DestroyItem(const Ptr<SweetItem>& by) {
  if (!node()->ActiveInTree() || !square || destroying) return;
  if (square->type == SquareTypes::WireBlock) {
    square->DestroyBlock();  // chains protect their piece
    return StopDestroy();
  }
  if (!Explodable() || dontDestroyForThisCombine) {
    StopDestroy();
    ChangeType({}, true, false);  // the match still gives its bonus piece
    return;
  }
  explodedItem = by;
  destroying = destroySequenceStarted = true;
  LevelManager::THIS->FindMatches();
  Run(ScoreAndDestroy());
}

Sequence SweetItem::ScoreAndDestroy() {
  constexpr int kNotes = 6;  // the sound is higher in each wave
  const int wave = std::clamp(LevelManager::THIS->comboCount, 1, kNotes);
  PuzzleSound::Play("destroy_" + std::to_string(wave));
  const bool plain = currentType == ItemsTypes::NONE && NextType == ItemsTypes::NONE;
  if (plain || currentType == ItemsTypes::SPIRAL) effects::Burst(this);
  const int64_t before = LevelManager::Score;
  LevelManager::THIS->AddScore(color());
  effects::Score(square, LevelManager::Score - before, COLOR);
  objHitLight::Launch(node()->WorldPosition(), COLOR);
  LevelData::THIS->CheckItems({this});
  co_await NextFrame();
  kind().Destroy(*this, nullptr);
}

void SweetItem::StopDestroy() { destroying = destroyNext = destroySequenceStarted = false; }

static Sequence FadeOut(Ptr<SweetItem> piece) {
  constexpr float kShrink = 0.2f;
  piece->PlayAnimation(SweetItem::Motion::kVanish);
  co_await Seconds(kShrink);
  piece->DestroyBehaviour();
}

void SweetItem::SmoothDestroy() {
  destroying = true;
  Run(FadeOut(this));
}

void SweetItem::DestroyBehaviour() {
  // After a victory, only a few more bonus pieces are created, so that the finale ends.
  constexpr int kLateBonuses = 4;
  const auto& levels = LevelManager::THIS;
  const bool late = levels->gameStatus() == GameState::PreWinAnimations;
  if (NextType != ItemsTypes::NONE && late && levels->lateBonuses++ >= kLateBonuses)
    NextType = ItemsTypes::NONE;
  if (ChangeType({}, true, true)) return;  // the new piece is on the cell now
  if (square && square->item == Ptr<SweetItem>(this)) square->SetItem(nullptr);
  ObjectPooler::Instance->PutBack(node());
}

// --- groups that are destroyed one after another

Ptr<DestroyingPipeline> DestroyingPipeline::THIS;
FIELDS(DestroyingPipeline, Root)

void DestroyingPipeline::Wake() { THIS = this; }

void DestroyingPipeline::DestroyItems(const List<Ptr<SweetItem>>& pieces, DestroyDelays delays,
                                      Callback<> done) {
  bunches.push_back({pieces, delays, std::move(done)});
  if (bunches.size() == 1) Run(DestroyBunches());
}

Sequence DestroyingPipeline::DestroyBunches() {
  while (!bunches.empty()) {
    const Bunch bunch = bunches.front();
    if (bunch.delays.before > 0) co_await Seconds(bunch.delays.before);
    List<Ptr<Square>> squares;
    for (const auto& piece : bunch.pieces)
      if (piece && piece->square) squares.Add(piece->square);
    if (std::any_of(squares.begin(), squares.end(),
                    [](const auto& square) { return square->type == SquareTypes::JellyBlock; }))
      LevelData::THIS->CheckSquares(squares);
    for (const auto& piece : bunch.pieces) {
      if (bunch.delays.beforeevery > 0) co_await Seconds(bunch.delays.beforeevery);
      if (piece) piece->DestroyItem();
      if (bunch.delays.afterevery > 0) co_await Seconds(bunch.delays.afterevery);
    }
    if (bunch.delays.after > 0) co_await Seconds(bunch.delays.after);
    bunches.erase(bunches.begin());
    bunch.done();
  }
}

Wait WaitWhileDestroyPipeline(const List<Ptr<SweetItem>>& pieces, DestroyDelays delays) {
  const auto over = std::make_shared<bool>(false);
  DestroyingPipeline::THIS->DestroyItems(pieces, delays,
                                         Callback<>::Detached([over] { *over = true; }));
  return Until([over] { return *over; });
}

// --- flights

static int flights = 0;
PendingHit::PendingHit() { flights++; }
PendingHit::~PendingHit() { flights--; }
bool PendingHit::Any() { return flights > 0; }

}  // namespace ostravel
