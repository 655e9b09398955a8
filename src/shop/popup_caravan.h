// The caravan, which has new offers every few hours.
#pragma once

#include "kingdom/focus_popup.h"
#include "ui/list_view.h"

namespace ostravel {

class NodeItem;
struct CaravanData;
struct CaravanItemData;

class PopupCaravan : public KingdomFocusPopup {
 public:
  Ptr<ListView> lstItems;
  Ptr<Slider> barNextCaravan;
  Ptr<Text> txtNextCaravan;
  Ptr<Node> goMain;
  Ref<CaravanData> data;

  void Buy(const Ref<CaravanItemData>& offer);
  void SetInfo(int positionCode) override;
  void Start() override;
  void Render() override;

 private:
  void UpdateTime();
  void OnCaravanList(const JSONObject& json);
};

class NodeCaravanItem : public ItemOf<CaravanItemData> {
 public:
  Ptr<NodeItem> nodeItem;
  Ptr<Image> imgSale;
  Ptr<Node> btnBuy, goSoldOut;
  Ptr<Text> txtCost;
  Ptr<Image> imgCost;

  void Start() override;
  void Render() override;

 private:
  void OnClickBuy();
};

}  // namespace ostravel
