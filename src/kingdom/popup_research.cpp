#include "kingdom/popup_research.h"

#include "kingdom/node_research.h"
#include "net/api_service.h"
#include "services/common.h"
#include "services/resource_manager.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "tutorial/simulation.h"
#include "ui/popup_message.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupResearch, KingdomFocusPopup, mPopupBase, objTaskInfo, btnCancelTask, btnBoost, barTask,
       txtBeforeLv, txtAfterLv, txtTaskDesc, txtTaskTime, imgResearch, objResearchGroup, traContent)

namespace {
constexpr int kColumn = 425;  // as wide as a cell
}

void PopupResearch::Start() {
  Listen("/kingdom/arcademy/research/list", &PopupResearch::OnResearchList);
  Listen("/kingdom/task/cancel", &PopupResearch::OnTaskCancel);
  Listen("s/research/update", &PopupResearch::OnResearchUpdate);
  Listen("s/task/update", &PopupResearch::OnTaskUpdate);
  AddClick(btnBoost, &PopupResearch::OnClickBoost);
  AddClick(btnCancelTask, &PopupResearch::OnClickCancelTask);
  mPopupBase->SetChangeTabIdxCB(Handler(this, &PopupResearch::ChangeTab));
  InitResearch();
  KingdomFocusPopup::Start();
  GetResearchList();
  CheckTask();
  EveryFixedFrame(Handler(this, &PopupResearch::RefreshTime));
}

// --- the trees

Ptr<NodeResearch> PopupResearch::CellOf(const Ref<JDResearch>& row) const {
  if (!row || row->group < 1 || row->group > traContent.Count()) return nullptr;
  Node* cell = traContent[row->group - 1]->Child(NodeResearch::CellOf(*row));
  return cell ? cell->Get<NodeResearch>() : nullptr;
}

void PopupResearch::AddColumn(const Ptr<Node>& content) {
  auto left = float(content->ChildCount() / NodeResearch::kRows * kColumn);
  content->SetSize({left + float(kColumn), content->size().y});
  for (int row : {1, 0, -1}) {
    Node* cell = Core::res()->Instant<NodeResearch>(content)->node();
    cell->SetPosition(Vec2{left, cell->size().y * float(row)});
  }
}

void PopupResearch::InitResearch() {
  auto data = DataManager::instance;
  int code = data->InitParam<int>();
  data->popupInitParam.reset();
  Ptr<NodeResearch> wanted;
  for (auto& row : Table::lstResearchLv1) {
    if (row->group < 1 || row->group > traContent.Count() || NodeResearch::CellOf(*row) < 0)
      continue;
    auto& content = traContent[row->group - 1];
    while (content->ChildCount() / NodeResearch::kRows < row->horizontal) AddColumn(content);
    auto cell = CellOf(row);
    if (!cell) continue;
    cell->SetJDData(row);
    if (code != 0 && row->code == code) wanted = cell;
  }
  if (!wanted) return;
  int tab = wanted->mResearchJDData->group - 1;
  if (tab != mPopupBase->GetSelectTabIdx()) mPopupBase->SetSelectTabIdx(tab);
  wanted->OnClickResearch();
}

void PopupResearch::GetResearchList() {
  mData = Make<ResearchList>();
  auto lesson = InLesson<TutorialResearch>();
  mData->researches = lesson ? lesson->researches : DataManager::instance->kingdom->researches;
  Ref<JDResearch>* least[] = {&leastBattle, &leastProduct, &leastAdvanced};
  for (auto& research : mData->researches) {
    auto row = lesson ? lesson->GetResearchInfo(research->code, 1)
                      : Table::GetResearchInfo(research->code, research->level);
    auto cell = CellOf(row);
    if (!cell) continue;
    cell->SetData(research);
    if (research->level >= row->max_level || row->group > 3 || *least[row->group - 1]) continue;
    *least[row->group - 1] = row;
    ChangeTab();
  }
  // What follows on a research opens with it.
  for (auto& row : Table::lstResearchLv1)
    if (auto cell = CellOf(row)) cell->CheckLock();
}

void PopupResearch::ChangeTab() {
  int tab = mPopupBase->GetSelectTabIdx();
  SetVisible(objResearchGroup[mPopupBase->GetSelectTabPreIdx()], false);
  SetVisible(objResearchGroup[tab], true);
  auto& least = tab == 0 ? leastBattle : tab == 1 ? leastProduct : leastAdvanced;
  int x = least ? 650 - least->horizontal * kColumn : 0;
  // Not beyond either end
  auto& content = traContent[tab];
  float room = objResearchGroup[tab]->size().x - content->size().x;
  content->SetPosition(Vec2{std::clamp(float(x), std::min(room, 0.f), 0.f), 0});
}

// --- what is learned now

void PopupResearch::CheckTask() {
  curResearchTask = DataManager::instance->GetResearchTask();
  SetVisible(objTaskInfo, bool(curResearchTask));
  if (!curResearchTask) return;
  const Json& about = curResearchTask->param;
  int code = about["researchCode"].Int();
  int level = about["level"].Int();
  SetImage(imgResearch, Core::res()->GetResearchIcon(code));
  SetText(txtTaskDesc, Core::res()->GetResearchName(code));
  SetText(txtBeforeLv, " Lv." + std::to_string(level - 1));
  SetText(txtAfterLv, " Lv." + std::to_string(level));
  RefreshTime();
}

void PopupResearch::RefreshTime() {
  if (!curResearchTask) return;
  int64_t left = DataManager::instance->GetRemainSec(curResearchTask->expectedEnded);
  int total = curResearchTask->time;
  barTask->SetValue(total > 0 ? float(total - left) / float(total) : 0);
  SetText(txtTaskTime,
          left >= 1 ? Common::ConvertSecToTimeString(left) : Common::GetI2Text("complete"));
}

void PopupResearch::OnClickBoost() {
  int place = position;
  Hide();
  CityWindow::Open("PopupBoost", place);
}

void PopupResearch::OnClickCancelTask() {
  if (!curResearchTask) return;
  if (auto popup = Core::ui()->Popup<PopupMessage>())
    popup->Confirm("", Common::GetI2Text("research_cancel_desc"),
                   Handler::Free([id = curResearchTask->_id] { APIService::TaskCancel(id); }));
}

void PopupResearch::OnResearchList(const std::string&, const JSONObject& json) {
  if (json["result"].Bool()) GetResearchList();
}

void PopupResearch::OnTaskCancel(const std::string&, const JSONObject& json) {
  if (json["result"].Bool()) Hide();
}

}  // namespace ostravel
