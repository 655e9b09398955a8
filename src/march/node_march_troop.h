// A cell for selected troops, and a row to select some.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

// Shows the selected number of a kind, or nothing for 0. Lists without a selection select all
// troops first.
class NodeMarchTroop : public ItemOf<TroopsData> {
 public:
  Ptr<Text> txtAmount;
  Ptr<Image> imgTroopFrame, imgTroopBG;
  Ptr<Node> goSelected;
  Ptr<Image> imgTroop;
  Ptr<Node> btnDismiss;
  bool isMail = false;

  void SetIsMail(bool mail) { isMail = mail; }
  void ViewBtnDismiss() { SetVisible(btnDismiss, true); }
  void Tooltip() override;
  void Start() override;
  void Render() override;

 private:
  void OnClickDismiss();
};

// For troops of other players, which the player's own bonuses don't strengthen.
void HideOwnBonusesInTooltips(const Ptr<ListView>& troops);

// Selects some of the troops at home, with a slider or a number. The owner of the list is notified
// of every change.
class NodeMarchTroopsAmount : public ItemOf<TroopsData> {
 public:
  static int remain;  // how many more the march can take, for all rows together; never below 0
  Ptr<Text> txtTotal;
  Ptr<Input> inputField;
  Ptr<Image> imgTroopFrame, imgTroopBG;
  Ptr<Node> goSelected;
  Ptr<Image> imgTroop;
  Ptr<Slider> slider;

  void OnChange(float value);
  void Start() override;
  void Render() override;

 private:
  void SetAmountToSend(int64_t amount);
  bool drawing = false;
};

}  // namespace ostravel
