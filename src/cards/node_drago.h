// A dragon's card, used in all lists. A tap opens its details.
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

  void SetCancelCallback(Callback<Ref<DragoData>> callback);  // null removes the button
  void OnClickCancel() { cancelCallback(data); }
  void SetDragoColor();
  void Tooltip() override;
  void Start() override;
  void Render() override;

 private:
  void LoadPictureIfChanged();
  void LoadPictureWithRetries();
  void ShowStatus();
  std::string pictureUrl;  // address of the picture
  bool came = false;
  int asked = 0;  // number of attempts
};

}  // namespace ostravel
