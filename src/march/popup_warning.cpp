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
  // Refetches even if their number is the same, since they may be other marches, or faster now.
  Listen("s/alarm/update", &PopupWarning::Follow);
  NodeAllyBattle::OnOver.Add(Handler(this, &PopupWarning::Follow));
  AddClick(btnConfirm, [this] { Hide(); });
  AddClick(btnIgnoreAll, [] { APIService::PostMutation("/alarm/ignore/all"); });
  Fetch(lstWarning->node());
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

void PopupWarning::Follow() {
  Fetch(nullptr);
  Render();
}

void PopupWarning::Fetch(const Ptr<Node>& area) {
  Query(
      area, [] { return APIService::PostQuery("/alarm/list"); }, &PopupWarning::OnAlarmList);
}

void PopupWarning::OnAlarmList(const JSONObject& json) {
  if (!json["result"].Bool()) return;
  lstWarning->Renew(ReadList<Ref<AllianceBattleData>>(json["alarms"]));
  for (int i = 0; i < lstWarning->items.Count(); i++)
    lstWarning->Get<NodeAllyBattle>(i)->SetIgnore();
  SetVisible(btnIgnoreAll, !lstWarning->items.empty());
}

}  // namespace ostravel
