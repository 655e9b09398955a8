#include "quest/node_quest.h"

#include <algorithm>

#include "cards/node_item.h"
#include "engine/ui/tween.h"
#include "kingdom/simulation.h"
#include "net/api_quest.h"
#include "net/network.h"
#include "quest/quest_jump.h"
#include "services/capitals.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/core_records.h"
#include "state/item_codes.h"
#include "state/quest_codes.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"
#include "ui/flying.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeQuestReward, Item, imgBackground, imgFrame, imgIcon, txtSize, txtAmount)
FIELDS(NodeQuest, Item, objPanel, imgIcon, txtName, txtDesc, boxRewards, btnClaim, btnGo)

namespace {

using Type = Consts::QuestType;

bool HasLocation(int type, int target) {
  constexpr int kLastPointKind = 103;
  if (type == Type::event_point) return target <= kLastPointKind;
  return type != Type::use_speedup_item_duration && type != Type::siege_object &&
         type != Type::friend_kingdom_growth && type != Type::gain_item_target &&
         type != Type::recycle;
}

// For quests without a place, shows a hint.
void ToastHint(int type, int target) {
  std::string how;
  if (type == Type::event_point) how = "event_point_" + std::to_string(target) + "_1";
  if (type == Type::gain_item_target) how = "quest_find_pieces";
  if (type == Type::friend_kingdom_growth) how = "title_invite_friend";
  if (!how.empty()) Core::ui()->AddToast(Common::GetI2Text(how));
}

// Pending claims. The reply to one updates the rows of the others, too.
List<APIService::Mutation> claims;

bool IsClaimPending(const Ref<QuestData>& quest) {
  std::erase_if(claims, [](const auto& one) { return !Network::IsStillPending(one); });
  return quest && std::any_of(claims.begin(), claims.end(), [&](const auto& one) {
           return one->param["questId"].Str() == quest->_id &&
                  one->param["code"].Int() == quest->code;
         });
}

}  // namespace

void GoToQuestOrToastHint(const Ref<QuestData>& quest, int type) {
  if (!HasLocation(type, quest->targetCode)) return ToastHint(type, quest->targetCode);
  QuestJump::CloseQuestWindows();
  QuestJump::To(quest);
}

// --- a reward

void NodeQuestReward::Start() { AddClick(node(), &Item::Select); }

void NodeQuestReward::Render() {
  if (!data) return;
  auto row = Table::GetItemByCode(data->code);
  SetImage(imgIcon, Core::res()->GetItemIcon(row));
  const bool bagged = row && row->category != Consts::ItemCategory::primitive;
  SetVisible(imgBackground, bagged);
  SetVisible(imgFrame, bagged);
  if (bagged) {
    SetImage(imgBackground, Core::res()->GetItemBG(row));
    SetImage(imgFrame, Core::res()->GetItemFrame(row));
    imgIcon->node()->SetSize({64, 64});
  }
  SetText(txtSize, row ? ItemValueText(*row) : "");
  SetText(txtAmount, (bagged ? "x" : "") + Common::ConvertResourceToString(data->amount));
}

void NodeQuestReward::Tooltip() {
  auto row = data ? Table::GetItemByCode(data->code) : nullptr;
  if (!row) return;
  Core::ui()->TooltipDesc(node(), Core::res()->GetItemName(row), Core::res()->GetItemDesc(row));
}

void NodeQuestReward::GetClaimReward() {
  constexpr int kForOne = 500;
  if (!data) return;
  const Vec3 from = imgIcon->node()->WorldPosition();
  if (data->code <= Consts::ItemCode::gold)
    return On<GoodsWon>::Publish({from, data->code, data->amount / kForOne});
  // Rewards without a counter float upwards.
  Ptr<Node> over = FindNode("Over");
  if (!over) return;
  Ptr<Node> copy = imgIcon->node()->Clone(over.get());
  copy->SetWorldPosition(from);
  tween::MoveWorld(copy.get(), from.xy() + Vec2{0, 120}, 0.7f);
  tween::Scale(copy.get(), 1.5f, 0.7f);
  tween::Fade(copy.get(), 0, 0.7f).Ease(Easing::kInCubic).Then(Handler(copy.get(), [copy] {
    copy->Destroy();
  }));
}

// --- a quest

void NodeQuest::Start() {
  AddClick(btnClaim, &NodeQuest::OnClickClaim);
  AddClick(btnGo, &NodeQuest::OnClickGo);
}

void NodeQuest::SetData(const Ref<Record>& record) {
  data = record.As<QuestData>();
  tween::Kill(objPanel.get());
  isClick = IsClaimPending(data);
  objPanel->SetScale(isClick ? 0 : 1);
  Render();
}

void NodeQuest::Render() {
  using Status = Consts::QuestStatus;
  auto row = data ? Table::GetQuestByCode(data->code) : nullptr;
  if (!row) return;
  SetImage(imgIcon, Core::res()->GetQuestIcon(row));
  SetText(txtName, ToUpperCase(Core::res()->GetQuestName(row)));
  SetText(txtDesc, Core::res()->GetQuestDesc(row, data));
  ClearChildren(boxRewards);
  for (auto& reward : row->GetRewards())
    Core::res()->Instant<NodeQuestReward>(boxRewards)->SetData(reward);
  SetVisible(btnGo, data->status == Status::run);
  SetVisible(btnClaim, data->status == Status::complete);
}

void NodeQuest::OnClickClaim() {
  using Group = Consts::QuestGroup;
  if (!data || isClick) return;
  isClick = true;
  GetClaimReward(0.3f);
  if (auto lesson = FindLessonComponent<TutorialQuest>()) return lesson->QuestClaimed();
  Core::sound()->Effect("osv_effect_quest_done");
  if (data->group == Group::daily)
    claims.Add(APIService::DailyQuestClaim(data->_id, data->code));
  else if (data->group == Group::weekly)
    claims.Add(APIService::WeeklyQuestClaim(data->_id, data->code));
  else
    claims.Add(APIService::QuestClaim(data->_id, data->code));
}

// The rewards fly away, and then the row disappears.
void NodeQuest::GetClaimReward(float seconds) {
  for (auto& reward : boxRewards->AllHereOrBelow<NodeQuestReward>()) reward->GetClaimReward();
  tween::Scale(objPanel.get(), 0, seconds).Ease(Easing::kLinear);
}

void NodeQuest::OnClickGo() {
  auto row = data ? Table::GetQuestByCode(data->code) : nullptr;
  if (row) GoToQuestOrToastHint(data, row->type);
}

bool NodeQuest::PageHasPendingClaim(const Node* page) {
  for (auto& quest : page->AllHereOrBelow<NodeQuest>())
    if (quest->isClick) return true;
  return false;
}

}  // namespace ostravel
