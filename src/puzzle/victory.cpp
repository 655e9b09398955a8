// The finale after a victory: remaining moves become striped pieces, and all bonus pieces are set
// off.
#include "engine/core/loop.h"
#include "engine/core/random.h"
#include "engine/core/settings.h"
#include "puzzle/effects.h"
#include "puzzle/level_manager.h"
#include "puzzle/puzzle_sound.h"
#include "puzzle/pv_panel_ui.h"

namespace ostravel {
namespace {

constexpr float kFlight = 0.5f;  // of a light, in seconds

// Saves the player's best result on the device.
void SaveBestResultAndProgress(int level, int stars, int64_t score) {
  const std::string number = std::to_string(level);
  // The level is padded to three digits: 7 gives "Level.007.StarsCount". The min keeps the
  // unsigned subtraction from wrapping for numbers of four digits or more.
  const std::string best = "Score" + number,
                    earned = "Level." + std::string(3 - std::min<size_t>(3, number.size()), '0') +
                             number + ".StarsCount";
  if (stars > settings::GetInt(earned)) settings::SetInt(earned, stars);
  if (float(score) > settings::GetFloat(best)) settings::SetFloat(best, float(score));
  // Winning level 7 when 7 is the highest reached opens 8, while replaying level 5 changes
  // nothing.
  if (level >= settings::GetInt("ReachedLevel")) settings::SetInt("ReachedLevel", level + 1);
}

}  // namespace

void LevelManager::CheckStars() {
  // Stars are only added, and the loop stops at the first step not reached, so the steps must
  // ascend.
  const int64_t steps[] = {levelData->star1, levelData->star2, levelData->star3};
  while (stars < 3 && Score >= steps[stars]) stars++;
}

Sequence LevelManager::PreWinAnimationsCor() {
  // Read before PreWinLoop, which sets the level's limit to 0.
  const int limit = std::clamp(levelData->limit, 0, 5);
  PuzzleSound::Play("complete_1");
  Run(ShowWordBriefly(CompleteWord));
  if (!skipWin) co_await PreWinLoop(limit);
  // A tap may come before or during the loop, so this is tested again. The player gets points
  // instead of the remaining show: 5 moves, a draw of 1000 and 5 colours give 5 * 1000 / 5 = 1000.
  if (skipWin) {
    if (levelData->colorLimit > 0)
      Score += int64_t(limit) * random::Range(500, 3000) / levelData->colorLimit;
    CheckStars();
    skipWin = false;
  }
  SaveBestResultAndProgress(currentLevel, stars, Score);
  SetGameStatusIfAllowed(GameState::Win);
}

Sequence LevelManager::PreWinLoop(int limit) {
  co_await Seconds(0.5f);  // lets the last blow be seen
  // The limit of a timed level isn't a number of moves, so a fixed number of pieces is converted.
  const int count = levelData->limitType == LIMIT::TIME ? 5 : limit;
  const List<Ptr<SweetItem>> chosen = field()->GetRandomItems(count);
  for (const auto& piece : chosen) {
    if (skipWin) break;
    if (piece) ConvertMoveToStriped(piece);
    co_await Seconds(0.3f);
  }
  // The last light is still on its way; its piece must be converted before the search for bonus
  // pieces starts.
  if (!skipWin && !chosen.empty()) co_await Seconds(kFlight);
  levelData->limit = 0;

  constexpr double kLongest = 20;
  const double end = clock::Now() + kLongest;
  while (!skipWin && clock::Now() < end) {
    const List<Ptr<SweetItem>> left = field()->GetAllExtaItems();
    if (!left.empty()) {
      // Bonus pieces that are still spared come last, but if there are no others, the first is
      // used, so the loop goes on.
      const auto ready = std::find_if(left.begin(), left.end(), [](const auto& piece) {
        return !piece->dontDestroyForThisCombine;
      });
      TriggerBonus(ready == left.end() ? left[0] : *ready);
      co_await Seconds(0.1f);
      // If a cascade is already running, this only asks it to check again, so bonus pieces go off
      // in quick succession.
      FindMatches();
    } else {
      // A running cascade can still create bonus pieces, so the loop ends only when it is over.
      if (!findMatchesStarted) break;
      co_await NextFrame();
    }
  }
}

// A light flies from the counter of moves to a piece, which becomes striped.
void LevelManager::ConvertMoveToStriped(const Ptr<SweetItem>& piece) {
  if (panelUI) effects::Trail(panelUI->txtTurn->node()->WorldPosition(), piece->square, kFlight);
  delayedCall(kFlight, Handler(this, [this, piece] {
                if (levelData->limitType == LIMIT::MOVES && levelData->limit > 0)
                  levelData->limit--;
                // The piece may have disappeared during the flight. The move is used up all the
                // same.
                if (!piece) return;
                piece->NextType = RandomStripedKind();
                piece->ChangeType({}, true, true);
              }));
}

void LevelManager::TriggerBonus(const Ptr<SweetItem>& bonus) {
  // FallingDown lifts this block when the cascade ends.
  dragBlocked = true;
  const List<Ptr<SweetItem>> plain = field()->GetRandomItems(1);
  // A multicolour piece needs a partner, so it acts as if swapped with a random piece. Without
  // one, it is destroyed like the others.
  if (bonus->currentType == ItemsTypes::MULTICOLOR && !plain.empty())
    bonus->kind().Check(*bonus, plain[0]);
  else
    bonus->DestroyItem();
}

}  // namespace ostravel
