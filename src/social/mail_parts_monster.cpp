#include "social/mail_parts_monster.h"

#include "services/common.h"
#include "state/contest_codes.h"

namespace ostravel {

FIELDS(PanelMailMonster, PanelMailPart, user, monster)
FIELDS(PanelMailMonsterInvasionWaveResult, PanelMailPart, user, monster)
FIELDS(PanelMailMonsterInvasionResult, PanelMailPart, txtMyRank, txtLevelOfDifficult, txtPoint,
       txtResult)
FIELDS(PanelMailMonsterInvasionStart, PanelMailPart)

void PanelMailMonster::Render() {
  SetActive(data->kingdom || data->monster);
  user->Render(this, data->kingdom);
  monster->Render(this, data->monster);
}

void PanelMailMonsterInvasionWaveResult::Render() {
  user->Render(this, data->kingdom);
  monster->Render(this, data->monster);
}

void PanelMailMonsterInvasionResult::Render() {
  SetText(txtMyRank, Common::GetRank(data->rank));
  SetText(
      txtLevelOfDifficult,
      Common::GetI2Text("level_of_difficulty",
                        Consts::MonsterInvadeDifficulty::GetDifficultyI2Text(data->difficulty)));
  SetText(txtPoint, Common::GetI2Text("monster_invasion_point", std::to_string(data->point)));
  SetText(txtResult, Common::GetI2Text("monster_invasion_result", data->wave, data->maxWave));
}

}  // namespace ostravel
