#include "field/popup_monster_invasion.h"

#include "engine/ui/widgets.h"
#include "field/monster_tile.h"
#include "net/api_march.h"
#include "services/common.h"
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
  APIService::MarchInfo(DataManager::instance->kingdom->fieldObjectId, obj->loc, {});
  Render();
}

// Somebody may open the gate, or have opened it: then it asks nobody how brave he is.
void PopupMonsterInvasion::Render() {
  SetVisible(objTitle, true);
  SetVisible(panelTime, false);
  if (!obj) return;
  const auto fortress = obj->FromMap();
  const bool invades = MonsterFortressTile::IsInvading(*fortress);
  const bool rests = MonsterFortressTile::RestOf(*fortress) > 0;
  SetText(objTitle->Get<Text>(), Common::GetI2Text(invades ? "error_already_started_fortress"
                                                   : rests ? "error_cooltime"
                                                           : "INVASION_DESC"));
  for (auto& button : btnLimit) button->Get<Button>()->SetInteractable(!invades && !rests);
}

void PopupMonsterInvasion::OnClickTest(int idx) {
  if (!obj) return;
  const int difficulty = idx + Consts::MonsterInvadeDifficulty::easy;
  Act([&] { return APIService::MonsterInvadeStart(obj->_id, obj->loc, difficulty); },
      &PopupMonsterInvasion::OnMonsterInvadeStart);
}

void PopupMonsterInvasion::OnMonsterInvadeStart(const JSONObject& json) {
  if (json["result"].Bool()) Hide();
}

}  // namespace ostravel
