#include "shop/popup_package.h"

#include <algorithm>

#include "engine/data/mapper.h"
#include "net/api_packages.h"
#include "services/common.h"
#include "shop/node_package.h"
#include "shop/package_codes.h"
#include "state/shop_records.h"
#include "ui/reddot.h"

namespace ostravel {

FIELDS(PopupPackage, MainPopup, lstPkgTypes, panels, lstPkgs, imgCostTabs, txtCosts, btnCostTabs)
FIELDS(NodePackageCategory, Item, txtNameOff, txtNameOn, imgSelected, imgType, reddot)

using Kind = Consts::PkgType;

void PopupPackage::Start() {
  Listen("s/pkg/update", &PopupPackage::OnPkgUpdate);
  for (int i = 0; i < btnCostTabs.Count(); ++i) {
    SetText(txtCosts[i], Common::GetI2Text("cost_type_" + std::to_string(i + 2)));
    LightCostTab(i, i == costIdx);
    AddClick(btnCostTabs[i], [this, i] { OnClickCost(i); });
  }
  for (auto& panel : panels) SetVisible(panel, false);
  EveryFixedFrame(Handler(this, &PopupPackage::RefetchExpiredOffers));
  MainPopup::Start();
  Query(
      lstPkgTypes->node(), [] { return APIService::PkgTypeList(); }, &PopupPackage::OnPkgTypeList);
}

// --- tabs

int PopupPackage::Type() const {
  auto tab = lstPkgTypes->selectedItem;
  auto chosen = tab ? tab->GetData<KingdomPkgTypeData>() : nullptr;
  return chosen ? chosen->pkgType : 0;
}

Ptr<ListView> PopupPackage::Shelf() const { return lstPkgs.Get(Type()); }

// Leaves out kinds that this version doesn't know. Temporary ones come first.
void PopupPackage::OnPkgTypeList(const JSONObject& json) {
  pkgTypeList = ReadList<Ref<KingdomPkgTypeData>>(json["pkgTypes"]);
  std::erase_if(pkgTypeList, [this](const auto& one) { return !lstPkgs.Get(one->pkgType); });
  std::stable_sort(pkgTypeList.begin(), pkgTypeList.end(), [](const auto& a, const auto& b) {
    auto key = [](int type) { return type == Kind::limited ? 0 : type; };
    return key(a->pkgType) < key(b->pkgType);
  });
  lstPkgTypes->SetHandler(Handler(this, &PopupPackage::OnPkgTypeSelect));
  lstPkgTypes->Set(pkgTypeList);
  if (!pkgTypeList.empty()) lstPkgTypes->Select(0);
}

void PopupPackage::OnPkgTypeSelect() {
  const int type = Type();
  for (int i = 0; i < panels.Count(); ++i) SetVisible(panels[i], i == type);
  CancelQueries();
  if (Shelf())
    Query(
        Shelf()->node(), [type] { return APIService::PkgList(type); }, &PopupPackage::OnPkgList);
}

// --- packages

void PopupPackage::OnPkgList(const JSONObject& json) {
  pkgList = PackageRow::Read(json);
  ending.IgnorePastEnds();
  if (Type() == Kind::daily)
    RefreshDailyPkgs();
  else
    Shelf()->Renew(pkgList);
}

void PopupPackage::OnPkgUpdate() {
  if (Shelf())
    Query(
        nullptr, [this] { return APIService::PkgList(Type()); }, &PopupPackage::OnPkgList);
}

// Refetches when daily limits start again and new offers begin.
void PopupPackage::RefetchExpiredOffers() {
  for (auto& offer : pkgList)
    if (ending.FiresOnce(offer->expired)) return OnPkgUpdate();
}

void PopupPackage::RefreshDailyPkgs() {
  const int cost = costIdx > 0 ? costIdx + 2 : 2;
  List<Ref<KingdomPkgData>> shown;
  for (auto& offer : pkgList)
    if (offer->package->costCode == cost) shown.Add(offer);
  lstPkgs[Kind::daily]->Renew(shown);
}

void PopupPackage::LightCostTab(int index, bool on) {
  const char* shape = index == 0 ? "01" : index == 4 ? "03" : "02";
  SetImage(imgCostTabs[index],
           Format("Image/bg/bg_event_type{0}_{1}", std::string(shape), on ? "on" : "off"));
  SetColor(imgCostTabs[index], on ? 0xFFFFFF : 0x6C7192);  // darker
  SetTextColor(txtCosts[index], on ? 0xFFFFFF : 0xB2C0C2);
}

void PopupPackage::OnClickCost(int index) {
  preCostIdx = costIdx;
  LightCostTab(costIdx, false);
  costIdx = index;
  LightCostTab(costIdx, true);
  RefreshDailyPkgs();
}

// --- a tab

void NodePackageCategory::Start() { AddClick(node(), &Item::Select); }

void NodePackageCategory::Render() {
  if (!data) return;
  const int type = data->pkgType;
  if (type == Kind::limited) reddot->id = "package_limited";
  if (type == Kind::subscription) reddot->id = "package_subscription";
  reddot->Render();
  SetVisible(imgSelected, selected());
  SetImage(imgType, "Image/packages/ui/img_type_" + std::to_string(type));
  for (auto& name : {txtNameOff, txtNameOn})
    SetText(name, Common::GetI2Text("pkg_type_" + std::to_string(type)));
}

}  // namespace ostravel
