// Asks for a review in the store, or a suggestion to the makers.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupReview : public BackPopup {
 public:
  Ptr<Node> btnSuggest, btnReview;
  bool isReview = true;  // opens the store's dialog on closing; not after btnSuggest

  void OnClickSuggest();
  void OnClickReview();

  void Start() override;
  void Hide() override;
};

class PopupSuggest : public BackPopup {
 public:
  Ptr<Node> btnSend;
  Ptr<Input> txtContent;
  Ptr<Text> txtNum;
  int numMax = 3000;

  void Send();

  void Start() override;
  void KeepDraft() override;
  void FixedFrame() override;

 private:
  void OnSuggest();
  void OnResync() override {}  // keeps the player's text
};

}  // namespace ostravel
