#include "kingdom/popup_research.h"

#include "kingdom/needs.h"
#include "kingdom/node_research.h"
#include "kingdom/simulation.h"
#include "services/common.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupResearch, KingdomFocusPopup, mPopupBase, objTaskInfo, btnCancelTask, btnBoost, barTask,
       txtBeforeLv, txtAfterLv, txtTaskDesc, txtTaskTime, imgResearch, objResearchGroup, traContent)

void PopupResearch::Start() {
  ListenSuccess("/kingdom/arcademy/research/list", &PopupResearch::GetResearchList);
  ListenSuccess("/kingdom/task/cancel", &PopupResearch::Hide);
  Listen("s/research/update", &PopupResearch::OnResearchUpdate);
  for (const char* news : {"s/task/update", "/kingdom/task/all"})
    Listen(news, &PopupResearch::OnTaskUpdate);
  AddClick(btnBoost, &PopupResearch::OnClickBoost);
  AddClick(btnCancelTask, &PopupResearch::OnClickCancelTask);
  mPopupBase->SetChangeTabIdxCB(Handler(this, &PopupResearch::ChangeTab));
  InitResearch();
  KingdomFocusPopup::Start();
  GetResearchList();
  CheckTask();
  ClaimFinishedOnceNothingInDoubt();
  EveryFixedFrame(Handler(this, &PopupResearch::UpdateCountdown));
}

// --- the trees

void PopupResearch::InitResearch() {
  auto data = Data();
  int code = data->PopupInitParam<int>();
  data->popupInitParam.reset();
  Ptr<NodeResearch> wanted;
  for (auto& row : Table::lstResearchLv1) {
    auto cell = NodeResearch::GetOrAddCell(traContent, row);
    if (cell && code != 0 && row->code == code) wanted = cell;
  }
  if (!wanted) return;
  int tab = wanted->mResearchJDData->group - 1;
  if (tab != mPopupBase->GetSelectTabIdx()) mPopupBase->SetSelectTabIdx(tab);
  wanted->OnClickResearch();
}

void PopupResearch::GetResearchList() {
  mData = Make<ResearchList>();
  auto lesson = FindLessonComponent<TutorialResearch>();
  mData->researches = lesson ? lesson->researches : Data()->kingdom->researches;
  Ref<JDResearch>* least[] = {&leastBattle, &leastProduct, &leastAdvanced};
  for (auto& research : mData->researches) {
    auto row = lesson ? lesson->GetResearchInfo(research->code, 1)
                      : Table::GetResearchInfo(research->code, research->level);
    auto cell = NodeResearch::FindCell(traContent, row);
    if (!cell) continue;
    cell->SetData(research);
    if (research->level >= row->max_level || row->group > 3 || *least[row->group - 1]) continue;
    *least[row->group - 1] = row;
    ChangeTab();
  }
  // Research that requires this one may be unlocked now.
  for (auto& row : Table::lstResearchLv1)
    if (auto cell = NodeResearch::FindCell(traContent, row)) cell->CheckLock();
}

void PopupResearch::ChangeTab() {
  int tab = mPopupBase->GetSelectTabIdx();
  SetVisible(objResearchGroup[mPopupBase->GetSelectTabPreIdx()], false);
  SetVisible(objResearchGroup[tab], true);
  auto& least = tab == 0 ? leastBattle : tab == 1 ? leastProduct : leastAdvanced;
  NodeResearch::ScrollToColumn(objResearchGroup[tab], traContent[tab],
                               least ? least->horizontal : 0);
}

// --- running research

void PopupResearch::CheckTask() {
  curResearchTask = Data()->GetResearchTask();
  SetVisible(objTaskInfo, bool(curResearchTask));
  const Json about = curResearchTask ? curResearchTask->param : Json();
  int code = about["researchCode"].Int();
  // The new level comes before the task ends, so the frame is removed now.
  for (auto& row : Table::lstResearchLv1)
    if (auto cell = NodeResearch::FindCell(traContent, row)) cell->SetSelect(row->code == code);
  if (!curResearchTask) return;
  int level = about["level"].Int();
  SetImage(imgResearch, Core::res()->GetResearchIcon(code));
  SetText(txtTaskDesc, Core::res()->GetResearchName(code));
  SetText(txtBeforeLv, " Lv." + std::to_string(level - 1));
  SetText(txtAfterLv, " Lv." + std::to_string(level));
  UpdateCountdown();
}

void PopupResearch::UpdateCountdown() {
  if (!curResearchTask) return;
  int64_t left = Data()->GetRemainSec(curResearchTask->expectedEnded);
  int total = curResearchTask->time;
  barTask->SetValue(total > 0 ? float(total - left) / float(total) : 0);
  SetText(txtTaskTime,
          left >= 1 ? Common::ConvertSecToTimeString(left) : Common::GetI2Text("complete"));
  for (auto& button : {btnBoost, btnCancelTask}) SetVisible(button, left >= 1);
}

void PopupResearch::OnClickBoost() {
  int place = position;
  Hide();
  CityWindow::Open("PopupBoost", place);
}

void PopupResearch::OnClickCancelTask() { AskToCancel(curResearchTask); }

}  // namespace ostravel
