// The button of a boost below the board, with its number.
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
  void ActivateBoost();  // on a tap
  // The boost was tapped while pieces were falling, and will be used when the board is at rest.
  bool IsQueuedUntilSettled() const { return queued; }
  void SetQueuedUntilSettled(bool on);
  bool NeedsTap() const;  // needs a tap or swap on the board; others act at once

  // The stock is stored on the device.
  static int Count(BoostType type);
  static void Spend(BoostType type);
  // Boosts that change pieces of the board count as used with the first move, and are refunded if
  // the player leaves before.
  static void SpendRefundable(BoostType type, int placedPieces);
  static int PiecesOfRefundableBoost(BoostType type);  // 0 if there is nothing to refund
  static void Refund(BoostType type);
  static void MakeNonRefundable(BoostType type);
  static void SetStocksNotYetSaved(const Json& serverStocks);  // for kinds without a stored stock

 private:
  // The number of pieces that the boost will change on the next board; null for a boost of this
  // board.
  int* NextBoardCount() const;
  bool locked = false, queued = false;
  double tapped = -1;
};

}  // namespace ostravel
