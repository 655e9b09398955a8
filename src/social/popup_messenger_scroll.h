// Sends a sentence to all players of the world, for a messenger scroll.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupMessengerScroll : public BackPopup {
 public:
  static constexpr int numMax = 60;  // characters

  Ptr<Input> txtContent;
  Ptr<Text> txtNum;
  Ptr<Node> btnSend;

  void Start() override;
  // Called when the player's message was shown to everybody: deletes its draft, so that it isn't
  // sent twice, even if the reply was lost.
  static void ClearSentText(const std::string& words);

 private:
  void Leave();  // closes the window after sending
  void CheckText();
  void OnClickSend();
  void OnResync() override;
  void KeepDraft() override;
  int held = 0;  // number of scrolls when the message was sent
};

}  // namespace ostravel
