#include "chain/node_nft_item200.h"

#include "chain/popup_skin_info.h"
#include "services/common.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeNFTItem200, Item, imgItem, imgFrame, imgBackground, txtNum, txtAmount, txtNFTId,
       goBoxNum, goSelectedFrame, goNFTStatus, goNFTNotFinished, goNFTRequest)

namespace {

constexpr int kUnfinished = 1, kAsked = 3, kUsing = 5, kGift = 7, kNone = -1;

// The status of a token is stored in its amount: -10000 and less.
int StatusOf(const ItemData& item) {
  return item.amount <= -10000 && item.amount >= -10009 ? int(-item.amount % 10) : kNone;
}

}  // namespace

std::string InviterOrInviteeText(const std::string& mintKingdomId) {
  const bool own = mintKingdomId == Data()->kingdom->_id;
  return Common::GetI2Text(own ? "inviter_nft" : "invitee_nft");
}

void NodeNFTItem200::Start() { AddClick(node(), &Item::Select); }

void NodeNFTItem200::SetData(const Ref<Record>& record) {
  data = record.As<ItemData>();
  jdItem = data ? Table::GetItemByCode(data->code) : nullptr;
  Render();
}

void NodeNFTItem200::Render() {
  if (!data) return;
  SetVisible(goSelectedFrame, selected());
  SetImage(imgBackground, Core::res()->GetGradeBG(data->grade));
  SetImage(imgFrame, Core::res()->GetGradeFrame(data->grade));
  SetVisible(imgItem, bool(jdItem));
  if (jdItem) SetImage(imgItem, Core::res()->GetItemIcon(jdItem));
  ShowDurationOrContainedAmount();
  RenderStatus();
}

void NodeNFTItem200::ShowDurationOrContainedAmount() {
  using Category = Consts::ItemCategory;
  constexpr int kLandPoints = 121;
  std::string number;
  if (jdItem && jdItem->category == Category::speedup)
    number = Common::ConvertSecToTimeString4(int64_t(jdItem->ability_value_1));
  else if (jdItem && jdItem->category == Category::buff)
    number = Common::ConvertSecToTimeString4(jdItem->duration);
  else if (jdItem && (jdItem->category == Category::resources || jdItem->ability_1 == kLandPoints))
    number = Common::ConvertCommaNumber(int64_t(jdItem->ability_value_1));
  SetText(txtNum, number);
  SetVisible(goBoxNum, !number.empty());
}

void NodeNFTItem200::RenderStatus() {
  const bool inGame = data->nftStatus >= 1;
  const int status = StatusOf(*data);
  SetVisible(goNFTStatus, false);
  if (data->amount >= 0 && !inGame)
    return SetText(txtAmount, Common::ConvertCommaNumber(data->amount));
  SetText(txtAmount, !inGame && status == kGift ? InviterOrInviteeText(data->nftId) : "");
  if (!inGame && (status == kNone || status == kGift)) return;
  const bool asked = inGame ? data->nftStatus == 1 : status == kAsked || status == kUsing,
             unfinished = !inGame && status == kUnfinished;
  const std::string id = inGame ? data->nftId : unfinished ? "" : data->tokenId;
  SetVisible(goNFTRequest, asked);
  SetVisible(goNFTNotFinished, unfinished);
  SetText(txtNFTId, id.empty() ? "" : "#" + id);
  const bool strip = unfinished || !id.empty();  // hidden if it would be empty
  SetVisible(Ptr<Node>(txtNFTId->node()->parent()), strip);
  SetVisible(goNFTStatus, asked || strip);
}

void NodeNFTItem200::Tooltip() {
  if (!data || !jdItem) return;
  if (jdItem->item_type != Consts::ItemType::skin)
    return Core::ui()->TooltipDesc(node(), Core::res()->GetItemName(jdItem),
                                   Core::res()->GetItemDesc(jdItem));
  if (auto skin = Core::ui()->Open<PopupSkinInfo>()) skin->SetData(data);
}

bool NodeNFTItem200::Filter(const std::any& category) {
  const int* wanted = std::any_cast<int>(&category);
  filtered = !(wanted && jdItem && jdItem->category == *wanted);
  return !filtered;
}

}  // namespace ostravel
