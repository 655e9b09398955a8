// Packages that also pay KLAY.
#pragma once

#include "shop/node_package.h"

namespace ostravel {

struct KlaytnDashboard;

class panelKlaytnPackage : public UI {
 public:
  Ptr<Node> goMain;
  Ptr<Text> txtPeriod;
  Ptr<ListView> lstPackage;
  Ref<KlaytnDashboard> klaytnDashboard;

  void Wake() override;
  void Enabled() override;
  void Render() override;

 private:
  void OnCampaign(const JSONObject& json);
};

class NodeKlaytnPackage : public PackageRow {
 public:
  Ptr<Text> txtName, txtLimit, txtKlay, txtCost;
  Ptr<Image> imgMain;
  Ptr<ListView> lstItems;
  Ptr<Node> btnPurchase, btnWait;

  void Start() override;
  void Render() override;

 private:
  void ShowLimit();
};

}  // namespace ostravel
