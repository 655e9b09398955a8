#include "ui/controls.h"

#include "engine/ui/template.h"

namespace ostravel {

FIELDS(UISliderControl, UI, btnMinus, btnPlus, bar, slider)
FIELDS(BtnNormal, UI, txtName)
FIELDS(BtnAmount, UI, imgBg, imgOn, txtName)
FIELDS(NodeRewardItem, Item, item, txtAmount)
FIELDS(PopupTestInfo, BackPopup, popupBase, panels)
OPTIONAL(UISliderControl, bar)

void UISliderControl::Wake() { SetEnabled(false); }

void UISliderControl::Start() {
  AddClick(btnMinus, [this] { Change(-1); });
  AddClick(btnPlus, [this] { Change(1); });
}

void UISliderControl::Set(float value, float max) {
  slider->whole = true;
  slider->SetRange(0, max);
  slider->SetValue(value);
  SetEnabled(true);
}

void UISliderControl::SetEnabled(bool flag) {
  slider->interactable = flag;
  for (auto& part : {bar, btnMinus, btnPlus}) SetButtonInteractive(part, flag);
}

void BtnNormal::SetName(const std::string& name, int rgb) {
  SetText(txtName, name);
  SetTextColor(txtName, rgb);
}

void BtnAmount::SetName(const std::string& name, int rgb) {
  SetText(txtName, name);
  SetTextColor(txtName, rgb);
}

void BtnAmount::SetImage(const std::string& color) {
  UI::SetImage(imgBg, "Image/btn/btn80_" + color);
  UI::SetImage(imgOn, "Image/btn/btn80_" + color + "_on");
}

void PopupTestInfo::Start() {
  popupBase->SetChangeTabIdxCB(Handler(this, &PopupTestInfo::ChangeTab));
  OnTab(0);
}

void PopupTestInfo::OnTab(int index) {
  for (int i = 0; i < panels.Count(); i++) SetVisible(panels[i], i == index);
}

}  // namespace ostravel
