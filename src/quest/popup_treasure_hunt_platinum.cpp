#include "quest/popup_treasure_hunt_platinum.h"

#include "quest/popup_th_items.h"
#include "services/common.h"
#include "services/core.h"
#include "shop/popup_buy_blue_crystal.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupTreasureHuntPlatinum, TreasureHunt, txtBlueCrystal, btnBuyBlueCrystal)

void PopupTreasureHuntPlatinum::Start() {
  AddPopup<PopupBuyBlueCrystal>(btnBuyBlueCrystal);
  Listen("s/item/update", &PopupTreasureHuntPlatinum::OnItemUpdate);
  TreasureHunt::Start();
}

// The player may buy crystals meanwhile.
void PopupTreasureHuntPlatinum::OnItemUpdate() {
  auto item = Data()->updateItem->item;
  if (item->code != Consts::ItemCode::blue_crystal) return;
  for (auto& board : {dashboard, nextDashboard})
    if (board) board->blueCrystal = item->amount;
  RenderCrystalBalanceLater();
}

void PopupTreasureHuntPlatinum::OfferCrystals() {
  AskPlayer("", Common::GetI2Text("error_insufficient_blue_crystal"),
            Handler::Detached([] { Core::ui()->Open<PopupBuyBlueCrystal>(); }));
}

void PopupTreasureHuntPlatinum::ShowGiftsByChestCount() {
  if (auto info = Core::ui()->Open<PopupTHBonusItem>())
    info->SetData(dashboard->bonus, dashboard->bonusRewards, dashboard->totalSpin);
}

}  // namespace ostravel
