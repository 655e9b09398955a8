#include "field/popup_monster_invasion.h"

#include "net/api_march.h"
#include "state/contest_codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"

namespace ostravel {

FIELDS(PopupMonsterInvasion, BackPopup, objTitle, panelTime, txtTime, btnLimit)

void PopupMonsterInvasion::Start() {
  for (int i = 0; i < btnLimit.Count(); ++i) AddClick(btnLimit[i], [this, i] { OnClickTest(i); });
  Render();
}

void PopupMonsterInvasion::Set(const Ref<FieldObject>& fortress) {
  obj = fortress->FromMap();
  APIService::MarchInfo(DataManager::instance->kingdom->fieldObjectId, obj->loc, {});
  Render();
}

void PopupMonsterInvasion::Render() {
  SetVisible(objTitle, true);
  SetVisible(panelTime, false);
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
