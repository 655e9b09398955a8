// Packages of blue crystals.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class PopupBuyBlueCrystal : public BackPopup {
 public:
  Ptr<ListView> lstPkg;
  List<Ref<KingdomPkgData>> pkgList;

  void Start() override;

 private:
  void OnPkgList(const JSONObject& json);
};

// Packages of crystals by price.
class PanelGoldPackage : public BackPopup {
 public:
  Ptr<ListView> lstPackage;
  void Start() override;
};

class UIGoldPackage0 : public ItemOf<JDGold> {
 public:
  Ptr<Node> btnPurchase;
  Ptr<Text> txtReal, txtCount, txtGold;
  void Start() override;
  void Render() override;

 private:
  void OnClick();
  void Purchase();
};

}  // namespace ostravel
