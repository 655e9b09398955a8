#include "profile/popup_profile_history.h"

#include "cards/panel_stat_list.h"
#include "engine/data/mapper.h"
#include "net/api_profile.h"
#include "services/common.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/profile_records.h"

namespace ostravel {

FIELDS(PopupProfileHistory, BackPopup, lstHistory)

namespace {

constexpr int kSecrets = 3;  // rows that are hidden from others
const std::pair<const char*, const char*> kFacts[] = {{"castle", "Building Power"},
                                                      {"research", "Research Power"},
                                                      {"troop", "Troops Power"},
                                                      {"power", "Total Power"},
                                                      {"victory", "Victory"},
                                                      {"lose", "Defeated"},
                                                      {"atk", "Kill"},
                                                      {"death", "Death"},
                                                      {"iron", "ranking_gathering"}};

}  // namespace

void PopupProfileHistory::SetMyHistory() {
  isMine = true;
  kingdomId = Data()->kingdom->_id;
}

void PopupProfileHistory::SetOtherHistory(const std::string& id) {
  isMine = false;
  kingdomId = id;
}

void PopupProfileHistory::Start() {
  List<std::string> icons, labels;
  for (auto [icon, label] : kFacts) {
    icons.Add(icon);
    labels.Add(Common::GetI2Text(label));
  }
  if (!isMine)
    for (auto* list : {&icons, &labels}) list->erase(list->begin(), list->begin() + kSecrets);
  lstHistory->Prepare(labels.Count());
  lstHistory->SetLabels(labels);
  lstHistory->SetIcons(icons);
  // Refetched when the power changes, and when a mail (such as a battle report) arrives.
  if (isMine)
    WatchQuery(lstHistory->node(), APIService::ProfileMyHistory, &PopupProfileHistory::OnStatistics,
               {"s/power/update", "s/mail/new"});
  else
    WatchQuery(
        lstHistory->node(), [this] { return APIService::ProfileOtherHistory(kingdomId); },
        &PopupProfileHistory::OnStatistics);
}

void PopupProfileHistory::OnStatistics(const JSONObject& json) {
  const Json told = json["history"], power = told["power"], battle = told["stats"]["battle"];
  List<Json> values{power["building"], power["research"], power["troops"],
                    power["total"],    battle["victory"], battle["defeated"],
                    battle["kill"],    battle["death"],   told["stats"]["economy"]["gathering"]};
  if (!isMine) values.erase(values.begin(), values.begin() + kSecrets);
  for (auto& value : values) value = Common::ConvertCommaNumber(value.Long());
  lstHistory->SetValues(values);
}

}  // namespace ostravel
