// Messages that pass. Up to three stand above each other.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupToast : public Over {
 public:
  Ptr<Text> txtMessage;
  Ptr<Image> imgIcon;
  void SetInfo(const std::string& message, const std::string& iconPath = "");
};

class PopupError : public PopupToast {};

}  // namespace ostravel
