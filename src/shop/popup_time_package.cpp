#include "shop/popup_time_package.h"

#include "engine/ui/layout.h"
#include "services/common.h"
#include "shop/package_codes.h"
#include "shop/popup_payment.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/shop_records.h"
#include "state/shop_state.h"

namespace ostravel {

FIELDS(PopupTimePackage, BackPopup, imgMain, txtRemaining, txtName, txtDesc, txtBonus, txtCrystal,
       txtRemainTime, txtCost, btnPurchase, goPlus, goBonus, lstItems, lstSpecial)

namespace {

const std::string kBanner = "Image/packages/banner/img_";

}  // namespace

void PopupTimePackage::Start() {
  Listen("s/pkg/update", &PopupTimePackage::OnPkgUpdate);
  AddClick(btnPurchase, &PopupTimePackage::OnClickPurchase);
  EveryFixedFrame(Handler(this, &PopupTimePackage::RenderTime));
}

void PopupTimePackage::SetInfo(const Ref<KingdomPkgData>& offer) {
  data = offer;
  Render();
}

void PopupTimePackage::Render() {
  if (!data) return;
  auto package = data->package;
  std::string code = std::to_string(package->code);
  SetVisible(txtRemaining, data->salesAvail > 0);
  SetText(txtRemaining,
          Common::GetI2Text("pkg_remaining", Common::ConvertCommaNumber(data->salesAvail)));
  bool ownBanner = package->code == Consts::PkgCode::anniversary_3;
  SetImage(imgMain, kBanner + (ownBanner ? code : package->asset));
  SetText(txtName, Common::GetI2Text("pkg_" + code));
  SetText(txtDesc, Common::GetI2Text("pkg_desc_" + code,
                                     data->totalInventory > 0
                                         ? Common::ConvertCommaNumber(data->totalInventory)
                                         : std::string()));
  SetText(txtBonus, package->bonusRate);
  SetVisible(goBonus, !package->bonusRate.empty() && package->bonusRate != "100%");
  SetText(txtCost, Common::GetI2Text("cost_type_" + std::to_string(package->costCode)));
  ShowItems();
  RenderTime();
}

void PopupTimePackage::ShowItems() {
  auto package = data->package;
  const int special = package->spItem ? package->spItem->code : 0;
  SetText(txtCrystal,
          Common::ConvertCommaNumber(package->items.empty() ? 0 : package->items[0]->amount));
  List<Ref<ItemData>> items, extra;
  for (auto& item : package->items)
    if (item->code != Consts::ItemCode::crystal && item->code != Consts::ItemCode::blue_crystal &&
        item->code != special)
      items.Add(item);
  if (special != 0) extra.Add(package->spItem);
  lstItems->Set(items);
  constexpr float kCell = 104, kGap = 10;
  int across = std::clamp(items.Count(), 1, 4);
  lstItems->node()->GetOrAdd<LayoutItem>()->preferred.x = float(across) * (kCell + kGap) - kGap;
  lstItems->node()->parent()->Get<Row>()->MarkDirty();
  lstSpecial->Set(extra);
  SetVisible(goPlus, special != 0);
  SetVisible(lstSpecial, special != 0);
}

void PopupTimePackage::RenderTime() {
  if (!data) return;
  int64_t left = Data()->GetRemainSec(data->expired);
  if (left <= 0) return Hide();
  SetText(txtRemainTime, Common::ConvertSecToTimeString(left));
}

void PopupTimePackage::OnClickPurchase() { PopupPayment::OpenFor(data, data->salesAvail > 0); }

// Closes if the offer is sold out or was removed.
void PopupTimePackage::OnPkgUpdate(const std::string&, const JSONObject&) {
  for (auto& offer : SessionState<ShopState>()->popupPkgs)
    if (data && offer->package->code == data->package->code) return;
  Hide();
}

}  // namespace ostravel
