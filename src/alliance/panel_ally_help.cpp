#include "alliance/panel_ally_help.h"

#include "cards/node_profile_img.h"
#include "engine/data/mapper.h"
#include "net/api_alliance_work.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/alliance_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "ui/people_rows.h"

namespace ostravel {

FIELDS(PanelAllyHelp, UI, lstItem, btnHelpAll, txtTodayHP, txtExpired, barHP, goNoHelp)
FIELDS(NodeHelpItem, Item, nodeProfileImg, imgBG, txtKingdomName, txtTaskDesc, txtProgress,
       barProgress, txtReduceTime)

void PanelAllyHelp::Start() {
  Listen("s/reddot/update", &PanelAllyHelp::RefetchIfCountChanged);
  AddClick(btnHelpAll, [this] {
    Core::sound()->Effect("osv_effect_alliance_help");
    Mutate(
        node(), [] { return APIService::AllianceHelpAll(); }, &PanelAllyHelp::OnHelpList,
        &PanelAllyHelp::Refetch);
  });
  EveryFixedFrame(Handler(this, &PanelAllyHelp::CountDownDailyLimitThenRefetch));
  SetButtonInteractive(btnHelpAll, false);
  count.ConsumeChange();
  // Pushes that change which help is possible
  WatchQuery(node(), [] { return APIService::AllianceHelpList(); }, &PanelAllyHelp::OnHelpList,
             {"s/help/new", "s/task/update", "s/alliance/member/new", "s/alliance/member/leave"});
}

void PanelAllyHelp::RefetchIfCountChanged() {
  if (count.ConsumeChange()) Refetch();
}

void PanelAllyHelp::OnHelpList(const JSONObject& json) {
  data = Read<HelpListData>(json);
  helpItemList = data->myTasks;
  for (auto& task : data->otherTasks) helpItemList.Add(task);
  Render();
}

void PanelAllyHelp::Render() {
  if (!data || data->maxHP <= 0) return;
  SetVisible(goNoHelp, helpItemList.empty());
  SetButtonInteractive(btnHelpAll, !data->otherTasks.empty());
  lstItem->Renew(helpItemList);
  SetText(txtTodayHP, Common::ConvertCommaNumber(data->todayHP) + " / " +
                          Common::ConvertCommaNumber(data->maxHP));
  barHP->SetValue(float(data->todayHP) / float(data->maxHP));
  CountDownDailyLimitThenRefetch();
}

void PanelAllyHelp::CountDownDailyLimitThenRefetch() {
  if (!data) return;
  bool isOver = ending.FiresOnce(data->expired);  // the daily limit starts again
  for (auto& task : data->otherTasks) isOver |= ending.FiresOnce(task->expectedEnded);
  if (isOver) Refetch();
  const int64_t left = std::max<int64_t>(0, Data()->GetRemainSec(data->expired));
  SetText(txtExpired,
          Common::GetI2Text("info_alliance_help_expire", Common::ConvertSecToTimeString(left)));
}

void NodeHelpItem::Render() {
  if (!data) return;
  const bool own = Data()->IsMyKingdom(data->kingdomId);
  HighlightOwnRow(imgBG, own, {txtKingdomName, txtTaskDesc, txtReduceTime});
  nodeProfileImg->SetData(data->faceCode, data->kingdomId, false);
  SetText(txtKingdomName, data->kingdomName);
  SetText(txtTaskDesc, Core::res()->GetTaskHelpDesc(data->code, data->param));
  SetText(txtProgress, std::to_string(data->numHelp) + "/" + std::to_string(data->maxHelp));
  barProgress->SetValue(data->maxHelp > 0 ? float(data->numHelp) / float(data->maxHelp) : 0);
  SetVisible(txtReduceTime, own);
  SetText(txtReduceTime, Common::GetI2Text("help_task_reduct_time",
                                           Common::ConvertSecToTimeString(data->totalReductTime)));
}

}  // namespace ostravel
