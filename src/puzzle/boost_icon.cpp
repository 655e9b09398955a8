#include "puzzle/boost_icon.h"

#include "engine/core/loop.h"
#include "engine/core/settings.h"
#include "puzzle/level_manager.h"
#include "puzzle/puzzle_sound.h"
#include "services/common.h"
#include "services/core.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(BoostIcon, UI, imgIcon, imgCheck, objLock, txtCount)

namespace {

// The names of the boosts in settings and pictures.
const List<std::string> kNames{"ExtraMoves",      "Packages", "Stripes",     "ExtraTime", "Bomb",
                               "MulticolorCandy", "FreeMove", "ExplodeArea", "Marmalade", "None"};

// The setting with the number of pieces that the boost has placed, until the first move.
std::string PlacedBoostKey(BoostType type) { return "Placed" + kNames[int(type)]; }

}  // namespace

// --- stock

int BoostIcon::Count(BoostType type) { return settings::GetInt(kNames[int(type)]); }

void BoostIcon::Spend(BoostType type) {
  settings::SetInt(kNames[int(type)], std::max(0, Count(type) - 1));
}

void BoostIcon::SpendRefundable(BoostType type, int placedPieces) {
  Spend(type);
  settings::SetInt(PlacedBoostKey(type), placedPieces);
}

int BoostIcon::PiecesOfRefundableBoost(BoostType type) {
  return settings::GetInt(PlacedBoostKey(type));
}

void BoostIcon::Refund(BoostType type) {
  if (PiecesOfRefundableBoost(type) > 0) settings::SetInt(kNames[int(type)], Count(type) + 1);
  MakeNonRefundable(type);
}

void BoostIcon::MakeNonRefundable(BoostType type) { settings::Delete(PlacedBoostKey(type)); }

void BoostIcon::SetStocksNotYetSaved(const Json& serverStocks) {
  for (const std::string& name : kNames)
    if (serverStocks.Has(name) && !settings::Has(name))
      settings::SetInt(name, serverStocks[name].Int());
}

// --- the icon

void BoostIcon::Start() {
  AddClick(node(), Handler(this, &BoostIcon::ActivateBoost), true, false);
  Render();
}

void BoostIcon::Render() {
  const int count = Count(type);
  const bool chosen = NextBoardCount() && *NextBoardCount() > 0;
  SetImage(imgIcon, "Puzzle/UI/Boosts/" + kNames[int(type)]);
  SetText(txtCount, count);
  SetVisible(imgCheck, chosen || queued || LevelManager::THIS->ActivatedBoost() == type);
  SetVisible(objLock, locked);
  SetVisible(Ptr<Node>(txtCount->node()->parent()), !locked);
  SetAlpha(node(), count > 0 ? 1 : 0.5f);
}

void BoostIcon::LockBoost() {
  locked = true;
  Render();
}

void BoostIcon::UnLockBoost() {
  locked = false;
  Render();
}

int* BoostIcon::NextBoardCount() const {
  switch (type) {
    case BoostType::Packages:
      return &LevelManager::BoostPackage;
    case BoostType::Stripes:
      return &LevelManager::BoostStriped;
    case BoostType::MulticolorCandy:
      return &LevelManager::BoostColorfullBomb;
    case BoostType::Marmalade:
      return &LevelManager::BoostMarmalade;
    default:
      return nullptr;
  }
}

void BoostIcon::Check(bool on) {
  const bool pair = type == BoostType::Packages || type == BoostType::Stripes;
  if (int* pieces = NextBoardCount()) *pieces = !on ? 0 : pair ? 2 : 1;
  Render();
}

void BoostIcon::SetQueuedUntilSettled(bool on) {
  queued = on;
  Render();
}

bool BoostIcon::NeedsTap() const {
  return type != BoostType::ExtraMoves && type != BoostType::ExtraTime;
}

void BoostIcon::ActivateBoost() {
  constexpr double kDoubleTap = 0.3;  // a double tap counts once
  if (locked || Count(type) < 1 || clock::Now() - tapped < kDoubleTap) return;
  tapped = clock::Now();
  PuzzleSound::Play("click");
  if (const int* chosen = NextBoardCount()) {
    Check(*chosen == 0);
    if (*chosen) Core::ui()->AddToast(Common::GetI2Text("puzzle_next_board"));
    return;
  }
  const auto& levels = LevelManager::THIS;
  if (!levels->IsStageInProgress()) return;
  const bool rests = levels->gameStatus() == GameState::Playing && levels->IsSettled();
  if (levels->ActivatedBoost() == type) {
    if (rests) levels->DeselectBoost();  // while the board is at rest; otherwise it is being used
    return;
  }
  if (queued) return SetQueuedUntilSettled(false);
  rests ? levels->ActivateBoost(this) : levels->QueueBoostUntilSettled(this);
  if (NeedsTap()) Core::ui()->AddToast(Common::GetI2Text("puzzle_use_" + kNames[int(type)]));
  Render();
}

}  // namespace ostravel
