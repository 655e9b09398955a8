// The invitation cards that the player has received, to choose one.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class PopupUseInvite : public BackPopup {
 public:
  Ptr<ListView> lstItem;
  void Start() override;

 private:
  void OnCards(const JSONObject& json);
  void OnSelect();
  void ContinueInKlipAndClose(const JSONObject& json);
};

class NodeInviteItem : public ItemOf<NftItemData> {
 public:
  Ptr<Image> imgItem, imgBackground, imgFrame;
  Ptr<Node> goSelectedFrame;
  Ptr<Text> txtName;
  void Start() override;
  void Render() override;
};

}  // namespace ostravel
