// Asks before tokens leave the game for the player's own wallet.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupExchange : public BackPopup {
 public:
  Ptr<Text> txtTitle, txtReslut, txtContent;
  Ptr<Image> imgTarget, imgArrow, imgResult;
  Ptr<Node> btnYes, btnNo;
  Handler handler;

  // OSVA to Ethereum, or wrapped to Polygon, or else DOV that arrive as ZOD.
  void SetData(double amount, const std::string& publicKey, Handler yes, bool osva, bool wosva);
  void Start() override;
};

}  // namespace ostravel
