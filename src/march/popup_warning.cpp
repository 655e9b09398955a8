#include "march/popup_warning.h"

#include "engine/data/mapper.h"
#include "march/node_ally_battle.h"
#include "net/api_service.h"
#include "net/network.h"
#include "state/alliance_records.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"

namespace ostravel {

FIELDS(PopupWarning, BackPopup, btnConfirm, btnIgnoreAll, lstWarning)

namespace {

// How many of each kind are on their way
List<int> Comers() {
  auto alarms = DataManager::instance->alarms;
  if (!alarms) return {0, 0, 0};
  const Json& count = alarms->count;
  return {count["attack"].Int(), count["spy"].Int(), count["support"].Int()};
}

}  // namespace

void PopupWarning::Start() {
  Listen("/alarm/list", &PopupWarning::OnAlarmList);
  Listen("s/alarm/update", &PopupWarning::OnAlarmUpdate);
  AddClick(btnConfirm, [this] { Hide(); });
  AddClick(btnIgnoreAll, [] { APIService::Request("/alarm/ignore/all"); });
  AskServer();
}

void PopupWarning::AskServer() {
  comers = Comers();
  APIService::Request("/alarm/list");
}

// Others set out, or arrived. Silence changes nobody's way.
void PopupWarning::OnAlarmUpdate() {
  if (Comers() != comers) AskServer();
}

void PopupWarning::OnAlarmList(const std::string&, const JSONObject& json) {
  if (Network::Retry(json) || !json["result"].Bool()) return;
  lstWarning->Renew(ReadList<Ref<AllianceBattleData>>(json["alarms"]));
  for (int i = 0; i < lstWarning->items.Count(); i++)
    lstWarning->Get<NodeAllyBattle>(i)->SetIgnore();
  SetVisible(btnIgnoreAll, !lstWarning->items.empty());
}

}  // namespace ostravel
