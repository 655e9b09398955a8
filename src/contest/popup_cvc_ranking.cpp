#include "contest/popup_cvc_ranking.h"

#include "contest/cvc_rows.h"
#include "engine/data/mapper.h"
#include "net/api_war.h"
#include "quest/event_page.h"
#include "quest/popup_event_personal_ranking.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/quest_codes.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"
#include "ui/onlookers.h"

namespace ostravel {

FIELDS(PopupCVCRanking, BackPopup, eventWeeks, myRank, lstRanking, panels, traLst)

void PopupCVCRanking::SetInfo(const std::string& event, int week, int type, int code) {
  eventId = event;
  eventType = type;
  mastCode = code;
  OnClickWeek(week);
}

void PopupCVCRanking::Start() {
  SetVisible(myRank, false);  // until it is known
  for (int i = 0; i < eventWeeks.Count(); i++)
    AddClick(eventWeeks[i]->node(), [this, i] { OnClickWeek(i); });
  PollForChanges(this, &PopupCVCRanking::RefetchUnlessOver, kNewPoints);
  WatchQuery(
      panels, [this] { return APIService::GetCvCRanking(eventId, selectedWeek); },
      &PopupCVCRanking::OnRanking, {}, &PopupCVCRanking::StopRefetchingAfterRefusalIfLoaded);
}

void PopupCVCRanking::OnClickWeek(int week) {
  selectedWeek = week;
  ShowWeeks();
  FetchArea(panels);
}

// If the server refuses a season that was already shown, the season is over.
void PopupCVCRanking::StopRefetchingAfterRefusalIfLoaded() { isOver = shownWeek >= 0; }

void PopupCVCRanking::ShowWeeks() {
  for (int i = 0; i < eventWeeks.Count(); i++)
    eventWeeks[i]->Show(i, eventWeeks.Count() - 1, i == selectedWeek);
}

void PopupCVCRanking::RefetchUnlessOver() {
  if (!isOver) Refetch();
}

const List<Ref<JDCvCRanking>>& PopupCVCRanking::PrizeRows() const {
  using Code = Consts::EventMastCode;
  static const List<Ref<JDCvCRanking>> none;
  const bool total = selectedWeek == eventWeeks.Count() - 1;
  switch (mastCode) {
    case Code::cvc_personal_ranking:
      return !total            ? Table::cvcPersonalRanking()
             : IsMajorLeague() ? Table::cvcPersonalRankingTotal()
                               : Table::cvcPersonalRankingTotalMinor();
    case Code::cvc_alliance_ranking:
      return total ? Table::cvcAllianceRankingTotal() : Table::cvcAllianceRanking();
    case Code::cvc_continent_ranking:
      return total ? Table::cvcContinentRankingTotal() : Table::cvcContinentRanking();
  }
  return none;
}

// Each line shows the prize for its position, even if several have the same rank.
void PopupCVCRanking::OnRanking(const JSONObject& json) {
  selectedWeek = json["cvcPeriod"].Int();
  StoreWorldsAndLeague(json);
  if (json["ranking"].IsArray()) ranking = ReadList<Ref<EventRankingItem>>(json["ranking"]);
  myRanking = Read<EventRankingItem>(json["myRanking"]);
  if (myRanking) {
    myRanking->rewards.clear();
    if (myRanking->alliance) myRanking->alliance->worldId = Data()->kingdom->worldId;
  }
  const auto& prizes = PrizeRows();
  for (int i = 0; i < ranking.Count(); i++) {
    auto prize = prizes.Get(i);
    ranking[i]->rewards = prize ? prize->GetRewardItems() : List<Ref<ItemData>>();
    if (prize && myRanking && prize->rank == myRanking->rank)
      myRanking->rewards = ranking[i]->rewards;
  }
  Render();
}

void PopupCVCRanking::Render() {
  const bool news = std::exchange(shownWeek, selectedWeek) == selectedWeek;
  news ? lstRanking->Renew(ranking) : lstRanking->Set(ranking);
  for (auto& row : lstRanking->items)
    dynamic_cast<NodeEventPersonalRanking&>(*row.get()).ViewContinent(true);
  ShowWeeks();
  // Without an alliance, the player has no line of his own in this ranking.
  constexpr float kWide = 1496, kBelowOwn = 582, kAlone = 712;
  const bool own =
      mastCode != Consts::EventMastCode::cvc_alliance_ranking || (myRanking && myRanking->alliance);
  traLst->SetSize({kWide, own ? kBelowOwn : kAlone});
  SetVisible(myRank, own);
  if (!own) return;
  myRank->SetData(myRanking);
  myRank->ViewContinent(true);
}

}  // namespace ostravel
