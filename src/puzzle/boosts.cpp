// Boosts, which are chosen for the next board, armed for the next tap, or used at once.
#include "engine/core/random.h"
#include "puzzle/boost_icon.h"
#include "puzzle/effects.h"
#include "puzzle/level_manager.h"
#include "puzzle/puzzle_sound.h"

namespace ostravel {

int LevelManager::BoostColorfullBomb = 0;
int LevelManager::BoostPackage = 0;
int LevelManager::BoostStriped = 0;
int LevelManager::BoostMarmalade = 0;

// --- for the next board

static const struct {
  int& pieces;
  BoostType boost;
  ItemsTypes type;
} kPreBoosts[] = {
    {LevelManager::BoostPackage, BoostType::Packages, ItemsTypes::PACKAGE},
    {LevelManager::BoostColorfullBomb, BoostType::MulticolorCandy, ItemsTypes::MULTICOLOR},
    {LevelManager::BoostStriped, BoostType::Stripes, ItemsTypes::HORIZONTAL_STRIPED},
    {LevelManager::BoostMarmalade, BoostType::Marmalade, ItemsTypes::MARMALADE},
};

void LevelManager::SetPreBoosts() {
  for (const auto& [pieces, boost, type] : kPreBoosts) {
    const int count = std::exchange(pieces, 0);
    if (count == 0 || BoostIcon::Count(boost) < 1) continue;
    BoostIcon::SpendRefundable(boost, count);
    for (const auto& piece : field()->GetRandomItems(count)) {
      piece->NextType = IsStriped(type) ? RandomStripedKind() : type;
      piece->ChangeType({}, true, false);
    }
  }
  if (struck) MakePreBoostsNonRefundable();
  for (const auto& icon : InGameBoosts) icon->Render();
}

// If the player leaves before the first move, or the game ends, the chosen boosts are kept for the
// next board.
void LevelManager::RefundAndReselectPreBoosts() {
  for (const auto& [pieces, boost, type] : kPreBoosts) {
    if (const int placed = BoostIcon::PiecesOfRefundableBoost(boost)) pieces = placed;
    BoostIcon::Refund(boost);
  }
}

void LevelManager::MakePreBoostsNonRefundable() {
  for (const auto& [pieces, boost, type] : kPreBoosts) BoostIcon::MakeNonRefundable(boost);
}

ItemsTypes LevelManager::RandomStripedKind() {
  return random::Range(0, 2) ? ItemsTypes::VERTICAL_STRIPED : ItemsTypes::HORIZONTAL_STRIPED;
}

// --- armed

BoostType LevelManager::ActivatedBoost() const {
  return activatedBoost ? activatedBoost->type : BoostType::None;
}

void LevelManager::DeselectBoost() {
  activatedBoost = nullptr;
  for (const auto& icon : InGameBoosts) icon->UnLockBoost();
}

void LevelManager::SpendAndDeselectBoost() {
  if (!activatedBoost) return;
  BoostIcon::Spend(activatedBoost->type);
  DeselectBoost();
}

void LevelManager::ActivateBoost(const Ptr<BoostIcon>& icon) {
  activatedBoost = icon;
  for (const auto& other : InGameBoosts)
    if (other->type != icon->type) other->LockBoost();
  if (icon->NeedsTap()) return;
  levelData->limit += levelData->limitType == LIMIT::MOVES ? 5 : 30;
  SpendAndDeselectBoost();
}

// Only one boost can wait for the next tap.
void LevelManager::QueueBoostUntilSettled(const Ptr<BoostIcon>& icon) {
  for (const auto& other : InGameBoosts)
    if (icon->NeedsTap() && other->NeedsTap()) other->SetQueuedUntilSettled(false);
  icon->SetQueuedUntilSettled(true);
}

// Uses boosts that were tapped while pieces were falling, unless the stage is won.
void LevelManager::ActivateBoostsTappedDuringFall() {
  if (GameStatus != GameState::Playing || levelData->IsTotalTargetReached()) return;
  for (const auto& icon : InGameBoosts) {
    if (!icon->IsQueuedUntilSettled()) continue;
    icon->SetQueuedUntilSettled(false);
    ActivateBoost(icon);
    icon->Render();
  }
}

bool LevelManager::UseBoostAt(const Ptr<Square>& square) {
  const BoostType boost = ActivatedBoost();
  if (boost != BoostType::ExplodeArea && boost != BoostType::Bomb) return false;
  const ItemsTypes type = square->item->currentType;
  if (type == ItemsTypes::MULTICOLOR || type == ItemsTypes::INGREDIENT) return false;
  SetDragBlocked(true);
  Run(Explode(square, boost == BoostType::ExplodeArea));
  SpendAndDeselectBoost();
  return true;
}

Sequence LevelManager::Explode(Ptr<Square> square, bool aroundToo) {
  PuzzleSound::Play(aroundToo ? "boostBomb" : "boostColorReplace");
  effects::Boost(square, aroundToo);
  co_await Seconds(0.35f);
  const List<Ptr<Square>> around = GetSquaresAroundSquare(square), one{square};
  for (const auto& hit : aroundToo ? around : one)
    if (hit->item)
      hit->item->destroyNext = true;
    else
      hit->DestroyBlock();
  FindMatches();
}

}  // namespace ostravel
