#include "state/contest_codes.h"

#include "services/common.h"

namespace ostravel::Consts {

std::string MonsterInvadeDifficulty::GetDifficultyI2Text(int difficulty) {
  return Common::GetI2Text(difficulty == normal ? "normal" : difficulty == hard ? "hard" : "easy");
}

std::string CVCLeague::GetTextCVCLeague(int league) {
  if (league == 0) return "";
  if (league >= league1 && league <= league3) return Common::GetI2Text("cvc_major", league);
  if (league == rookie || league == rookie_2) return Common::GetI2Text("cvc_rookie");
  return Common::GetI2Text("cvc_minor", league - rookie_2);
}

}  // namespace ostravel::Consts
