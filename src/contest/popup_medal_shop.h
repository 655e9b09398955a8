// The shop of a shrine, where its holders pay with medals.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class NodeItem;

class PopupMedalShop : public BackPopup {
 public:
  Ptr<ListView> lstItems;
  Ptr<Text> txtMedal;
  std::string foId;  // id of the shrine
  List<Ref<MedalShopItemData>> data;
  int medal = 0;
  bool owner = false;

  void SetInfo(const std::string& id) { foId = id; }
  void Buy(int code);
  void Start() override;
  void Render() override;

 private:
  void OnList(const JSONObject& json);
  void ShowOffers(const JSONObject& json);
};

class NodeMedalShopItem : public ItemOf<MedalShopItemData> {
 public:
  Ptr<NodeItem> nodeItem;
  Ptr<Node> btnBuy, goSoldOut;
  Ptr<Text> txtCost, txtAmount, txtMultiUse, txtButon;
  Ptr<Image> imgSale, imgCost;
  void Start() override;
  void Render() override;

 private:
  void OnClickBuy();
};

}  // namespace ostravel
