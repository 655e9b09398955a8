// What do you think of the game? A review in the store, or a suggestion to its makers.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupReview : public BackPopup {
 public:
  Ptr<Node> btnSuggest, btnReview;
  bool isReview = true;  // the store's dialog opens when this window closes; not after btnSuggest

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
  void FixedFrame() override;

 private:
  void OnSuggest(const std::string& cmd, const JSONObject& json);
  void OnResync() override {}  // the player's words stay
};

}  // namespace ostravel
