#include "kingdom/popup_hall_of_alliance.h"

#include "engine/data/mapper.h"
#include "kingdom/building_info.h"
#include "net/api_city.h"
#include "services/common.h"
#include "state/ability_codes.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"

namespace ostravel {

FIELDS(PopupHallOfAlliance, KingdomFocusPopup, lstSupportMarches, goNoSupport, goMain,
       barTotalTroops, txtTotalTroops)

void PopupHallOfAlliance::Start() {
  Listen("/kingdom/support/troops/return", &PopupHallOfAlliance::OnReturn);
  KingdomFocusPopup::Start();
  SetVisible(goNoSupport, false);  // unknown until the reply
  SetText(txtTotalTroops, "");
  // Friends' troops come and go, and the room for them may change.
  WatchQuery(goMain, APIService::KingdomSupportTroops, &PopupHallOfAlliance::OnTroops,
             {"s/alarm/update", "s/boost/update"});
}

void PopupHallOfAlliance::OnTroops(const JSONObject& json) {
  marchObjectList = ReadList<Ref<MarchObject>>(json["troops"]);
  Render();
}

// Fetches the troops again after sending some home, also if that was refused or the reply was lost.
void PopupHallOfAlliance::OnReturn() { FetchArea(goMain); }

void PopupHallOfAlliance::Render() {
  constexpr int kRoom = Consts::AbilityCode::support_troop_amount;
  SetVisible(goNoSupport, marchObjectList.empty());
  lstSupportMarches->Renew(marchObjectList);
  auto room = int64_t(Data()->ApplyBoost(kRoom, 0));
  int64_t sum = 0;
  for (auto& march : marchObjectList)
    for (auto& troop : march->troops) sum += troop->amount;
  SetText(txtTotalTroops, "<color=#ccffaa>" + Common::ConvertCommaNumber(sum) + "</color> / " +
                              Common::ConvertCommaNumber(room));
  barTotalTroops->SetValue(room > 0 ? float(sum) / float(room) : 0);
}

}  // namespace ostravel
