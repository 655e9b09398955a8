// The damage that a destroyed piece does to the monster: more in large and in later waves of a
// move, and for colours to which the monster is vulnerable.
#include "puzzle/hit_light.h"
#include "puzzle/level_manager.h"
#include "puzzle/pv_panel_ui.h"
#include "puzzle/socket_io_mini_game.h"
#include "state/rows.h"

namespace ostravel {
namespace {

// Looks up a factor, beginning with 1. Beyond the table, the factor is 2.
template <size_t N>
float FactorFor(const float (&table)[N], int count) {
  return count >= 1 && count <= int(N) ? table[count - 1] : 2;
}

float SizeFactor(int pieces) {
  return FactorFor({1, 1, 1, 1.1f, 1.2f, 1.4f, 1.6f, 1.8f, 2}, pieces);
}
float ComboFactor(int waves) { return FactorFor({1, 1.2f, 1.4f, 1.6f, 1.8f, 2}, waves); }

int AttributeOf(int color) {
  using Attribute = Consts::Puzzle_Attribute;
  constexpr int of[] = {Attribute::fire, Attribute::light, Attribute::terra, Attribute::dark,
                        Attribute::aqua};
  return color >= 0 && color < int(std::size(of)) ? of[color] : Attribute::fire;
}

}  // namespace

void LevelManager::CountDestoryItemColor(const List<Ptr<SweetItem>>& pieces) {
  if (pieces.empty()) return;
  matchTotal = pieces.Count();
  if (comboCount++ > 0 && comboWord) comboWord->Show();
  if (panelUI) panelUI->StartHitMoving();
}

float LevelManager::GetStrongWeakBonus(int color) {
  const int attribute = AttributeOf(color);
  const auto stage = SocketIOMiniGame::StageInfo();
  if (attribute == stage->strong_1 || attribute == stage->strong_2) return 0.5f;
  return attribute == stage->weak_1 || attribute == stage->weak_2 ? 2 : 1;
}

void LevelManager::AddScore(int color) {
  if (!SocketIOMiniGame::StageInfo()) return;  // the stage is over
  float damage = SizeFactor(matchTotal) * float(SocketIOMiniGame::MatchDamage());
  damage = ComboFactor(comboCount) * damage;
  const bool stood = !IsWonButStillRunning();
  if (!std::exchange(struck, true)) MakePreBoostsNonRefundable();
  Score += int64_t(GetStrongWeakBonus(color) * damage);
  // saved at once, in case the game is closed
  if (stood && IsWonButStillRunning()) SocketIOMiniGame::instance()->StoreVictory();
  CheckStars();
}

}  // namespace ostravel
