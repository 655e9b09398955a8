#include "quest/panel_quest_daily.h"

#include <algorithm>

#include "engine/ui/tween.h"
#include "net/api_quest.h"
#include "quest/node_quest.h"
#include "services/common.h"
#include "services/core.h"
#include "services/time_manager.h"
#include "shop/popup_items_gain.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/quest_codes.h"
#include "state/quest_state.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"
#include "ui/obj_spine_ani.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelPointQuests, UI, goMain, goNoItems, barRewards, txtExpiredDate)
FIELDS(PanelQuestDaily, PanelPointQuests, lstDailyQuests, boxDailyQuestList, boxDailyLevelRewards,
       txtDailyQuestPoint)
FIELDS(PanelQuestWeekly, PanelPointQuests, lstWeeklyQuests, boxWeeklyQuestList,
       boxWeeklyLevelRewards, txtWeeklyQuestPoint)
FIELDS(NodeDailyQuestPointReward, Item, imgIcon, txtPoint, imgCheck, spineShining, group)

using Group = Consts::QuestGroup;

// --- a period

void PanelPointQuests::Wake() {
  Listen("s/quest/update", &PanelPointQuests::OnQuestUpdate);
  EveryFixedFrame(Handler(this, &PanelPointQuests::RenderTime));
}

void PanelPointQuests::Enabled() {
  Core::time()->Invoke(Handler(this, &PanelPointQuests::RenderOrLoad), 0.01f);
}

void PanelPointQuests::RenderOrLoad() { Board() ? Render() : Load(); }

void PanelPointQuests::OnQuestUpdate() {
  if (!NodeQuest::PageHasPendingClaim(node())) Render();
}

void PanelPointQuests::RenderTime() {
  if (!shown) return;
  if (!Board()) {  // the day is over
    shown = nullptr;
    return Load();
  }
  const int64_t left = Data()->GetRemainSec(shown->expired);
  SetText(txtExpiredDate, Common::ConvertSecToTimeString(std::max<int64_t>(left, 0)));
  // If the device's clock is fast, the server's day isn't over yet.
  if (ending.FiresOnce(shown->expired)) Load();
}

void PanelPointQuests::Render() {
  shown = Board();
  if (!shown) return;
  const Look look = PageConfig();
  auto& quests = shown->quests;
  std::erase_if(quests, [](const auto& quest) { return !quest; });
  std::stable_sort(quests.begin(), quests.end(),
                   [](const auto& a, const auto& b) { return a->status > b->status; });
  look.quests->Renew(quests);
  SetVisible(goNoItems, quests.empty());
  if (auto text = goNoItems->HereOrBelow<Text>()) SetText(text, Common::GetI2Text(look.none));
  SetText(look.points, shown->point);
  int most = 0;
  for (auto& level : shown->rewards) most = std::max(most, level->point);
  barRewards->SetValue(most > 0 ? float(std::min(most, shown->point)) / float(most) : 0);
  ClearChildren(look.chests);
  for (auto& level : shown->rewards) {
    auto chest = Core::res()->Instant(look.chest, look.chests)->Get<NodeDailyQuestPointReward>();
    chest->SetGroup(look.group);
    chest->SetData(level);
  }
  RenderTime();
}

// --- the day, and the week

void PanelQuestDaily::Wake() {
  Listen("/quest/claim/daily", &UI::Render);
  PanelPointQuests::Wake();
}

PanelPointQuests::Look PanelQuestDaily::PageConfig() const {
  return {lstDailyQuests,   txtDailyQuestPoint, boxDailyLevelRewards, "NodeDailyQuestPointReward",
          "no_daily_quest", Group::daily};
}
Ref<DailyQuestData> PanelQuestDaily::Board() const {
  return SessionState<QuestState>()->dailyQuest;
}
void PanelQuestDaily::Load() {
  Query(
      Board() ? nullptr : goMain, [] { return APIService::DailyQuestList(); },
      &PanelQuestDaily::Render);
}

void PanelQuestWeekly::Wake() {
  ListenSuccess("/quest/list/weekly", &PanelQuestWeekly::Render);
  Listen("/quest/claim/weekly", &UI::Render);
  PanelPointQuests::Wake();
}

PanelPointQuests::Look PanelQuestWeekly::PageConfig() const {
  return {lstWeeklyQuests,       txtWeeklyQuestPoint,
          boxWeeklyLevelRewards, "NodeWeekyQuestPointReward",
          "no_weekly_quest",     Group::weekly};
}
Ref<DailyQuestData> PanelQuestWeekly::Board() const {
  return SessionState<QuestState>()->weeklyQuest;
}

// --- a chest

void NodeDailyQuestPointReward::Start() {
  ListenSuccess(group == Group::weekly ? "/quest/claim/weekly/level" : "/quest/claim/daily/level",
                &NodeDailyQuestPointReward::OnClaimDailyLevel);
  AddButtonArea(imgIcon->node(), 20, 20);
  AddClick(imgIcon->node(), &NodeDailyQuestPointReward::OnClickBox);
}

void NodeDailyQuestPointReward::Render() {
  constexpr int kMissing = 1, kReached = 2, kClaimed = 3;
  auto row = data ? Table::GetDailyQuestRewardByLevel(data->level) : nullptr;
  if (!row) return;
  SetText(txtPoint, row->point);
  if (data->status < kMissing || data->status > kClaimed) return;
  const bool claimed = data->status == kClaimed, reached = data->status == kReached;
  SetImage(imgIcon, "Image/Icon/" + row->asset + (claimed ? "_on" : "_off"));
  SetVisible(imgCheck, claimed);
  SetVisible(spineShining, reached);
}

// The content depends on the kingdom's level. DOV are for players with dragons, and come last.
List<Ref<ItemData>> NodeDailyQuestPointReward::ChestItems() const {
  auto daily = SessionState<QuestState>()->dailyQuest;
  const bool dragons = daily && daily->dragoCountSnap > 0;
  List<Ref<ItemData>> items;
  auto row = Table::GetDailyQuestReward(data->level);
  if (!row) return items;
  for (auto& item : row->GetRewardItems()) {
    if (item->code == 0 || (item->code == Consts::ItemCode::dsa && !dragons)) break;
    items.Add(item);
  }
  return items;
}

void NodeDailyQuestPointReward::OnClickBox() {
  constexpr int kReached = 2;
  if (!data) return;
  auto popup = Core::ui()->Open<PopupItemsGain>();
  if (!popup) return;
  if (data->status != kReached) return popup->ViewItems(ChestItems());
  // The list may have changed before the player confirms.
  auto claim = [level = data->level, period = group] {
    if (period == Group::weekly) APIService::WeeklyQuestLevelClaim(level);
    if (period == Group::daily) APIService::DailyQuestLevelClaim(level);
  };
  popup->SetItems(ChestItems(), Handler::Detached(claim), false);
}

void NodeDailyQuestPointReward::OnClaimDailyLevel(const JSONObject& json) {
  constexpr int kClaimed = 3;
  if (!data || json["level"].Int() != data->level) return;
  data->status = kClaimed;
  Render();
  tween::PunchScale(imgIcon->node(), 0.3f, 0.5f);
}

}  // namespace ostravel
