#include "march/popup_warning.h"

#include "engine/data/mapper.h"
#include "march/node_ally_battle.h"
#include "net/api_service.h"
#include "state/alliance_records.h"
#include "state/contest_records.h"

namespace ostravel {

FIELDS(PopupWarning, BackPopup, btnConfirm, btnIgnoreAll, lstWarning)

void PopupWarning::Start() {
  Listen("/alarm/list", &PopupWarning::OnAlarmList);
  AddClick(btnConfirm, [this] { Hide(); });
  AddClick(btnIgnoreAll, [] { APIService::Request("/alarm/ignore/all"); });
  APIService::Request("/alarm/list");
}

void PopupWarning::OnAlarmList(const std::string&, const JSONObject& json) {
  if (!json["result"].Bool()) return;
  lstWarning->Renew(ReadList<Ref<AllianceBattleData>>(json["alarms"]));
  for (int i = 0; i < lstWarning->items.Count(); i++)
    lstWarning->Get<NodeAllyBattle>(i)->SetIgnore();
}

}  // namespace ostravel
