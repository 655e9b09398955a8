// A dragon's card, as it looks in every list. A tap tells all about the dragon.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeDrago : public ItemOf<DragoData> {
 public:
  Ptr<Image> imgDrago, imgFrame, imgBackground, imgStatus, imgGenesis;
  Ptr<Node> spineStay;
  Ptr<Text> txtUpgrade, txtLv;
  Ptr<Node> goLv, goSelectedFrame, goCancel;
  bool bCancel = false;
  Callback<Ref<DragoData>> cancelCallback;

  void SetCancelCallback(Callback<Ref<DragoData>> callback);  // none takes the button away
  void OnClickCancel() { cancelCallback(data); }
  void SetDragoColor();
  void Tooltip() override;
  void Start() override;
  void Render() override;

 private:
  void ShowCard();
  void DrawCard();
  void ShowStatus();
  std::string card;  // the address of the dragon's picture
  bool came = false;
  int asked = 0;  // how often
};

}  // namespace ostravel
