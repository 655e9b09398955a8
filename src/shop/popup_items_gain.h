// Shows gained items, or the possible contents of a chest.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class PopupItemsGain : public BackPopup {
 public:
  Ptr<Text> txtTitle, txtMsg;
  Ptr<Node> btnYes, panelMsg;
  Ptr<ListView> lstItems;

  // Shows the items one by one. With a handler, even an empty one, gained resources fly to the main
  // screen's counters when the player confirms.
  void SetItems(const List<Ref<ItemData>>& items, Handler handler = {}, bool gainAnimation = true);
  void ViewItems(const List<Ref<ItemData>>& items, const std::string& message = "");
  void OnConfirm();
  void Start() override;

 private:
  void Show();
  void FitWindow();
  Sequence RevealItems();
  void AddRow(const Ref<ItemData>& item);
  void OnClickTreasure();
  Handler handler;
  List<Ref<ItemData>> items;
  bool revealing = false;
  float height = 0;  // the largest height
};

}  // namespace ostravel
