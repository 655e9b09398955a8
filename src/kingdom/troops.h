// Cells and rows for troops, and the dialog to dismiss them.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class NodeTroop : public UI {
 public:
  Ptr<Image> imgBg;
  Ptr<Node> imgSelectBg;
  Ptr<Image> imgTroop, imgFrame;
  Ptr<Node> objImgLock;
  Ptr<Text> txtValue;  // small cells have neither this text nor a frame
  Ptr<Node> imgUpgrade;
  bool mLock = false;
  int mTroopCode = 0, mTroopAmount = 0;
  bool promote = false;

  static constexpr int kOwn = -1;  // the number that the kingdom has
  void SetInfo(int troopCode, int troopAmount, bool bPromote);
  void SetSelect(bool bSelect);
  void Lock(bool bLock);
  void Render() override;
};

class NodeInfoTroops : public ItemOf<TroopsData> {
 public:
  Ptr<Image> imgIcon;
  Ptr<Text> txtName, txtValue;
  void Render() override;
};

class UITroop : public ItemOf<TroopsData> {
 public:
  Ptr<Text> txtAmount;
  Ptr<Image> imgTroop;
  bool Filter(const std::any&) override;
  void Render() override;
};

class PopupDismissTroops : public BackPopup {
 public:
  Ptr<NodeTroop> nodeTroop;
  Ptr<Input> inputField;
  Ptr<Slider> slider;
  Ptr<Node> btnMinus, btnPlus, btnDismiss;
  Ref<TroopsData> troopData;
  int mTroopValue = 0;

  void SetInfo(const Ref<TroopsData>& data);
  void Start() override;
  void Render() override;

 private:
  void SetAmount(int64_t amount);
  void OnChangeSliderValue(float share);
  void StepAmountBy5Percent(int direction);
  void UpdateOwnedAmount(const JSONObject& json);
  void OnClickDismiss();
  void OnTroopsDismiss();
};

}  // namespace ostravel
