#include "shop/node_package.h"

#include <algorithm>

#include "engine/data/mapper.h"
#include "services/common.h"
#include "services/core.h"
#include "shop/package_codes.h"
#include "shop/popup_package.h"
#include "shop/popup_payment.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodePackage, Item, lstItems, txtName, imgTitle, imgMain, txtLimit, btnPurchase, txtCost,
       goBonus, txtBonus, btnWait, imgEvent)
FIELDS(NodePackageVIP, Item, lstItems, txtName, imgTitle, imgMain, txtLimit, btnPurchase, btnLock,
       txtCost, goBonus, txtBonus, txtLock, btnSoldOut, btnWait)
FIELDS(NodePackageCrystal, Item, imgMain, txtCrystal, btnPurchase, txtCost, goBonus, txtBonus)
FIELDS(NodePackageItem, Item, txtName, txtAmount, imgItem, imgBG)
FIELDS(NodePackageInfo, Item, txtItemName, txtAmount)

using Kind = Consts::PkgType;

// --- shared by all offers

List<Ref<KingdomPkgData>> PackageRow::Read(const JSONObject& json) {
  auto offers = ReadList<Ref<KingdomPkgData>>(json["pkgs"]);
  std::erase_if(offers, [](const auto& offer) { return !offer || !offer->package; });
  std::stable_sort(offers.begin(), offers.end(), [](const auto& a, const auto& b) {
    return a->package->sort < b->package->sort;
  });
  return offers;
}

void PackageRow::SetData(const Ref<Record>& record) {
  data = record.As<KingdomPkgData>();
  data->draw = Handler(this, [this] { Render(); });
  Render();
}

void PackageRow::ShowBanner(const Ptr<Image>& banner) {
  SetImage(banner, "Image/packages/banner/img_" + data->package->asset);
}

void PackageRow::ShowName(const Ptr<Text>& name) {
  SetText(name, Common::GetI2Text("pkg_" + std::to_string(data->package->code)));
}

void PackageRow::ShowPrice(const Ptr<Text>& price) {
  SetText(price, Common::GetI2Text("cost_type_" + std::to_string(data->package->costCode)));
}

void PackageRow::Refresh() {
  if (auto shop = Core::ui()->Get<PopupPackage>()) shop->OnPkgUpdate();
}

bool PackageRow::HasBonus() const { return data->package->bonusRate != "100%"; }
bool PackageRow::IsBuying() const { return data->status != Consts::KingdomPackageStatus::normal; }

// --- the usual package

void NodePackage::Start() {
  AddClick(btnPurchase, [this] { PopupPayment::OpenFor(data, data->numRemain > 0); });
}

void NodePackage::Render() {
  if (!data) return;
  ShowTitle();
  ShowBanner(imgMain);
  ShowName(txtName);
  ShowPrice(txtCost);
  SetVisible(goBonus, HasBonus());
  SetText(txtBonus, data->package->bonusRate);
  SetVisible(btnPurchase, data->numRemain != 0 && !IsBuying());
  SetVisible(btnWait, data->numRemain != 0 && IsBuying());
  lstItems->Set(data->package->items);
  ShowLimit();
}

void NodePackage::ShowTitle() {
  const int tag = data->package->tag, type = data->package->type;
  const char* ground = nullptr;
  if (tag == 1 || (tag == 0 && type == Kind::premium))
    ground = "Image/bg/bg_premium_title";
  else if (tag == 0 && (type == Kind::daily || type == Kind::subscription))
    ground = "Image/bg/bg_treasure_title";
  else if (tag == 0 && type == Kind::vip)
    ground = "Image/bg/bg_vip_title";
  if (ground) SetImage(imgTitle, ground);
  if (tag == 0 || tag == 1) SetVisible(imgEvent, tag == 1);
}

