// A boost below the board: how many the player has, and whether one is armed.
#pragma once

#include "puzzle/kinds.h"
#include "ui/ui.h"

namespace ostravel {

class BoostIcon : public UI {
 public:
  BoostType type = BoostType::None;
  Ptr<Image> imgIcon;
  Ptr<Node> imgCheck, objLock;
  Ptr<Text> txtCount;

  void Start() override;
  void Enabled() override { Render(); }
  void Render() override;
  void LockBoost();
  void UnLockBoost();
  void Check(bool on);
  void ActivateBoost();  // the tap
  // Ticked while pieces fell: it is taken when the board rests.
  bool Waits() const { return waits; }
  void SetWaiting(bool on);
  bool NeedsTap() const;  // or a swap; the others act at once

  // What the player has is counted on the device.
  static int Count(BoostType type);
  static void Spend(BoostType type);
  static void TakeStock(const Json& stock);  // of kinds that were never counted

 private:
  int* ForNextBoard() const;  // how many pieces it will change; none of a boost for this board
  bool locked = false, waits = false;
  double tapped = -1;
};

}  // namespace ostravel
