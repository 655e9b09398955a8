#include "quest/popup_bonus_reward.h"

#include "engine/data/mapper.h"
#include "engine/ui/tween.h"
#include "net/api_quest.h"
#include "services/common.h"
#include "services/core.h"
#include "shop/popup_items_gain.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"
#include "ui/obj_spine_ani.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeBonusRewardItem, Item, txtName, txtAmount, imgItem)
FIELDS(NodeBonusItem, Item, imgBox, lstBonusReward)
FIELDS(NodeBonusRewardBox, Item, imgIcon, txtPoint, imgCheck, spineShining)
FIELDS(PopupBonusReward, BackPopup, boxRewards, txtProgress, barProgress, lstBonusItem)

namespace {

enum Status { kLocked = 1, kReady = 2, kClaimed = 3 };

std::string BoxPicture(int level, bool open) {
  return "Image/Icon/icon_box0" + std::to_string(level + 1) + (open ? "_on" : "_off");
}

}  // namespace

void NodeBonusRewardItem::Render() {
  if (!data) return;
  SetText(txtName, Common::GetI2Text("item_" + std::to_string(data->code)));
  SetImage(imgItem, Core::res()->GetItemIcon(data->code));
  SetText(txtAmount, data->amount);
}

void NodeBonusItem::Render() {
  if (!data) return;
  SetImage(imgBox, BoxPicture(data->level, false));
  lstBonusReward->Set(data->rewards);
}

// --- a chest

void NodeBonusRewardBox::Start() {
  AddButtonArea(imgIcon->node(), 20, 20);
  AddClick(imgIcon->node(), &NodeBonusRewardBox::OnClickBox);
}

void NodeBonusRewardBox::Render() {
  if (!data) return;
  SetText(txtPoint, data->point);
  if (data->status < kLocked || data->status > kClaimed) return;
  SetImage(imgIcon, BoxPicture(data->level, data->status == kClaimed));
  SetVisible(imgCheck, data->status == kClaimed);
  SetVisible(spineShining, data->status == kReady);
}

void NodeBonusRewardBox::OnClickBox() {
  auto popup = data ? Core::ui()->Open<PopupItemsGain>() : nullptr;
  if (!popup) return;
  if (data->status != kReady) return popup->ViewItems(data->rewards);
  auto claim = [level = data->level] {
    if (auto window = Core::ui()->Get<PopupBonusReward>()) window->Claim(level);
  };
  popup->SetItems(data->rewards, Handler::Detached(claim), false);
}

void NodeBonusRewardBox::MarkClaimed() {
  data->status = kClaimed;
  Render();
  tween::PunchScale(imgIcon->node(), 0.3f, 0.5f);
}

// --- the window

void PopupBonusReward::Start() {
  ListenSuccess("/event/list", &PopupBonusReward::Refetch);  // another season may have begun
  Listen("s/item/update", &PopupBonusReward::OnItemUpdate);
  WatchQuery(
      lstBonusItem->node(), [] { return APIService::GatheringEventBonusRewards(); },
      &PopupBonusReward::OnBonusRewards, {}, &PopupBonusReward::CloseIfNeverLoaded);
}

// The season may be over.
void PopupBonusReward::CloseIfNeverLoaded() {
  if (data.empty()) Hide();
}

// Marches may bring pieces home meanwhile.
void PopupBonusReward::OnItemUpdate() {
  auto update = Data()->updateItem;
  if (update->delta > 0 && Consts::ItemCode::IsSeasonEventItem(update->item->code)) Refetch();
}

void PopupBonusReward::Claim(int level) {
  Mutate([level] { return APIService::GatheringEventBonusRewardsClaim(level); },
         &PopupBonusReward::OnClaimed, &PopupBonusReward::Refetch);  // it may be claimed already
}

void PopupBonusReward::OnClaimed(const JSONObject& json) {
  for (auto& box : boxRewards->AllHereOrBelow<NodeBonusRewardBox>())
    if (box->data->level == json["level"].Int()) box->MarkClaimed();
}

void PopupBonusReward::OnBonusRewards(const JSONObject& json) {
  data = ReadList<Ref<BonusRewardsData>>(json["bonusRewards"]);
  rewardPoints = ReadList<Ref<DailyQuestRewardData>>(json["rewardPoints"]);
  for (int i = 0; i < std::min(data.Count(), rewardPoints.Count()); i++)
    rewardPoints[i]->rewards = data[i]->rewards;
  point = json["point"].Int();
  maxPoint = json["maxPoint"].Int();
  Render();
}

// Each level takes an equal part of the bar.
float PopupBonusReward::TotalProgress() const {
  const auto part = 1 / float(std::max(data.Count(), 1));
  for (int i = 0; i < data.Count(); i++) {
    const int from = i > 0 ? data[i - 1]->need : 0, need = data[i]->need;
    if (need > point) return (float(point - from) / float(need - from) + float(i)) * part;
  }
  return 1;
}

void PopupBonusReward::Render() {
  lstBonusItem->Set(data);
  barProgress->SetValue(data.empty() ? 0 : TotalProgress());
  SetText(txtProgress,
          "<color=#60E3FF>" + std::to_string(point) + "</color> / " + std::to_string(maxPoint));
  RefreshBonusReward();
}

void PopupBonusReward::RefreshBonusReward() {
  ClearChildren(boxRewards);
  for (auto& level : rewardPoints)
    Core::res()->Instant<NodeBonusRewardBox>(boxRewards)->SetData(level);
}

}  // namespace ostravel
