// Troops that go on a march: a cell that tells how many, and a row that asks how many.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

// Shows how many of a kind are chosen, and nothing when none is. Lists from which nothing is chosen
// mark all troops as chosen first.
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

// Troops of somebody else tell what they are by themselves: the player's bonuses aren't theirs.
void MarkAsOthers(const Ptr<ListView>& troops);

// Chooses from the troops at home, by slider or number. The owner of the list hears every change.
class NodeMarchTroopsAmount : public ItemOf<TroopsData> {
 public:
  static int remain;  // how many more the march takes, for all rows together; never below 0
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
  void Choose(int64_t amount);
  bool drawing = false;
};

}  // namespace ostravel
