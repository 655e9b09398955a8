#include "alliance/panel_ally_gift.h"

#include "alliance/pages.h"
#include "cards/node_item.h"
#include "engine/data/mapper.h"
#include "net/api_alliance_work.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/alliance_codes.h"
#include "state/alliance_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/table.h"
#include "ui/reddot.h"

namespace ostravel {

FIELDS(PanelAllyGift, UI, imgBox, txtLv, slPoint, txtPoint, objClaimAll, objClear, btnMonsterGift,
       btnPurchaseGift, txtMonsterGift, txtPurchaseGift, txtMGCnt, txtPGCnt, lstGifts)
FIELDS(NodeAllyGift, Item, imgBox, txtItemName, txtFromUser, txtRemainTime, objBtnOpen, goOpen,
       goNotOpen, lstItems)

namespace {

using Code = Consts::AllyGiftCode;
enum Kind { kHunt, kFriend, kOther };

Kind KindOf(const AllienceGift& gift) {
  const int code = gift.item ? gift.item->code : 0;
  if (code >= Code::dragonLv1 && code <= Code::dragonLv3) return kHunt;
  return code >= Code::bronze && code <= Code::diamond ? kFriend : kOther;
}

}  // namespace

void PanelAllyGift::Start() {
  Listen("s/alliance/level/update", &PanelAllyGift::PlayExpSoundAndShowLevel);
  EveryFixedFrame(Handler(this, &PanelAllyGift::RefetchIfGiftExpired));
  AddClick(objClaimAll, [this] {
    Mutate([] { return APIService::AllianceGiftClaimAll(); }, &PanelAllyGift::PlaySoundAndRefetch,
           &PanelAllyGift::Refetch);
  });
  AddClick(objClear, [this] {
    Mutate([] { return APIService::AllianceGiftDeleteAll(); }, &PanelAllyGift::Refetch,
           &PanelAllyGift::Refetch);
  });
  AddClick(txtMonsterGift->node(), [this] { ShowTabAndRefetch(kHunt); });
  AddClick(txtPurchaseGift->node(), [this] { ShowTabAndRefetch(kFriend); });
  Render();
  WatchQuery(node(), [] { return APIService::AllianceGiftList(); }, &PanelAllyGift::OnList,
             {"s/alliance/gift/new"});
}

// Expired gifts no longer count on the tabs.
void PanelAllyGift::RefetchIfGiftExpired() {
  if (ending.FiresOnce(nextEnd)) Refetch();
}

// Shows the known gifts at once.
void PanelAllyGift::ShowTabAndRefetch(int tab) {
  tabIdx = tab;
  ShowGiftsOfSelectedTab();
  lstGifts->ScrollToTop();
  Refetch();
}

void PanelAllyGift::OnList(const JSONObject& json) {
  gifts = Read<AllienceGiftList>(json)->gifts;
  ShowGiftsOfSelectedTab();
}

void PanelAllyGift::ShowGiftsOfSelectedTab() {
  List<Ref<AllienceGift>> shown;
  int open[3] = {};
  bool done = false;
  nextEnd = {};
  for (auto& gift : gifts) {
    const Kind kind = KindOf(*gift);
    if (kind == tabIdx) shown.Add(gift);
    const bool waits = !gift->claimed && Data()->GetRemainSec(gift->expireTime) > 0;
    open[kind] += waits;
    done |= !waits;
    if (waits && (!nextEnd || gift->expireTime < nextEnd)) nextEnd = gift->expireTime;
  }
  lstGifts->Renew(shown);
  SetVisible(btnMonsterGift, tabIdx == kHunt);
  SetVisible(btnPurchaseGift, tabIdx == kFriend);
  SetTextColor(txtMonsterGift, tabIdx == kHunt ? 0xFFFFFF : 0xC9BCD6);
  SetTextColor(txtPurchaseGift, tabIdx == kFriend ? 0xFFFFFF : 0xC9BCD6);
  auto badge = [](const Ptr<Text>& text, int count) {
    SetVisible(Ptr<Node>(text->node()->parent()), count > 0);
    WriteCountAndResizeBadge(*text->node()->parent(), text, count);
  };
  badge(txtMGCnt, open[kHunt]);
  badge(txtPGCnt, open[kFriend]);
  SetButtonInteractive(objClaimAll, open[kHunt] + open[kFriend] + open[kOther] > 0);
  SetButtonInteractive(objClear, done);
  Render();
}

// Shows the alliance's progress to its next level.
void PanelAllyGift::Render() {
  auto kingdom = Data()->kingdom;
  if (!kingdom || !kingdom->alliance) return;
  const int level = kingdom->alliance->level, points = kingdom->alliance->exp;
  const int from = Table::GetAllianceExp(level), to = Table::GetAllianceExp(level + 1);
  SetText(txtLv, "Lv." + std::to_string(level));
  SetText(txtPoint,
          to == 0 ? Common::GetI2Text("MAX")
                  : Common::ConvertCommaNumber(points) + " / " + Common::ConvertCommaNumber(to));
  slPoint->SetValue(to > from ? float(points - from) / float(to - from) : 1);
}

void PanelAllyGift::PlaySoundAndRefetch() {
  Core::sound()->Effect("osv_effect_alliance_gift");
  Refetch();
}

void PanelAllyGift::PlayExpSoundAndShowLevel() {
  Core::sound()->Effect("osv_effect_exp_get");
  Render();
}

// --- a gift

void NodeAllyGift::Start() {
  AddClick(objBtnOpen, [this] {
    Mutate([this] { return APIService::AllianceGiftClaim(data->_id); }, &NodeAllyGift::OnClaimed,
           &NodeAllyGift::RefetchPage);
  });
  EveryFixedFrame(Handler(this, &NodeAllyGift::UpdateCountdown));
}

void NodeAllyGift::OnClaimed(const JSONObject& json) {
  Core::sound()->Effect("osv_effect_alliance_gift");
  auto gift = Read<AllienceGift>(json["gift"]);
  if (gift && data && gift->_id == data->_id) SetData(gift);
  RefetchPage();
}

// Updates the numbers on the tabs, too.
void NodeAllyGift::RefetchPage() {
  if (auto* page = node()->HereOrAbove<PanelAllyGift>()) page->Refetch();
}

void NodeAllyGift::Render() {
  if (!data) return;
  const int code = data->item ? data->item->code : 0;
  SetImage(imgBox, Core::res()->GetItemIcon(code));
  SetText(txtItemName, Common::GetI2Text("item_" + std::to_string(code)));
  SetText(txtFromUser, data->fromName);
  SetVisible(goOpen, data->claimed);
  SetVisible(goNotOpen, !data->claimed);
  if (!data->claimed) return UpdateCountdown();
  lstItems->Set(data->gainItems);
  for (auto& item : lstItems->items)
    if (auto* cell = dynamic_cast<NodeItem*>(item.get())) cell->StopUpdate();
}

void NodeAllyGift::UpdateCountdown() {
  if (!data || data->claimed) return;
  const int64_t left = Data()->GetRemainSec(data->expireTime);
  SetText(txtRemainTime,
          left > 0 ? Common::GetI2Text("remain_time") + Common::ConvertSecToTimeString(left)
                   : Common::GetI2Text("EXPIRED"));
  SetButtonInteractive(objBtnOpen, left > 0);
}

}  // namespace ostravel
