#include "field/popup_monster_invasion.h"

#include "engine/ui/widgets.h"
#include "field/monster_tile.h"
#include "net/api_march.h"
#include "services/common.h"
#include "state/alliance_codes.h"
#include "state/alliance_state.h"
#include "state/contest_codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"

namespace ostravel {

FIELDS(PopupMonsterInvasion, BackPopup, objTitle, panelTime, txtTime, btnLimit)

void PopupMonsterInvasion::Start() {
  for (int i = 0; i < btnLimit.Count(); ++i) AddClick(btnLimit[i], [this, i] { OnClickTest(i); });
  EveryFixedFrame(Handler(this, &PopupMonsterInvasion::Render));
  Render();
}

void PopupMonsterInvasion::Set(const Ref<FieldObject>& fortress) {
  obj = fortress->FromMap();
  APIService::MarchInfo(Data()->kingdom->fieldObjectId, obj->loc, {});
  Render();
}

// Hides the levels if the fortress is open or being opened, or if the player doesn't lead an
// alliance.
void PopupMonsterInvasion::Render() {
  SetVisible(objTitle, true);
  SetVisible(panelTime, false);
  if (!obj) return;
  const auto fortress = obj->FromMap();
  const bool alone = Data()->kingdom->allianceId.empty();
  const bool leads =
      SessionState<AllianceState>()->AllowsOrRankUnknown(Consts::MemberRank::rank_leader);
  const char* whyNot = MonsterFortressTile::IsInvading(*fortress) ? "error_already_started_fortress"
                       : MonsterFortressTile::SecondsUntilOpen(*fortress) > 0 ? "error_cooltime"
                       : alone  ? "error_not_in_alliance"
                       : !leads ? "error_not_leader"
                                : nullptr;
  SetText(objTitle->Get<Text>(), Common::GetI2Text(whyNot ? whyNot : "INVASION_DESC"));
  for (auto& button : btnLimit) button->Get<Button>()->SetInteractable(!whyNot);
}

void PopupMonsterInvasion::OnClickTest(int idx) {
  if (!obj) return;
  const int difficulty = idx + Consts::MonsterInvadeDifficulty::easy;
  Mutate([&] { return APIService::MonsterInvadeStart(obj->_id, obj->loc, difficulty); },
         &PopupMonsterInvasion::Hide);
}

}  // namespace ostravel
