#include "contest/cvc_rows.h"

#include "cards/node_item.h"
#include "contest/panel_quest_cvc.h"
#include "contest/popup_cvc_ranking_detail.h"
#include "engine/data/mapper.h"
#include "quest/popup_event_personal_ranking.h"
#include "services/common.h"
#include "services/core.h"
#include "shop/popup_items_gain.h"
#include "state/contest_records.h"
#include "state/contest_state.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"
#include "state/worlds.h"
#include "ui/obj_spine_ani.h"
#include "ui/people_rows.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeContinent, UI, imgContinent, txtContinent, goWin)
FIELDS(NodeCvCPointRewardBox, Item, imgIcon, txtPoint, imgCheck, spineShining)
FIELDS(NodeCVCQuestPersonalRanking, Item, imgBG, imgRank, txtRank, lstRewards)
FIELDS(NodeCVCQuestContinentRanking, Item, imgBG, imgRank, txtRank, txtPoint, txtValue, continent,
       lstRewards, panelToken, imgToken, imgCrystal, btnDetail)

namespace {

constexpr int kGold = 0xFFE08A;
constexpr int kLastMajor = 5;  // league
enum Status { kMissing = 1, kReached = 2, kClaimed = 3 };

void ShowPrizes(const Ptr<ListView>& list, const List<Ref<ItemData>>& items) {
  list->Set(items);
  for (auto& cell : list->items)
    if (auto* item = dynamic_cast<NodeItem*>(cell.get())) item->StopUpdate();
}

}  // namespace

bool IsMajorLeague() { return Data()->league >= 1 && Data()->league <= kLastMajor; }

std::string NextWarTextOrEmpty() {
  auto war = SessionState<ContestState>()->cvcEventOpen;
  const int64_t left = war && !Worlds::IsCastleOut() ? Data()->GetRemainSec(war->startDate) : 0;
  return left > 0 ? Common::GetI2Text("cvc_next", Common::ConvertSecToTimeString(left)) : "";
}

void StoreWorldsAndLeague(const Json& reply) {
  if (reply.Has("worlds")) Data()->bfWorlds = ReadList<int>(reply["worlds"]);
  if (reply.Has("league")) Data()->league = reply["league"].Int();
}

Ref<JDCvCPointReward> CvCPoints::ChestRow(int type, int level) {
  if (type == kPersonal) return Table::GetCvCPointReward(level);
  if (type == kAlliance) return Table::GetCvCPointAllianceReward(level);
  return Table::GetCvCPointContinentReward(level);
}

int CvCPoints::OwnPointsToShareGroupChest(int level) {
  auto own = Table::GetCvCPointReward(level);
  return own ? own->point / 2 : 0;
}

// --- an emblem

void NodeContinent::SetData(int place, int world, int won) {
  slot = place;
  worldId = world;
  winner = won;
  Render();
}

void NodeContinent::Render() {
  const bool nobody = worldId == -1;
  SetVisible(goWin, winner != -1 && winner == slot);
  SetImage(imgContinent, "Image/Icon/icon140_continent_" +
                             (nobody ? std::string("none") : "0" + std::to_string(slot + 1)));
  SetText(txtContinent, nobody ? "" : std::to_string(worldId));
}

// --- chest

static int OwnPointsToShareChest(const CvCPointRewardData& chest) {
  return chest.type == CvCPoints::kPersonal ? 0
                                            : CvCPoints::OwnPointsToShareGroupChest(chest.level);
}

void NodeCvCPointRewardBox::Start() {
  AddButtonArea(node(), 20, 20);
  AddClick(node(), &NodeCvCPointRewardBox::OnClickBox);
}

