// The shop for packages: a tab for each kind, and daily offers by price.
#pragma once

#include "state/expiry.h"
#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class WGReddot;
struct KingdomPkgTypeData;

class PopupPackage : public MainPopup {
 public:
  Ptr<ListView> lstPkgTypes;
  List<Ptr<Node>> panels;       // by the type of their packages
  List<Ptr<ListView>> lstPkgs;  // by type, too
  List<Ptr<Image>> imgCostTabs;
  List<Ptr<Text>> txtCosts;
  List<Ptr<Node>> btnCostTabs;
  int costIdx = 4, preCostIdx = -1;
  List<Ref<KingdomPkgTypeData>> pkgTypeList;
  List<Ref<KingdomPkgData>> pkgList;

  void OnPkgUpdate();  // refetches the open tab
  void Start() override;

 private:
  void OnPkgTypeList(const JSONObject& json);
  void OnPkgTypeSelect();
  void OnPkgList(const JSONObject& json);
  void RefetchExpiredOffers();
  void OnClickCost(int index);
  void LightCostTab(int index, bool on);
  void RefreshDailyPkgs();
  int Type() const;  // of the selected tab; 0 for none
  Ptr<ListView> Shelf() const;
  Expiry ending;  // of the offers in the open tab
};

class NodePackageCategory : public ItemOf<KingdomPkgTypeData> {
 public:
  Ptr<Text> txtNameOff, txtNameOn;
  Ptr<Node> imgSelected;
  Ptr<Image> imgType;
  Ptr<WGReddot> reddot;
  void Start() override;
  void Render() override;
};

}  // namespace ostravel
