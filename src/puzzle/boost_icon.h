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
  // The player tapped the boost while pieces fell: it is used when the board rests.
  bool Waits() const { return waits; }
  void SetWaiting(bool on);
  bool NeedsTap() const;  // waits for a tap or swap on the board; other boosts act at once

  // What the player has is counted on the device.
  static int Count(BoostType type);
  static void Spend(BoostType type);
  // One that changes pieces of the board is used with the first blow, and can be taken back until
  // then. Returns the number of its pieces, or 0.
  static void Place(BoostType type, int pieces);
  static int TakeBack(BoostType type);
  static void Use(BoostType type);
  static void TakeStock(const Json& stock);  // of kinds that were never counted

 private:
  // How many pieces of the next board the boost will change; none for a boost of this board.
  int* ForNextBoard() const;
  bool locked = false, waits = false;
  double tapped = -1;
};

}  // namespace ostravel
