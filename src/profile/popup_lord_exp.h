// Books that give the lord experience.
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

  // Shows the lord's level and progress. False if they aren't known.
  static bool ShowLordLevel(const Ptr<Text>& level, const Ptr<Image>& bar,
                            const Ptr<Text>& progress);
  void Start() override;
  void Render() override;

 private:
  void SetItemList();
};

}  // namespace ostravel
