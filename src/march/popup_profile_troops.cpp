#include "march/popup_profile_troops.h"

#include <algorithm>

#include "cards/panel_stat_list.h"
#include "engine/data/mapper.h"
#include "march/node_march_troop.h"
#include "net/api_profile.h"
#include "services/common.h"
#include "state/core_records.h"
#include "state/march_object.h"
#include "state/profile_records.h"

namespace ostravel {

FIELDS(PopupProfileTroops, BackPopup, lstTab, lstAllTroops, lstTroops, lstTotal)

namespace {

enum Tab { kAll, kHome, kMarches };

// By tier from the highest, then by type.
void SortByTier(List<Ref<TroopsData>>& troops) {
  std::stable_sort(troops.begin(), troops.end(), [](const auto& a, const auto& b) {
    return std::pair(-(a->code % 10), a->code / 100) < std::pair(-(b->code % 10), b->code / 100);
  });
}

}  // namespace

void PopupProfileTroops::Start() {
  List<std::string> labels;
  for (const char* key : {"ability_13", "Troops Power", "ability_11", "ability_12", "ability_29"})
    labels.Add(Common::GetI2Text(key));
  lstTotal->Prepare(labels.Count());
  lstTotal->SetLabels(labels);
  lstTotal->SetIcons({"march_capacity", "power", "troop", "march", "heal"});
  lstTab->Set(
      Values({"Image/Icon/icon60_troop", "Image/Icon/icon60_kingdom", "Image/Icon/icon60_field"}));
  lstTab->SetHandler(Handler(this, &PopupProfileTroops::Render));
  lstTab->Select(kAll);
  // Not only for the query below: dismissing troops refetches this list, too.
  ListenSuccess("/kingdom/profile/troops", &PopupProfileTroops::OnTroops);
  // Losses, marches that arrive, and bonuses.
  WatchQuery(lstAllTroops->node(), [] { return APIService::ProfileTroops(); }, nullptr,
             {"s/troop/update", "s/task/update", "s/boost/update"});
}

void PopupProfileTroops::OnTroops(const JSONObject& json) {
  auto told = Read<ProfileTroopsData>(json["troops"]);
  if (!told) return;
  troops = told;
  for (auto* list : {&troops->total, &troops->kingdom}) {
    for (auto& troop : *list) troop->select = troop->amount;
    SortByTier(*list);
  }
  std::erase_if(troops->field, [](const auto& march) { return march->troops.empty(); });
  if (auto info = troops->info)
    lstTotal->SetValues({Common::ConvertCommaNumber(info->numTroops) + "/" +
                             Common::ConvertCommaNumber(info->maxTroops),
                         info->troopsPower, info->marchLimit, info->marchSize,
                         info->hospitalCapacity});
  Render();
}

void PopupProfileTroops::Render() {
  const int tab = lstTab->selectedIndex;
  SetVisible(lstAllTroops, tab != kMarches);
  SetVisible(lstTroops, tab == kMarches);
  if (!troops) return;
  if (tab == kMarches) return lstTroops->Renew(troops->field);
  lstAllTroops->Set(tab == kHome ? troops->kingdom : troops->total);
  for (auto& row : lstAllTroops->items)
    if (tab == kHome) dynamic_cast<NodeMarchTroop&>(*row).ViewBtnDismiss();
}

}  // namespace ostravel
