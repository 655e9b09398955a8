#include "shop/node_popup_package_icon.h"

#include "net/api_packages.h"
#include "quest/popup_treasure_hunt.h"
#include "quest/popup_treasure_hunt_platinum.h"
#include "services/common.h"
#include "services/core.h"
#include "shop/package_codes.h"
#include "shop/popup_package.h"
#include "shop/popup_time_package.h"
#include "state/data_manager.h"
#include "state/shop_records.h"
#include "state/shop_state.h"
#include "ui/obj_spine_ani.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodePopupPackageIcon, Item, ani, txtTime, goTime, goNews)

using Code = Consts::PkgCode;
using Type = Consts::PkgType;

namespace {

// Whether the total number in the game is limited.
bool IsLimitedEdition(int code) {
  return code == Code::blackFriday || code == Code::valentines_day ||
         code == Code::aegisProtection || code == Code::aegisProtection_2;
}

}  // namespace

void NodePopupPackageIcon::Start() {
  Listen("s/pkg/update", &NodePopupPackageIcon::OnPkgUpdate);
  AddClick(node(), &NodePopupPackageIcon::OnSelect);
  EveryFixedFrame(Handler(this, &NodePopupPackageIcon::RenderTime));
}

void NodePopupPackageIcon::Render() {
  SetVisible(goNews, !IsTimed(*data));
  ani->SetSpine("pkg", "btn_" + data->package->asset, true);
  ani->PlayAnimation("animation", true);
  RenderTime();
}

bool NodePopupPackageIcon::IsTimed(const KingdomPkgData& offer) {
  return offer.package->type == Type::popup || offer.package->type == Type::treasureHunt;
}

void NodePopupPackageIcon::RenderTime() {
  if (!data) return;
  SetVisible(goTime, IsTimed(*data));
  if (!IsTimed(*data)) return;
  int64_t left = Data()->GetRemainSec(data->expired);
  if (left > 0) return SetText(txtTime, Common::ConvertSecToTimeString6(left));
  SessionState<ShopState>()->RemovePopupPkg(data);
  data = nullptr;
  node()->Destroy();
}

void NodePopupPackageIcon::OnSelect() {
  if (!data) return;
  int code = data->package->code, type = data->package->type;
  if (type == Type::popup && IsLimitedEdition(code)) {
    return Query(
        node(), [code] { return APIService::PkgRemains(code); },
        &NodePopupPackageIcon::OnPkgRemains, &NodePopupPackageIcon::OnPkgRemains, 1);
  }
  if (type == Type::popup)
    OpenOffer();
  else if (type != Type::treasureHunt)
    Core::ui()->Open<PopupPackage>();
  else if (code == Code::treasureHunt_platinum)
    Core::ui()->Open<PopupTreasureHuntPlatinum>();
  else
    Core::ui()->Open<PopupTreasureHunt>();
}

// Opens the offer, whatever the reply is: the server checks the purchase anyway.
void NodePopupPackageIcon::OnPkgRemains(const JSONObject& json) {
  if (!data) return;
  if (json["pkgCode"].Int() == data->package->code) {
    data->totalInventory = json["totalInventory"].Int();
    data->salesAvail = json["salesAvail"].Int();
  }
  if (FindAllActive<Popup>().empty())
    OpenOffer();  // otherwise the player has opened another window
}

void NodePopupPackageIcon::OpenOffer() {
  if (auto popup = Core::ui()->Open<PopupTimePackage>()) popup->SetInfo(data);
}

// Hides an offer that the server has removed.
void NodePopupPackageIcon::OnPkgUpdate(const std::string&, const JSONObject&) {
  if (!data || !IsTimed(*data)) return;
  for (auto& offer : SessionState<ShopState>()->popupPkgs)
    if (offer->package->code == data->package->code) return;
  data = nullptr;
  node()->Destroy();
}

}  // namespace ostravel
