// Asks for confirmation before tokens are sent to the player's wallet.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupExchange : public BackPopup {
 public:
  Ptr<Text> txtTitle, txtReslut, txtContent;
  Ptr<Image> imgTarget, imgArrow, imgResult;
  Ptr<Node> btnYes, btnNo;
  Handler handler;

  // For OSVA to Ethereum, OSVA wrapped to Polygon, or DOV that arrive as ZOD.
  void SetData(double amount, const std::string& publicKey, Handler yes, bool osva, bool wosva);
  void Start() override;
};

}  // namespace ostravel
