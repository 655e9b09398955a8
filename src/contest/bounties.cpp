#include "contest/bounties.h"

#include "cards/node_profile_img.h"
#include "contest/popup_ruler.h"
#include "engine/data/mapper.h"
#include "net/api_shrines.h"
#include "profile/popup_kingdom_profile.h"
#include "services/common.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/onlookers.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeBounty, Item, imgBox, txtGrade, txtName, txtAmount, lstItems, btnHistory, btnGive)
FIELDS(NodeBountyItem, Item, txtName, txtAmount, imgItem, imgBG)
FIELDS(PopupBountyHistory, BackPopup, lstViews, imgBox, txtGrade, txtBountyDesc)
FIELDS(NodeBountyHistory, Item, nodeProfileImg, txtName)

namespace {

std::string NameOf(int bounty) { return Common::GetI2Text("bounty_" + std::to_string(bounty)); }
std::string PictureOf(int bounty) { return "Image/icon/icon_bounty_" + std::to_string(bounty); }

}  // namespace

// --- a gift

void NodeBounty::Start() {
  AddClick(btnGive, &NodeBounty::ConfirmGivingBounty);
  AddClick(btnHistory, [this] {
    if (auto history = Core::ui()->Open<PopupBountyHistory>()) history->Set(data->bountyCode);
  });
}

void NodeBounty::Render() {
  if (!data) return;
  lstItems->Renew(data->items);
  SetText(txtAmount, std::to_string(data->remain) + "/" + std::to_string(data->max));
  SetText(txtGrade, NameOf(data->bountyCode));
  SetImage(imgBox, PictureOf(data->bountyCode));
  auto window = node()->HereOrAbove<PopupRuler>();
  auto me = Data();
  const bool gives = me->IsKing() && window && window->target && data->remain > 0 &&
                     !me->IsMyKingdom(window->target->occupied->id);
  SetVisible(btnGive, gives);
  SetVisible(btnHistory, !gives);
}

void NodeBounty::ConfirmGivingBounty() {
  auto window = Ptr<PopupRuler>(node()->HereOrAbove<PopupRuler>());
  if (!window || !window->target) return;
  AskPlayer("",
            Common::GetI2Text("confirm_bounty_give", window->target->occupied->GetName(),
                              NameOf(data->bountyCode)),
            Handler(window.get(),
                    [window, code = data->bountyCode] { window->GiveBountyToTarget(code); }));
}

void NodeBountyItem::Start() { AddClick(node(), &Item::Select); }

void NodeBountyItem::Select() {
  if (auto row = Table::GetItemByCode(data->code))
    Core::ui()->TooltipDesc(node(), Core::res()->GetItemName(row), Core::res()->GetItemDesc(row));
}

void NodeBountyItem::Render() {
  if (!data) return;
  SetText(txtName, Common::GetI2Text("item_" + std::to_string(data->code)));
  SetImage(imgItem, Core::res()->GetItemIcon(data->code));
  SetText(txtAmount, data->amount);
}

// --- history

void PopupBountyHistory::Set(int code) {
  bountyCode = code;
  FetchArea(lstViews->node());
}

void PopupBountyHistory::Start() {
  ListenSuccess("/shrine/bounty/give", &PopupBountyHistory::Refetch);
  PollForChanges(this, &PopupBountyHistory::Refetch);
  SetText(txtGrade, NameOf(bountyCode));
  SetImage(imgBox, PictureOf(bountyCode));
  WatchQuery(
      lstViews->node(), [this] { return APIService::ShrineBountyHistory(bountyCode); },
      &PopupBountyHistory::OnHistory);
}

void PopupBountyHistory::OnHistory(const JSONObject& json) {
  if (!json.Has("history")) return;
  shrineBountyHistoryList = ReadList<Ref<ShrineBountyHistory>>(json["history"]);
  known = true;
  Render();
}

void PopupBountyHistory::Render() {
  if (!known) return;
  lstViews->Renew(shrineBountyHistoryList);
  SetVisible(txtBountyDesc, shrineBountyHistoryList.empty());
}

void NodeBountyHistory::Start() { AddClick(node(), &Item::Select); }

void NodeBountyHistory::Select() {
  auto profile = data->kingdom ? Core::ui()->Open<PopupKingdomProfile>() : nullptr;
  if (profile) profile->SetOtherProfile(data->kingdom->_id);
}

void NodeBountyHistory::Render() {
  if (!data || !data->kingdom) return;
  nodeProfileImg->SetData(data->kingdom->faceCode, data->kingdom->_id, false);
  SetText(txtName, data->kingdom->GetName());
}

}  // namespace ostravel
