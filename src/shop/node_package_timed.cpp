// Packages that are available again after a while, and subscriptions.
#include "cards/node_item.h"
#include "engine/data/mapper.h"
#include "net/api_items.h"
#include "net/api_packages.h"
#include "services/common.h"
#include "services/core.h"
#include "services/punctuation.h"
#include "shop/node_package.h"
#include "shop/package_codes.h"
#include "shop/popup_items_gain.h"
#include "shop/popup_payment.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/shop_records.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodePackageLimited, Item, imgTitleBg, txtName, txtTitle, imgMain, goBonus, txtBonusBefore,
       txtBonusAfter, lstItems, txtLimit, txtRenewal, txtRenewalTime, slTime, btnPurchase,
       txtCostBefore, txtCost, btnFree, btnWait, btnSoldOut)
FIELDS(NodePackageSubscription, Item, imgTitle, txtName, imgMain, txtLimit, btnPurchase, btnClaim,
       btnUpdate, btnUnlock, txtCost, goBonus, txtBonus, txtAmount, txtDesc, nodeItem,
       txtDailyAmount)

// --- recurring offers, with a picture for each period

struct NodePackageLimited::Kind {
  const char *asset, *ground, *name;
  int period;  // seconds
};

const NodePackageLimited::Kind& NodePackageLimited::KindOf() const {
  constexpr int kDay = 86400;
  static const Kind kinds[] = {{"80400101", "Image/bg/bg_flag_legend", "monthly_pkg", 30 * kDay},
                               {"80400201", "Image/bg/bg_flag_epic", "weekly_pkg", 7 * kDay},
                               {"80400301", "Image/bg/bg_flag_normal", "free_pkg", kDay},
                               {"", "Image/bg/bg_flag_magic", "daily_pkg", kDay}};
  for (const Kind& kind : kinds)
    if (data->package->asset == kind.asset) return kind;
  return kinds[3];
}

bool NodePackageLimited::IsFree() const { return data && data->package->asset == "80400301"; }

void NodePackageLimited::Start() {
  Listen("/pkg/purchase/confirm", &NodePackageLimited::OnPkgPurchaseConfirm);
  AddClick(btnPurchase, &NodePackageLimited::OnClickPurchase);
  AddClick(btnFree, &NodePackageLimited::OnClickFree);
  SetText(txtRenewal, Common::GetI2Text("Until next update", ""));
  EveryFixedFrame(Handler(this, &NodePackageLimited::RenderTime));
}

void NodePackageLimited::Render() {
  if (!data) return;
  const Kind& kind = KindOf();
  const auto& package = data->package;
  const bool daily = !*kind.asset, there = data->numRemain > 0;
  SetImage(imgTitleBg, kind.ground);
  SetText(txtName, Common::GetI2Text(kind.name));
  SetVisible(txtTitle, daily);
  SetText(txtTitle,
          punctuation::Bracketed(Common::GetI2Text("pkg_" + std::to_string(package->code))));
  SetVisible(txtCostBefore, daily);
  SetText(txtCostBefore, Common::GetI2Text("cost_type_" + std::to_string(package->costCode + 1)));
  ShowPrice(txtCost);
  ShowBanner(imgMain);
  SetVisible(goBonus, HasBonus() && !IsFree());
  SetText(txtBonusAfter, package->bonusRate);
  lstItems->Set(package->items);
  SetVisible(btnPurchase, there && !IsBuying() && !IsFree());
  SetVisible(btnFree, there && IsFree());
  SetVisible(btnWait, there && IsBuying());
  SetVisible(btnSoldOut, !there);
  SetVisible(txtLimit, data->numRemain >= 0);
  SetText(txtLimit, Common::GetI2Text("pkg_remaining_limit", data->numRemain));
  RenderTime();
}

void NodePackageLimited::RenderTime() {
  if (!data) return;
  const int64_t left = Data()->GetRemainSec(data->expired);
  if (left <= 0) return;
  SetText(txtRenewalTime, Common::ConvertSecToTimeString(left));
  slTime->SetValue(float(left) / float(KindOf().period));
}

void NodePackageLimited::OnClickPurchase() {
  if (!IsFree()) PopupPayment::OpenFor(data, data->numRemain > 0);
}

void NodePackageLimited::OnClickFree() {
  if (IsFree())
    Mutate([this] { return APIService::PkgFree(data->_id); }, &NodePackageLimited::OnPkgFree,
           &NodePackageLimited::Refresh);
}

