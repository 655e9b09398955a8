// The king sets the council's share of the shrines' medals.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupChangeTaxRate : public BackPopup {
 public:
  static constexpr int min = 10, max = 50;  // in percent
  Ptr<Input> inputField;
  Ptr<Node> btnMinus, btnPlus, btnConfirm;
  Ptr<Text> txtValue;
  int exchangeValue = 0;

  void Start() override;
  void Render() override;

 private:
  void SetRate(int64_t value);
  void ChangeTaxRateAndClose();
  void OnChanged();
};

}  // namespace ostravel