void NodeCvCPointRewardBox::Render() {
  auto row = data ? CvCPoints::ChestRow(data->type, data->level) : nullptr;
  if (!row) return;
  SetText(txtPoint, row->point);
  if (data->status < kMissing || data->status > kClaimed) return;
  SetImage(imgIcon, "Image/Icon/" + row->asset + (data->status == kClaimed ? "_on" : "_off"));
  SetVisible(imgCheck, data->status == kClaimed);
  const bool isOpen = SessionState<ContestState>()->cvcPoint >= OwnPointsToShareChest(*data);
  SetVisible(spineShining, data->status == kReached && isOpen);
}

void NodeCvCPointRewardBox::OnClickBox() {
  auto row = data ? CvCPoints::ChestRow(data->type, data->level) : nullptr;
  auto popup = row ? Core::ui()->Open<PopupItemsGain>() : nullptr;
  if (!popup) return;
  const int share = OwnPointsToShareChest(*data);
  const auto items = row->GetRewardItems();
  if (SessionState<ContestState>()->cvcPoint < share)
    return popup->ViewItems(
        items, Common::GetI2Text("error_need_cvc_point", Common::ConvertCommaNumber(share)));
  if (data->status != kReached) return popup->ViewItems(items);
  // The list may replace this row while the window with the gains is open, so the page sends the
  // claim.
  if (auto* page = node()->HereOrAbove<PanelQuestCVC>())
    popup->SetItems(items, Handler(page, [page, box = data] { page->ClaimChest(*box); }));
}

// --- rankings

void NodeCVCQuestPersonalRanking::Render() {
  if (!data) return;
  ShowRank(imgRank, txtRank, data->rank);
  HighlightOwnRow(imgBG, data->mine, {txtRank});
  auto rewards = data->GetRewardItems();
  if (IsMajorLeague())
    for (auto& reward : rewards) reward->amount = PrizeAmountInLeague(reward->code, reward->amount);
  ShowPrizes(lstRewards, rewards);
}

void NodeCVCQuestContinentRanking::Start() {
  AddClick(btnDetail, [this] {
    auto detail = data ? Core::ui()->Open<PopupCVCRankingDetail>() : nullptr;
    if (detail) detail->SetInfo(data->eventId, data->worldId, data->rank);
  });
}

void NodeCVCQuestContinentRanking::SetData(const Ref<Record>& record) {
  data = record.As<EventRankingItem>();
  if (!data) {
    data = Make<EventRankingItem>();
    data->kingdom = Data()->kingdom;
    if (data->kingdom) data->worldId = data->kingdom->worldId;
  }
  Render();
}

void NodeCVCQuestContinentRanking::Render() {
  constexpr int kLastWeek = 3;
  if (!data) return;
  const bool mine = Data()->kingdom && data->worldId == Data()->kingdom->worldId;
  ShowRank(imgRank, txtRank, data->rank);
  SetText(txtPoint, std::to_string(data->point));
  HighlightOwnRow(imgBG, mine, {txtRank, txtPoint});
  SetTextColor(txtValue, mine ? 0 : kGold);
  ShowPrizes(lstRewards, data->rewards);
  continent->SetData(Data()->GetBfWorldIdx(data->worldId), data->worldId, -1);
  SetVisible(imgToken, IsMajorLeague());
  SetVisible(imgCrystal, !IsMajorLeague());
  const bool total = data->cvcPeriod > kLastWeek;
  SetVisible(panelToken, total);
  if (total) SetText(txtValue, TotalPrize());
}

int64_t NodeCVCQuestContinentRanking::TotalPrize() const {
  constexpr int kPlaces = 8;
  if (data->rank < 1 || data->rank > kPlaces) return 0;
  const std::string column = "ranking_" + std::to_string(data->rank);
  int64_t total = 0;
  for (auto& row : IsMajorLeague() ? Table::cvcContinentKingdomRanking()
                                   : Table::cvcContinentKingdomRankingMinor())
    total += (*row)[column].IntOrThrow();
  const int league = Data()->league;
  if (league == 4 || league == 5) return total / 2;
  return league == 1 ? total * 3 : league == 2 ? total * 2 : total;
}

}  // namespace ostravel
