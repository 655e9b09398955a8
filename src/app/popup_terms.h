// Asks once whether the player accepts the terms and the privacy policy.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupTerms : public BackPopup {
 public:
  List<Ptr<Node>> btnCheck, btnDetail;
  List<Ptr<Image>> imgChecked;
  Ptr<Node> btnGameStart;
  bool isAgreed = false;

  void Confirm(Handler h, Handler closeHandler);
  void OnClickCheck(int index);
  void OnClickDetail(int index);
  void OnClickGameStart();

  void Start() override;
  void Hide() override;

 private:
  void UpdateCheckmarksAndStartButton();
  Handler handler, closeHandler;
  List<uint8_t> isChecked{0, 0};
};

}  // namespace ostravel
