#include "shop/popup_buy_blue_crystal.h"

#include "net/api_packages.h"
#include "services/core.h"
#include "shop/node_package.h"
#include "shop/package_codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupBuyBlueCrystal, BackPopup, lstPkg)
FIELDS(PanelGoldPackage, BackPopup, lstPackage)
FIELDS(UIGoldPackage0, Item, btnPurchase, txtReal, txtCount, txtGold)

void PopupBuyBlueCrystal::Start() {
  Query(
      lstPkg->node(), [] { return APIService::PkgList(Consts::PkgType::blueCrystal); },
      &PopupBuyBlueCrystal::OnPkgList);
}

void PopupBuyBlueCrystal::OnPkgList(const JSONObject& json) {
  pkgList = PackageRow::Read(json);
  lstPkg->Set(pkgList);
}

void PanelGoldPackage::Start() {
  lstPackage->SetHandler({});
  lstPackage->Set(Table::instance->gold);
}

void UIGoldPackage0::Start() { AddClick(btnPurchase, &UIGoldPackage0::OnClick); }

void UIGoldPackage0::Render() {
  SetText(txtReal, "$" + std::to_string(data->price));
  SetText(txtGold, std::to_string(data->amount));
  SetText(txtCount, "Buy");
}

void UIGoldPackage0::OnClick() {
  AskPlayer("BUY CRYSTAL", "Confirm for buy crystal", Handler(this, &UIGoldPackage0::Purchase));
}

// Reduces the shown number only; the next reply replaces it.
void UIGoldPackage0::Purchase() {
  Data()->kingdom->crystal += data->amount;
  KingdomData::OnChanged();
}

}  // namespace ostravel
