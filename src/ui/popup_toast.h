// Messages that disappear by themselves. Up to three are shown.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupToast : public Over, public GlobalMessage {
 public:
  Ptr<Text> txtMessage;
  Ptr<Image> imgIcon;
  void SetInfo(const std::string& message, const std::string& iconPath = "");
  void Render() override;
  void Wake() override;
  void Start() override;
  void OnDestroy() override;

 private:
  void OnAddToast();  // moves down for a newer message
  static void RepositionAll();
  Sequence Fade();
  std::string message;
  Ref<Sprite> sprIcon;
  bool isHide = false;
  int step = 1;
  float fAlpha = 1, scaleAmount = 0.1f;
  float home = 0;  // top position of the newest one
};

class PopupError : public PopupToast {};

}  // namespace ostravel
