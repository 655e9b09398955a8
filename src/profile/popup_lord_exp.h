// Books that teach the lord.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class ListView;

class PopupLordExp : public BackPopup {
 public:
  Ptr<Text> txtLordLevel, txtExp;
  Ptr<Image> imgExp;
  Ptr<ListView> lstView;
  List<Ref<ItemData>> itemList;  // the player's own first

  // The own lord's level, and how far he is on the way to the next; false when there is none.
  static bool ShowLord(const Ptr<Text>& level, const Ptr<Image>& bar, const Ptr<Text>& progress);
  void Start() override;
  void Render() override;

 private:
  void SetItemList();
  void OnItems(const JSONObject& json);
};

}  // namespace ostravel
