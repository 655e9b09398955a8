// An offer for a limited time: contents, price and remaining time.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class PopupTimePackage : public BackPopup {
 public:
  Ptr<Image> imgMain;
  Ptr<Text> txtRemaining, txtName, txtDesc, txtBonus, txtCrystal, txtRemainTime, txtCost;
  Ptr<Node> btnPurchase, goPlus, goBonus;
  Ptr<ListView> lstItems, lstSpecial;
  Ref<KingdomPkgData> data;

  void SetInfo(const Ref<KingdomPkgData>& offer);
  void Start() override;
  void Render() override;

 private:
  void ShowItems();
  void RenderTime();
  void OnClickPurchase();
  void OnPkgUpdate(const std::string&, const JSONObject&);
};

}  // namespace ostravel
