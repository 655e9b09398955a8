// An amount to choose, and buttons whose text and colour change.
#pragma once

#include "ui/popup.h"
#include "ui/tabs.h"

namespace ostravel {

class BtnNormal : public UI {
 public:
  Ptr<Text> txtName;
  void SetName(const std::string& name, int rgb);
};

class BtnAmount : public UI {
 public:
  Ptr<Image> imgBg, imgOn;
  void SetImage(const std::string& color);  // "green", "blue" and the other colours of buttons
};

}  // namespace ostravel
