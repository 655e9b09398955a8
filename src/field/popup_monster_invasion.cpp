#include "field/popup_monster_invasion.h"

#include "net/api_service.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"

namespace ostravel {

FIELDS(PopupMonsterInvasion, BackPopup, objTitle, panelTime, txtTime, btnLimit)

void PopupMonsterInvasion::Start() {
  Listen("/field/monsterinvade/start", &PopupMonsterInvasion::OnMonsterInvadeStart);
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
  ShowLoading();
  APIService::MonsterInvadeStart(obj->_id, obj->loc, idx + Consts::MonsterInvadeDifficulty::easy);
}

void PopupMonsterInvasion::OnMonsterInvadeStart(const std::string&, const JSONObject& json) {
  HideLoading();
  if (json["result"].Bool()) Hide();
}

}  // namespace ostravel
