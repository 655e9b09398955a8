#include "quest/node_main_quest.h"

#include "kingdom/kingdom_control.h"
#include "kingdom/kingdom_menu.h"
#include "kingdom/simulation.h"
#include "net/api_quest.h"
#include "quest/quest_jump.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/quest_codes.h"
#include "state/quest_state.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"
#include "ui/flying.h"
#include "ui/menu_rows.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeMainQuest, Item, goMain, goCheck, goSpine, btnGo, imgIcon, imgProgress, txtDesc,
       txtProgress, txtGo, arrow)

void NodeMainQuest::Start() {
  Listen("/quest/claim", &NodeMainQuest::OnQuestClaim);
  ListenSuccess("/quest/main", &NodeMainQuest::Show);
  Listen("s/quest/main/update", &NodeMainQuest::OnQuestUpdate);
  AddClick(goMain, &NodeMainQuest::OnGo);
  AddClick(btnGo, &NodeMainQuest::OnGo);
  if (auto lesson = FindLessonComponent<TutorialQuest>()) {
    lesson->OnUpdate.Add(Handler(this, &NodeMainQuest::Show));
    lesson->OnClaimed.Add(Callback<int>(this, &NodeMainQuest::ClaimReward));
  }
  Show();
  EveryFixedFrame(Handler(this, &NodeMainQuest::Refresh));
}

void NodeMainQuest::Show() {
  auto lesson = FindLessonComponent<TutorialQuest>();
  ofLesson = bool(lesson);
  SetData(lesson ? lesson->mainQuests.Get(0) : SessionState<QuestState>()->mainQuest);
}

void NodeMainQuest::Render() {
  auto row = data ? Table::GetQuestByCode(data->code) : nullptr;
  SetVisible(goMain, bool(row));
  if (!row) return;
  SetImage(imgIcon, Core::res()->GetQuestIcon(row));
  std::string desc = Core::res()->GetQuestDesc(row, data);
  if (desc.starts_with("(")) desc.erase(0, desc.find(") ") + 2);  // the gauge shows the progress
  SetText(txtDesc, desc);
  int most = std::max(data->targetValue, 1), value = std::clamp(data->value, 0, most);
  SetGauge(imgProgress, float(value) / float(most));
  SetText(txtProgress,
          Common::ConvertCommaNumber(value) + " / " + Common::ConvertCommaNumber(most));
  bool done = data->status == Consts::QuestStatus::complete;
  SetVisible(goCheck, done);
  SetVisible(goSpine, done);
  SetText(txtGo, Common::GetI2Text(done ? "CLAIM" : "GO"));
}

void NodeMainQuest::Refresh() {
  if (ofLesson && !FindLessonComponent<TutorialQuest>()) Show();  // the lesson is over
  ShowArrow();
}

// Shows new players where to tap while no task is running. Not on the map, where the arrow would
// cover the search.
void NodeMainQuest::ShowArrow() {
  constexpr int kYoung = 4;
  auto state = Data();
  auto city = KingdomControl::instance;
  bool menu = city && city->menu && city->menu->node()->active();
  arrow->Show(city && data && state->kingdom && state->kingdom->level <= kYoung && !menu &&
              state->IsIdle(data->code));
}

void NodeMainQuest::OnGo() {
  if (!data) return;
  if (data->status != Consts::QuestStatus::complete) return QuestJump::To(data);
  OnClaim();
}

void NodeMainQuest::OnClaim() {
  if (!data) return;
  if (auto lesson = FindLessonComponent<TutorialQuest>()) return lesson->QuestClaimed();
  if (std::exchange(isClick, true)) return;
  Core::sound()->Effect("osv_effect_quest_done");
  APIService::QuestClaim(data->_id, data->code);
}

void NodeMainQuest::ClaimReward(int code) {
  constexpr int kForOne = 500;
  auto row = Table::GetQuestByCode(code);
  if (!row) return;
  for (auto& reward : row->GetRewards())
    On<GoodsWon>::Publish(
        {txtDesc->node()->WorldPosition(), reward->code, reward->amount / kForOne});
}

void NodeMainQuest::OnQuestClaim(const std::string&, const JSONObject& json) {
  if (json["result"].Bool() && json.Has("questCode")) {
    if (isClick && data) ClaimReward(data->code);
    if (data && data->code == json["questCode"].Int()) SetData(nullptr);
  }
  isClick = false;
}

}  // namespace ostravel