// Shows how many the player can still buy. Below 0 there is no limit.
void NodePackage::ShowLimit() {
  const int left = data->numRemain;
  SetVisible(txtLimit, left >= 0);
  if (left == 0)
    SetText(txtLimit, Common::GetI2Text("Sold Out"));
  else if (data->package->limitDaily > 0)
    SetText(txtLimit, Common::GetI2Text("pkg_remaining_limit", left));
  else if (data->package->limit > 0)
    SetText(txtLimit, Common::GetI2Text("pkg_lifetime_limit", left));
}

// --- for a VIP level

void NodePackageVIP::Start() {
  AddClick(btnPurchase, [this] { PopupPayment::OpenFor(data, data->numRemain > 0); });
}

void NodePackageVIP::Render() {
  if (!data) return;
  auto vip = Data()->kingdom->vip;
  const int level = data->package->code % 100, left = data->numRemain;
  const bool locked = !vip || vip->level < level;
  SetVisible(btnLock, locked);
  SetText(txtLock, Common::GetI2Text("need_vip_level", level));
  SetVisible(btnWait, !locked && IsBuying());
  SetVisible(btnPurchase, !locked && !IsBuying() && left > 0);
  SetVisible(btnSoldOut, !locked && !IsBuying() && left <= 0);
  SetVisible(goBonus, HasBonus());
  SetText(txtBonus, Common::GetI2Text("SPECIAL PRICE"));
  ShowBanner(imgMain);
  ShowName(txtName);
  ShowPrice(txtCost);
  lstItems->Set(data->package->items);
  SetVisible(txtLimit, left >= 0);
  const char* text = data->package->limitDaily == 1 ? "pkg_remaining_limit" : "pkg_lifetime_limit";
  SetText(txtLimit, left > 0 ? Common::GetI2Text(text, left) : "");
}

// --- crystals

void NodePackageCrystal::Start() {
  AddClick(btnPurchase, [this] { PopupPayment::OpenFor(data); });
}

void NodePackageCrystal::Render() {
  if (!data) return;
  ShowBanner(imgMain);
  const bool blue = data->package->type == Kind::blueCrystal;
  SetText(txtCrystal, Common::GetI2Text(blue ? "blue_crystals" : "pkg_gold_instant",
                                        Common::ConvertCommaNumber(data->package->crystal2)));
  ShowPrice(txtCost);
}

// --- contents

void NodePackageItem::Start() { AddClick(node(), &Item::Select); }

void NodePackageItem::Render() {
  if (!data) return;
  const bool crystals = data->code == Consts::ItemCode::crystal;
  const std::string amount = Common::ConvertCommaNumber(data->amount);
  SetImage(imgBG, crystals ? "Image/bg/bg_color_gray" : "Image/bg/bg_color_dark");
  for (const auto& text : {txtName, txtAmount}) SetTextColor(text, crystals ? 0x000000 : 0xFFFFFF);
  SetText(txtName, crystals ? "" : Common::GetI2Text("item_" + std::to_string(data->code)));
  SetText(txtAmount, crystals ? Common::GetI2Text("pkg_gold_instant", amount) : "x" + amount);
  if (crystals)
    SetImage(imgItem, "Image/packages/ui/img_type_9");
  else
    SetImage(imgItem, Core::res()->GetItemIcon(data->code));
}

void NodePackageItem::Tooltip() {
  if (auto row = data ? Table::GetItemByCode(data->code) : nullptr)
    Core::ui()->TooltipDesc(node(), Core::res()->GetItemName(row), Core::res()->GetItemDesc(row));
}

void NodePackageInfo::SetData(const Ref<Record>& record) {
  item = record.As<ItemData>();
  Render();
}

Ref<Record> NodePackageInfo::GetData() const { return item; }

void NodePackageInfo::Render() {
  if (!item) return;
  SetText(txtItemName, Common::GetI2Text("item_" + std::to_string(item->code)));
  SetText(txtAmount, "x " + Common::ConvertCommaNumber(item->amount));
}

}  // namespace ostravel
