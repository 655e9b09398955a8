// The events of a war of continents.
#pragma once

#include "quest/event_page.h"

namespace ostravel {

class PanelQuestCVC : public EventPage {
 public:
  Ptr<Node> goBFQuest, goBFNoQuest;
  Ptr<Text> txtNoSeason;
  // Panels by kind of event: season, points, rankings, donations, exchange.
  List<Ptr<Node>> panelCvC, panelCvCRankings;
  // Chests for the points of the player, his alliance and his continent.
  Ptr<ListView> lstPointRewards, lstPointAllianceRewards, lstPointContinentRewards;
  Ptr<Slider> slPointRewards, slPointAllianceRewards, slPointContinentRewards;
  Ptr<Text> txtIndividualCvCPoint, txtAllianceCvCPoint, txtContinentCvCPoint;
  List<Ptr<Node>> btnPointInfo;
  Ptr<PreListView> lstCvCPersonalRanking, lstCvCAllianceRanking;
  Ptr<ListView> lstCvCContinentRanking;
  Ptr<Text> txtMyRanking, txtMyPoint, txtShare;
  List<Ptr<EventWeek>> eventWeek;  // the last element is the whole season

  void RenderCvCPoint();
  void RenderCvCRanking();
  void OnClickWeek(int index);
  void OnClickPointInfo(int index);
  void OnClickRanking();
  void ClaimChest(const CvCPointRewardData& chest);
  void Wake() override;
  void Enabled() override;
  void Render() override;

 protected:
  void OnInfo(const JSONObject& json, const Ref<cRequest>& request) override;

 private:
  void OnEventList(const JSONObject& json);
  void RefetchEvent();
  void ShowNextWar();
  void OnRefetched(const JSONObject& json, const Ref<cRequest>& request);
  void ReloadIfSelectedEventIsOver(const JSONObject&, const Ref<cRequest>& refusedQuery);
  void MarkChestClaimed(const JSONObject& json, const Ref<cRequest>& request);
  void RefetchDotsIfCountChanged();
  void ShowChests(int type, int64_t points, const Ptr<ListView>& chests, const Ptr<Slider>& bar);
  List<int>& ClaimedChests(int type) const;
  void RenderContinents(bool total);
  void RenderTiers(const Ptr<PreListView>& list, const List<Ref<JDCvCRanking>>& rows);
  int Period() const;
  int shownWeek = 0, ready = 0;  // claimable rewards of all events
};

}  // namespace ostravel
