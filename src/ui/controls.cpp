#include "ui/controls.h"

#include "engine/ui/template.h"

namespace ostravel {

FIELDS(BtnNormal, UI, txtName)
FIELDS(BtnAmount, UI, imgBg, imgOn)

void BtnNormal::SetName(const std::string& name, int rgb) {
  SetText(txtName, name);
  SetTextColor(txtName, rgb);
}

void BtnAmount::SetImage(const std::string& color) {
  UI::SetImage(imgBg, "Image/btn/btn80_" + color);
  UI::SetImage(imgOn, "Image/btn/btn80_" + color + "_on");
}

}  // namespace ostravel
