#include "march/popup_warning.h"

#include "engine/data/mapper.h"
#include "march/node_ally_battle.h"
#include "net/api.h"
#include "state/alliance_records.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"

namespace ostravel {

FIELDS(PopupWarning, BackPopup, btnConfirm, btnIgnoreAll, goWarning, goSupport, lstWarning)

void PopupWarning::Start() {
  Listen("s/alarm/update", &PopupWarning::Render);
  NodeAllyBattle::OnOver.Add(Handler(this, &PopupWarning::Refetch));
  AddClick(btnConfirm, [this] { Hide(); });
  AddClick(btnIgnoreAll, [] { APIService::SendMutation("/alarm/ignore/all"); });
  // Even when their number is the same, there may be other marches on their way now, or the same
  // ones faster.
  WatchQuery(lstWarning->node(), [] { return APIService::SendQuery("/alarm/list"); },
             &PopupWarning::OnAlarmList, {"s/alarm/update"});
  Render();
}

// There is no warning for friends. The title stays when all have arrived.
void PopupWarning::Render() {
  const auto& alarms = Data()->alarms;
  if (!alarms) return;
  const Json& count = alarms->count;
  const bool danger = count["attack"].Int() > 0 || count["spy"].Int() > 0;
  if (!danger && count["support"].Int() <= 0) return;
  SetVisible(goWarning, danger);
  SetVisible(goSupport, !danger);
}

void PopupWarning::OnAlarmList(const JSONObject& json) {
  lstWarning->Renew(ReadList<Ref<AllianceBattleData>>(json["alarms"]));
  for (int i = 0; i < lstWarning->items.Count(); i++)
    lstWarning->Get<NodeAllyBattle>(i)->SetIgnore();
  SetVisible(btnIgnoreAll, !lstWarning->items.empty());
}

}  // namespace ostravel
