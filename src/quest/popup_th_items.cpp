#include "quest/popup_th_items.h"

#include <algorithm>

#include "cards/node_item.h"
#include "engine/draw/font.h"
#include "quest/treasure_hunt.h"
#include "state/core_records.h"
#include "state/rows.h"
#include "state/table.h"

namespace ostravel {

FIELDS(PopupTHKeyItem, BackPopup, lstItem, btnOk)
FIELDS(NodeTHReward, UI, imgBox, txtPoint, nodeItem)
FIELDS(PopupTHBonusItem, BackPopup, btnOk, panelMain, slProgress, nodeTHReward)

void PopupTHKeyItem::Start() {
  AddClick(btnOk, [this] { Hide(); });
}

void PopupTHKeyItem::SetData(const List<Ref<ItemData>>& items) {
  lstItem->Set(items);
  for (auto& cell : lstItem->items) dynamic_cast<NodeItem&>(*cell.get()).StopUpdate();
}

void NodeTHReward::SetData(bool open, int point, const Ref<ItemData>& item, bool platinum) {
  SetImage(imgBox,
           std::string("Image/icon/icon_box0") + (platinum ? "5" : "4") + (open ? "_on" : "_off"));
  SetText(txtPoint, std::to_string(point));
  nodeItem->StopUpdate();
  nodeItem->SetData(item);
}

void PopupTHBonusItem::Start() {
  AddClick(btnOk, [this] { Hide(); });
}

void PopupTHBonusItem::SetData(const List<uint8_t>& bonus, int mainItemPieceCode, int totalCount) {
  List<Ref<THPlatinumBonusRewards>> gifts;
  for (auto& row : Table::thBonusBox()) {
    auto gift = Make<THPlatinumBonusRewards>();
    gift->level = row->level;
    gift->item = mainItemPieceCode;
    gift->count = row->count;
    gifts.Add(gift);
  }
  Show(bonus, gifts, totalCount, false);
}

void PopupTHBonusItem::SetData(const List<uint8_t>& bonus,
                               const List<Ref<THPlatinumBonusRewards>>& gifts, int totalCount) {
  Show(bonus, gifts, totalCount, true);
}

void PopupTHBonusItem::Show(const List<uint8_t>& bonus,
                            const List<Ref<THPlatinumBonusRewards>>& gifts, int count,
                            bool platinum) {
  constexpr float kBelow = 25;
  const int known = std::min(bonus.Count(), gifts.Count());
  if (known == 0) return;
  const auto last = float(std::max(gifts[known - 1]->level, 1));
  // at the start of a line, also from right to left
  const Vec3 bar = slProgress->node()->position();
  const float onwards = slProgress->node()->size().x * (fonts::IsRightToLeft() ? -1 : 1);
  for (int i = 0; i < known; i++) {
    Ptr<Node> marker = nodeTHReward->node()->Clone(panelMain.get());
    const float share = float(gifts[i]->level) / last;
    marker->SetPosition(Vec2{bar.x + onwards * share, bar.y - kBelow});
    marker->SetActive(true);
    auto item = Make<ItemData>();
    item->code = gifts[i]->item;
    item->amount = gifts[i]->count;
    Ptr<NodeTHReward> reward = marker->Get<NodeTHReward>();
    reward->SetData(bonus[i], gifts[i]->level, item, platinum);
    lstNodeTHReward.Add(reward);
  }
  slProgress->SetValue(float(count) / last);
}

}  // namespace ostravel
