// A slider for an amount, and buttons with changing text and colour.
#pragma once

#include "ui/popup.h"
#include "ui/tabs.h"

namespace ostravel {

// Selects a whole number from 0 to a maximum, with a slider and buttons beside it. The slider is
// disabled until the maximum is set.
class UISliderControl : public UI {
 public:
  Ptr<Node> btnMinus, btnPlus, bar;
  Ptr<Slider> slider;

  void Set(float value, float max);
  void SetHandler(Callback<float> handler) { slider->OnChange.Add(std::move(handler)); }
  void SetEnabled(bool flag);
  void Change(int delta) { slider->SetValue(slider->value() + float(delta)); }
  int Value() const { return int(slider->value()); }

  void Wake() override;
  void Start() override;
};

class BtnNormal : public UI {
 public:
  Ptr<Text> txtName;
  void SetName(const std::string& name, int rgb);
};

class BtnAmount : public UI {
 public:
  Ptr<Image> imgBg, imgOn;
  Ptr<Text> txtName;
  void SetName(const std::string& name, int rgb);
  void SetImage(const std::string& color);  // "green", "blue" and the other colours of buttons
};

class NodeRewardItem : public Item {
 public:
  Ptr<Item> item;
  Ptr<Text> txtAmount;
};

// Pages of information with a tab for each.
class PopupTestInfo : public BackPopup {
 public:
  Ptr<PopupBase> popupBase;
  List<Ptr<Node>> panels;
  void OnTab(int index);
  void ChangeTab() { OnTab(popupBase->GetSelectTabIdx()); }
  void Start() override;
};

}  // namespace ostravel