void NodePackageLimited::OnPkgFree() {
  Refresh();
  if (auto popup = Core::ui()->Popup<PopupItemsGain>())
    popup->SetItems(data->package->items, Handler::Detached([] {}));
}

// After a refusal, fewer may be left than shown.
void NodePackageLimited::OnPkgPurchaseConfirm(const JSONObject& json) {
  const Json pkg = json["pkg"];
  if (!data || json["result"].Bool() || pkg["pkgId"].Str() != data->_id || !pkg.Has("numRemain"))
    return;
  data->numRemain = pkg["numRemain"].Int();
  Render();
}

// --- subscriptions, which pay at once and then each day

void NodePackageSubscription::Start() {
  for (auto& button : {btnPurchase, btnUpdate})
    AddClick(button, [this] { PopupPayment::OpenFor(data); });
  AddClick(btnClaim, [this] {
    Mutate([this] { return APIService::PkgSubscriptionClaim(data->_id); },
           &NodePackageSubscription::OnClaimed);
  });
  AddClick(btnUnlock, &NodePackageSubscription::OnClickUnlock);
  EveryFixedFrame(Handler(this, &NodePackageSubscription::RenderTime));
}

void NodePackageSubscription::Render() {
  constexpr int kGreat = 3;  // a price class with a title of its own
  if (!data) return;
  const auto& package = data->package;
  SetActive(package->items.Count() >= 2);
  if (package->items.Count() < 2) return;
  const bool crystals = package->code == Consts::PkgCode::crystal_30days;
  SetImage(imgTitle, package->costCode != kGreat ? "Image/bg/bg_pack_title"
                     : crystals                  ? "Image/bg/bg_vip_title"
                                                 : "Image/bg/bg_product_title");
  ShowBanner(imgMain);
  ShowName(txtName);
  ShowPrice(txtCost);
  SetVisible(goBonus, HasBonus());
  SetText(txtBonus, package->bonusRate);
  SetText(txtAmount, Common::GetI2Text("pkg_gold_instant",
                                       Common::ConvertCommaNumber(package->items[0]->amount)));
  SetText(txtDesc, Common::GetI2Text("pkg_desc_" + std::to_string(package->code)));
  nodeItem->ShowWithoutAmount(package->items[1]->code);
  SetText(txtDailyAmount,
          Common::GetI2Text("desc_subscription", Common::ConvertCommaNumber(DailyPart()->amount)));
  if (data->numRemain != 0) {
    SetText(txtLimit, Common::GetI2Text("Validity period", package->duration));
    SetTextColor(txtLimit, 0xFFFFFF);
  }
  ran = false;
  RenderTime();
}

void NodePackageSubscription::RenderTime() {
  if (!data) return;
  const int64_t left = Data()->GetRemainSec(data->nextUpdate);
  const bool running = left >= 1, claimable = running && !data->todayClaimed;
  if (std::exchange(ran, running) && !running) Refresh();  // the next day's part is ready
  if (running) {
    SetText(txtLimit, Common::GetI2Text("Until next update", Common::ConvertSecToTimeString(left)));
    SetTextColor(txtLimit, 0x00FF00);
  }
  auto copy = Data()->GetItemData(data->package->packageItemCode);
  const bool held = copy && copy->amount > 0;
  SetVisible(btnClaim, claimable);
  SetVisible(btnUnlock, !claimable && held);
  SetVisible(btnUpdate, !claimable && !held && running);
  SetVisible(btnPurchase, !held && !running);
}

void NodePackageSubscription::OnClaimed(const JSONObject& json) {
  auto gains = ReadList<Ref<ItemData>>(json["items"]);  // also for missed days
  if (auto part = gains.empty() ? DailyPart() : nullptr) gains.Add(part);
  if (auto popup = gains.empty() ? nullptr : Core::ui()->Popup<PopupItemsGain>())
    popup->SetItems(gains);
}

// The item that the package pays each day.
Ref<ItemData> NodePackageSubscription::DailyPart() const {
  const auto& package = data->package;
  if (package->items.Count() < 2) return nullptr;
  auto part = Make<ItemData>();
  part->code = package->items[1]->code;
  part->amount = package->duration > 0 ? package->items[1]->amount / package->duration : 0;
  return part;
}

void NodePackageSubscription::OnClickUnlock() {
  AskPlayer("", Common::GetI2Text("info_unlock_package"), Handler(this, [this] {
              Mutate([this] { return APIService::ItemUse(data->package->packageItemCode, 1); },
                     &NodePackageSubscription::Refresh, &NodePackageSubscription::Refresh);
            }));
}

}  // namespace ostravel
