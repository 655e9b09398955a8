#include "contest/popup_cvc_ranking_detail.h"

#include "contest/cvc_rows.h"
#include "engine/data/mapper.h"
#include "net/api_war.h"
#include "quest/popup_event_personal_ranking.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"
#include "ui/onlookers.h"

namespace ostravel {

FIELDS(PopupCVCRankingDetail, BackPopup, myRank, lstRanking, panels, traLst)

void PopupCVCRankingDetail::Start() {
  SetVisible(myRank, false);  // until it is known
  WatchQuery(
      panels, [this] { return APIService::GetCvCRankingContinent(eventId, worldId); },
      &PopupCVCRankingDetail::OnRanking, {}, &PopupCVCRankingDetail::StopRefetchingAfterRefusal);
  PollForChanges(this, &PopupCVCRankingDetail::RefetchUnlessOver, kNewPoints);
}

void PopupCVCRankingDetail::RefetchUnlessOver() {
  if (!isOver) Refetch();
}

Ref<ItemData> PopupCVCRankingDetail::PrizeShareAt(int rankingIndex) const {
  using Item = Consts::ItemCode;
  constexpr int kContinents = 8;
  auto row = (IsMajorLeague() ? Table::cvcContinentKingdomRanking()
                              : Table::cvcContinentKingdomRankingMinor())
                 .Get(rankingIndex);
  if (!row) return nullptr;
  auto share = Make<ItemData>();
  share->code = IsMajorLeague() ? Item::osva_token : Item::crystal;
  if (rank >= 1 && rank <= kContinents)
    share->amount = (*row)["ranking_" + std::to_string(rank)].IntOrThrow();
  return share;
}

void PopupCVCRankingDetail::OnRanking(const JSONObject& json) {
  StoreWorldsAndLeague(json);
  // The shares depend on the rank in the whole war, even if the window was opened from the ranking
  // of a week.
  if (json.Has("rank")) rank = json["rank"].Int();
  if (json["ranking"].IsArray()) ranking = ReadList<Ref<EventRankingItem>>(json["ranking"]);
  myRanking = Read<EventRankingItem>(json["myRanking"]);
  if (myRanking) myRanking->rewards.clear();
  for (int i = 0; i < ranking.Count(); i++) {
    auto& line = ranking[i];
    line->rewards.clear();
    auto share = PrizeShareAt(i);
    if (!share) continue;
    line->rewards.Add(share);
    if (myRanking && line->rank == myRanking->rank) myRanking->rewards = line->rewards;
  }
  Render();
}

// The player's own line is only shown for his own continent.
void PopupCVCRankingDetail::Render() {
  constexpr float kWide = 1392, kAboveOwn = 685, kAlone = 791;
  auto kingdom = Data()->kingdom;
  const bool own =
      !ranking.empty() && ranking[0]->kingdom && ranking[0]->kingdom->worldId == kingdom->worldId;
  traLst->SetSize({kWide, own ? kAboveOwn : kAlone});
  lstRanking->Renew(ranking);
  for (auto& row : lstRanking->items)
    dynamic_cast<NodeEventPersonalRanking&>(*row.get()).RewardCenterAlignment();
  SetVisible(myRank, own);
  if (!own) return;
  myRank->SetData(myRanking);
  myRank->RewardCenterAlignment();
}

}  // namespace ostravel
