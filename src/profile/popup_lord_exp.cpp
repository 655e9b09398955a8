#include "profile/popup_lord_exp.h"

#include "cards/node_resource_use.h"
#include "net/api_items.h"
#include "services/common.h"
#include "state/ability_codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/rows.h"
#include "state/table.h"

namespace ostravel {

FIELDS(PopupLordExp, BackPopup, txtLordLevel, txtExp, imgExp, lstView)

bool PopupLordExp::ShowLordLevel(const Ptr<Text>& level, const Ptr<Image>& bar,
                                 const Ptr<Text>& progress) {
  auto lord = Data()->kingdom->lord;
  const int now = lord ? lord->level : 1;
  SetText(level, Common::GetI2Text("lordLevel", now));
  auto row = Table::GetLordLevelData(now), next = Table::GetLordLevelData(now + 1);
  SetText(progress, "MAX");
  SetGauge(bar, 1);
  if (!next) return false;
  const int begin = row ? row->xp : 0, done = (lord ? lord->xp : 0) - begin,
            needed = next->xp - begin;
  SetText(progress, std::to_string(done) + " / " + std::to_string(needed));
  if (needed > 0) SetGauge(bar, float(done) / float(needed));
  return true;
}

void PopupLordExp::Start() {
  for (const char* path : {"/item/use", "/item/buyuse"})
    ListenSuccess(path, &PopupLordExp::SetItemList);
  for (const char* push : {"s/item/update", "s/lord/level/update"})
    Listen(push, &PopupLordExp::SetItemList);
  Listen("s/lord/exp/update", &PopupLordExp::Render);
  SetItemList();
  Query(nullptr, APIService::ItemList, &PopupLordExp::SetItemList);
}

void PopupLordExp::Render() {
  if (!ShowLordLevel(txtLordLevel, imgExp, txtExp)) Hide();
}

void PopupLordExp::SetItemList() {
  Render();
  itemList = NodeResourceUse::ItemsWithAbility(Consts::AbilityCode::xp_point_gain);
  lstView->Renew(itemList);
}

}  // namespace ostravel
