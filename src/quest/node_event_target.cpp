#include "quest/node_event_target.h"

#include <algorithm>

#include "cards/node_item.h"
#include "chain/klaytn_records.h"
#include "engine/ui/layout.h"
#include "net/api_quest.h"
#include "net/request.h"
#include "quest/event_page.h"
#include "quest/node_quest.h"
#include "quest/panel_invite_event_klaytn.h"
#include "services/common.h"
#include "services/core.h"
#include "services/punctuation.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/quest_codes.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(EventTargetRow, Root, target, quest, stage)
FIELDS(NodeEventTarget, Item, txtTitle, txtProgress, txtLimit, txtMultiUse, lstRewards, objKlay,
       btnClaim, btnGo, objClaimed, objClosed, objBtnMultiUse)

namespace {

using Status = Consts::QuestStatus;
using Type = Consts::QuestType;

std::string ProgressText(int64_t have, int64_t want) {
  return Common::ConvertCommaNumber(have) + "/" + Common::ConvertCommaNumber(want);
}

}  // namespace

void NodeEventTarget::Start() {
  AddClick(btnClaim, &NodeEventTarget::OnClickClaim);
  AddClick(objBtnMultiUse, &NodeEventTarget::OnClickMultiUse);
  AddClick(btnGo, &NodeEventTarget::OnClickGo);
}

void NodeEventTarget::Render() {
  auto row = data ? Table::GetEventByCode(data->target->code) : nullptr;
  if (!row) return;
  std::string title = Core::res()->GetEventDesc(row);
  if (row->type == Type::event_point)
    title = punctuation::Dashed(
        Common::GetI2Text("event_stage_" + std::to_string(data->stage->mastCode) + "_" +
                          std::to_string(data->stage->idx + 1)),
        title);
  SetText(txtTitle, title);
  for (auto& part : {objKlay, btnClaim, btnGo, objClaimed, objClosed, objBtnMultiUse})
    SetVisible(part, false);
  SetText(txtLimit, "");
  SetText(txtProgress, "");
  lstRewards->Set(data->target->rewards);
  if (auto* line = lstRewards->content->Get<Grid>())  // the title shortens the row
    lstRewards->node()->SetSize(
        {float(std::max(data->target->rewards.Count(), 1)) * (line->cell.x + line->gap.x) -
             line->gap.x,
         line->cell.y});
  for (auto& cell : lstRewards->items)
    if (auto* item = dynamic_cast<NodeItem*>(cell.get())) item->StopUpdate();
  if (row->limit != 0 && row->type == Type::recycle && data->quest->status == Status::run)
    RenderExchange(row);
  else
    RenderProgressAndButtons(row);
}

void NodeEventTarget::RenderProgressAndButtons(const Ref<JDEvent>& row) {
  const int status = data->quest->status;
  if (row->limit == 0)
    SetText(txtProgress,
            ProgressText(status == Status::run ? data->quest->value : row->value, row->value));
  else if (row->limit > 0 && status == Status::run)
    SetText(txtProgress, ProgressText(data->quest->count, row->limit));
  if (status == Status::run) {
    const bool over = data->stage->status == Consts::EventStatus::finished;
    SetVisible(btnGo, !over);
    SetVisible(objClosed, over);
  }
  SetVisible(btnClaim, status == Status::complete);
  SetVisible(objClaimed, status == Status::claim);
}

// An exchange of items for rewards, with a limit.
void NodeEventTarget::RenderExchange(const Ref<JDEvent>& row) {
  const auto& quest = *data->quest;
  const int left = std::max(row->limit - quest.count, 0),
            held = Data()->GetNumItem(quest.targetCode);
  SetText(txtLimit, Common::GetI2Text("remain_number", ProgressText(left, row->limit)));
  SetText(txtProgress, ProgressText(held, quest.targetValue));
  SetVisible(objClosed, left == 0);
  const bool enough = left > 0 && held >= quest.targetValue;
  SetVisible(btnClaim, enough);
  SetVisible(objBtnMultiUse, enough && quest.targetValue == 1);
}

// Subtracts the price of an exchange at once. All other buttons are blocked until the reply.
void NodeEventTarget::ClaimAndDeductItems(int itemsToPay) {
  const bool costs = data->target->questType == Type::recycle;
  APIService::Mutation order;
  auto claim = [&] {
    const std::string &stage = data->stage->_id, &target = data->target->_id;
    const int code = data->target->code;
    return order = costs ? APIService::EventExchange(
                               stage, target, code,
                               itemsToPay ? std::optional(itemsToPay) : std::nullopt)
                         : APIService::EventClaim(stage, target, code);
  };
  if (auto* page = node()->HereOrAbove<EventPage>()) page->ClaimThenRender(claim);
  if (costs && order && order->isMutation)
    Data()->useItem(data->quest->targetCode, itemsToPay ? itemsToPay : data->quest->targetValue);
}

void NodeEventTarget::OnClickClaim() {
  if (!data || !Table::GetEventByCode(data->target->code)) return;
  ClaimAndDeductItems();
  for (auto& reward : data->target->rewards) Data()->newGainItems.emplace(reward->code, false);
}

void NodeEventTarget::OnClickMultiUse() {
  auto row = data ? Table::GetEventByCode(data->target->code) : nullptr;
  if (!row) return;
  const int each = data->quest->targetValue, held = Data()->GetNumItem(data->quest->targetCode);
  const int times = each > 0 ? std::min(row->limit - data->quest->count, held / each) : 0;
  if (times > 0) ClaimAndDeductItems(each * times);
}

// For targets about friends, opens the invitation.
void NodeEventTarget::OnClickGo() {
  if (!data) return;
  const int type = data->quest->questType;
  auto* page = node()->HereOrAbove<PanelInviteEventKlaytn>();
  if (page && type == Type::friend_kingdom_growth) return AskToInviteFriend(page->klipInfo);
  GoToQuestOrToastHint(data->quest, type);
}

}  // namespace ostravel
