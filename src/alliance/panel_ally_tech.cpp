#include "alliance/panel_ally_tech.h"

#include <algorithm>

#include "alliance/pages.h"
#include "kingdom/node_research.h"
#include "net/api_alliance_work.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/alliance_records.h"
#include "state/alliance_state.h"
#include "state/data_manager.h"
#include "state/rows.h"
#include "state/table.h"

namespace ostravel {

FIELDS(PanelAllyTech, UI, slPoint, txtPoint, slCount, txtCount, slTime, txtTime, objResearchGroup,
       traContent, objRecommend)

void Donations::Show(const Ptr<Slider>& points, const Ptr<Text>& pointsText,
                     const Ptr<Slider>& count, const Ptr<Text>& countText) const {
  points->SetValue(float(today) / kGoal);
  count->SetValue(float(left) / kMost);
  UI::SetText(pointsText,
              Common::GetI2Text("today donation", Common::ConvertCommaNumber(int64_t(today))));
  UI::SetText(countText, Common::GetI2Text("remain donation",
                                           Common::ConvertCommaNumber(int64_t(std::max(0, left)))));
}

void Donations::ShowTimeToOneMore(const Ptr<Slider>& bar, const Ptr<Text>& text) const {
  if (left >= kMost) {
    bar->SetValue(1);
    return UI::SetText(text, Common::GetI2Text("MAX"));
  }
  const auto wait = std::max<int64_t>(0, kSeconds - Data()->GetElapseSec(since));
  bar->SetValue(float(kSeconds - wait) / kSeconds);
  UI::SetText(text, Common::GetI2Text("remain_time") + Common::ConvertSecToTimeString(wait));
}

bool Donations::FiresOnceOnRefillOrResearchEnd(Expiry& ending,
                                               const Ref<TaskData>& research) const {
  return ending.FiresOnceEachDay() || (left < kMost && ending.FiresOnce(since + kSeconds)) ||
         (research && ending.FiresOnce(research->expectedEnded));
}

void PanelAllyTech::Start() {
  Core::sound()->Effect("osv_effect_academy_click");
  ListenSuccess("/kingdom/task/cancel", &PanelAllyTech::Hide);
  EveryFixedFrame(Handler(this, &PanelAllyTech::CountDownDonationThenRefetch));
  // Other members donate, too
  WatchQuery(node(), [] { return APIService::AllianceResearchList(); }, &PanelAllyTech::OnList,
             {"s/alliance/level/update"});
}

void PanelAllyTech::SetSub(int index) {
  if (index == submenuIdx || !objResearchGroup.Get(index)) return;
  SetVisible(objResearchGroup[submenuIdx], false);
  submenuIdx = index;
  SetVisible(objResearchGroup[submenuIdx], true);
}

void PanelAllyTech::OnList() {
  ending.IgnorePastEnds();
  mData = SessionState<AllianceState>()->allianceResearchList;
  if (!mInit)
    for (auto& row : Table::lstResearchAllyLv1) NodeResearch::GetOrAddCell(traContent, row);
  mInit = true;
  UpdateCells();
  MarkAndScrollToRecommended();
  if (!SwitchToRecommendedTreeIfWanted()) Render();
}

void PanelAllyTech::UpdateCells() {
  const int now = mData->task ? mData->task->param["current"]["code"].Int() : 0;
  for (auto& research : mData->researches) {
    auto row = Table::GetResearchAllyInfo(research->code, research->level);
    auto cell = NodeResearch::FindCell(traContent, row);
    if (!cell) continue;
    cell->SetData(research);
    cell->SetJDData(row);
  }
  // Research that requires this one may be unlocked now.
  for (auto& row : Table::lstResearchAllyLv1)
    if (auto cell = NodeResearch::FindCell(traContent, row)) {
      cell->CheckLock();
      cell->SetSelect(row->code == now);
    }
}

void PanelAllyTech::MarkAndScrollToRecommended() {
  auto row = Table::GetResearchAllyInfo(mData->recommendResearch, 1);
  auto cell = NodeResearch::FindCell(traContent, row);
  SetVisible(objRecommend, bool(cell));
  if (!cell) return;
  // The mark must be drawn before the frame of the running research.
  objRecommend->SetParent(cell->node());
  objRecommend->SetPosition(cell->node()->rect().center() + Vec2{0, 73});
  const int tree = row->group - 1;
  if (tree == submenuIdx && row->horizontal > 2)
    NodeResearch::ScrollToColumn(objResearchGroup[tree], traContent[tree], row->horizontal);
}

// Opens the tree with the recommended research if the player has selected the main entry. Returns
// false if this page stays.
bool PanelAllyTech::SwitchToRecommendedTreeIfWanted() {
  auto row = Table::GetResearchAllyInfo(mData->recommendResearch, 1);
  if (!NodeResearch::FindCell(traContent, row)) return false;
  bool& wanted = SessionState<AllianceState>()->allyTechRecommend;
  const int tree = row->group - 1;
  if (tree == submenuIdx) wanted = false;
  if (!wanted) return false;
  node()->HereOrAbove<PopupAlliance>()->SelectTechSubMenu(tree);
  return true;
}

void PanelAllyTech::Render() {
  if (!mData) return;
  Donations(*mData).Show(slPoint, txtPoint, slCount, txtCount);
  CountDownDonationThenRefetch();
}

void PanelAllyTech::CountDownDonationThenRefetch() {
  if (!mData) return;
  const Donations donations(*mData);
  donations.ShowTimeToOneMore(slTime, txtTime);
  if (donations.FiresOnceOnRefillOrResearchEnd(ending, mData->task)) Refetch();
}

}  // namespace ostravel
