#include "quest/popup_treasure_hunt.h"

#include "cards/node_item.h"
#include "quest/popup_th_items.h"
#include "services/common.h"
#include "services/core.h"
#include "shop/popup_package.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupTreasureHunt, TreasureHunt, txtCrystal, btnBuyCrystal, mainItem)

namespace {
constexpr int kPieces = 100000;  // difference between the codes of a treasure and its piece
}

void PopupTreasureHunt::Start() {
  AddClick(btnBuyCrystal, [] {
    if (!Core::ui()->Get<PopupPackage>()) Core::ui()->Open<PopupPackage>();
  });
  SetVisible(mainItem, false);
  TreasureHunt::Start();
}

int64_t PopupTreasureHunt::CrystalBalanceOrMinusOne() const {
  auto kingdom = Data()->kingdom;
  return kingdom ? kingdom->crystal : 0;
}

void PopupTreasureHunt::OfferCrystals() {
  AskPlayer("", Common::GetI2Text("error_insufficient_crystal"), Handler::Detached([] {
              Core::ui()->ClearPopups();
              Core::ui()->Open<PopupPackage>();
            }));
}

TreasureHunt::Gifts PopupTreasureHunt::GiftsByChestCount() const {
  Gifts gifts;
  for (auto& row : Table::thBonusBox()) {
    auto gift = Make<THPlatinumBonusRewards>();
    gift->level = row->level;
    gifts.Add(gift);
  }
  return gifts;
}

void PopupTreasureHunt::ShowGiftsByChestCount() {
  if (auto info = Core::ui()->Open<PopupTHBonusItem>())
    info->SetData(dashboard->bonus, dashboard->mainItemCode + kPieces, dashboard->totalSpin);
}

void PopupTreasureHunt::RenderMainItem() {
  auto row = Table::GetItemByCode(dashboard->mainItemCode);
  SetVisible(mainItem, bool(row));
  if (!row) return;
  auto item = Make<ItemData>();
  item->code = dashboard->mainItemCode;
  item->amount = 1;
  item->level = row->grade + 1;
  mainItem->StopUpdate();
  mainItem->SetData(item);
}

}  // namespace ostravel
