// An amount to choose, and buttons whose text and colour change.
#pragma once

#include "ui/popup.h"
#include "ui/tabs.h"

namespace ostravel {

// Chooses a whole number from 0 to a maximum, by finger or by the buttons beside the slider. The
// slider can't be moved until its screen knows the maximum.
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
