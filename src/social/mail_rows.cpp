#include "social/mail_rows.h"

#include <cmath>

#include "cards/node_item.h"
#include "engine/data/text.h"
#include "services/common.h"
#include "services/core.h"
#include "services/utilities.h"
#include "social/panel_mail_part.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"
#include "ui/people_rows.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeMailAlly, Item, panelAlly, imgOutLine, txtShrineName, txtAllyName, txtAllyTag, nodeFlag)
FIELDS(NodeMailCvCResult, Item, txtRank, txtContinent, imgRank, bgContinent, imgBG, imgBonus,
       lstBaseRewards, lstBonusRewards)
FIELDS(NodeMailItem, Item, imgIcon, imgBackground, imgFrame, txtSize, txtValue)
FIELDS(NodeMailSearchResult, Item, txtTitle, txtLocation, txtDistance, imgMonster, imgResource,
       btnGo)
FIELDS(NodeMailTroops, Item, lstTroops)
FIELDS(UIResource, UI, imgIcon, txtValue)
FIELDS(NodeMailAllyMemberRanking, UI, imgBG, imgRank, txtRank, txtName, txtPoint, nodeProfileImg,
       lstRewards)

void NodeMailAlly::Render() {
  const int kind = data->code / 100;  // great shrine, shrine, small shrine
  const char* label = kind == 2 ? "A{0}" : kind == 3 ? "B{0}" : kind == 4 ? "C{0}" : "";
  SetText(txtShrineName, Format(label, data->code % 100));
  SetVisible(Ptr<Node>(txtShrineName->node()->parent()), *label != 0);
  const auto holder = data->siege;
  SetVisible(panelAlly, bool(holder));
  SetVisible(nodeFlag, bool(holder));
  if (!holder) return SetVisible(imgOutLine, false);
  nodeFlag->Set(holder);
  SetText(txtAllyName, holder->name);
  SetText(txtAllyTag, "[" + holder->tag + "]");
}

void NodeMailCvCResult::Render() {
  const int rank = data->rank;
  const bool best = rank >= 1 && rank <= 3;
  SetVisible(imgRank, best);
  SetVisible(txtRank, !best);
  if (best) SetImage(imgRank, "Image/Icon/icon100_trophy" + std::to_string(rank));
  SetText(txtRank, rank);
  SetImage(bgContinent, std::string("Image/bg/bg_flag_") + (rank == 1   ? "legend"
                                                            : rank == 2 ? "epic"
                                                            : rank == 3 ? "magic"
                                                                        : "normal"));
  SetText(txtContinent, std::to_string(data->worldId));
  const bool mine = data->worldId == Data()->kingdom->worldId;
  SetImage(imgBG, mine ? "Image/bg/bg_color_05" : "Image/bg/bg_color_07");
  lstBaseRewards->Set(data->baseRewards);
  lstBonusRewards->Set(data->bonusRewards);
  SetVisible(imgBonus, !data->bonusRewards.empty());
}

void NodeMailItem::Start() {
  AddClick(node(), [this] {
    const auto row = Table::GetItemByCode(data->code);
    if (row)
      Core::ui()->TooltipDesc(node(), Core::res()->GetItemName(row), Core::res()->GetItemDesc(row));
  });
}

void NodeMailItem::Render() {
  const auto row = Table::GetItemByCode(data->code);
  SetImage(imgIcon, Core::res()->GetItemIcon(row));
  if (row) {
    SetImage(imgBackground, Core::res()->GetItemBG(row));
    SetImage(imgFrame, Core::res()->GetItemFrame(row));
  }
  SetText(txtSize, row ? ItemValueText(*row) : "");
  SetText(txtValue, data->amount);
}

void NodeMailSearchResult::Start() {
  AddClick(btnGo, [this] { GoToLocation(data->loc); });
}

void NodeMailSearchResult::Render() {
  const bool monster = data->IsMonster(), resource = data->IsResource();
  SetText(txtTitle, Core::res()->GetFieldObjectName(data->code, data->level));
  if (monster || resource) {
    SetVisible(imgMonster, monster);
    SetVisible(imgResource, resource);
  }
  if (monster) SetImage(imgMonster, Core::res()->GetUITroopSpr(data->code));
  if (resource) SetImage(imgResource, Core::res()->GetFieldObjectIconSpr(data->code));
  SetText(txtLocation, StringUtil::Loc2XY(data->loc));
  const List<int>& home = Data()->kingdom->loc;
  const double way = std::hypot(data->loc.Get(1) - home.Get(1), data->loc.Get(2) - home.Get(2));
  SetText(txtDistance, Common::GetI2Text("distance", Common::ConvertCommaNumber(int(way))));
  SetVisible(txtDistance, data->loc.Get(0) == home.Get(0));  // otherwise the castle is in a war
}

void NodeMailTroops::Render() {
  for (const auto& troop : data->troops) troop->select = troop->amount;
  lstTroops->Set(data->troops);
}

void UIResource::SetData(int type, int64_t amount) {
  SetImage(imgIcon, Core::res()->GetResourceSpr(type));
  SetText(txtValue, std::to_string(amount));
  SetActive(amount > 0);
}

// --- rankings

void NodeMailAllyMemberRanking::SetData(const Ref<EventRankingItem>& item) {
  data = item;
  if (!data) {
    data = Make<EventRankingItem>();
    data->kingdom = Data()->kingdom;
  }
  Render();
}

bool NodeMailAllyMemberRanking::IsPlayerOrHisAlliance() const {
  const auto own = Data()->kingdom;
  if (data->kingdom) return data->kingdom->_id == own->_id;
  return data->alliance && !own->allianceId.empty() && data->alliance->_id == own->allianceId;
}

void NodeMailAllyMemberRanking::Render() {
  if (!data) return;
  const auto kingdom = data->kingdom;
  SetVisible(nodeProfileImg, bool(kingdom));
  if (kingdom) nodeProfileImg->SetData(kingdom->faceCode, kingdom->_id, false);
  SetText(txtName, kingdom ? kingdom->GetName() : data->alliance ? data->alliance->name : "-");
  SetText(txtPoint, data->point);
  lstRewards->Set(data->rewards);
  ShowRank(imgRank, txtRank, data->rank);
  HighlightOwnRow(imgBG, IsPlayerOrHisAlliance(), {txtRank, txtName, txtPoint});
}

}  // namespace ostravel
