// Writes a messenger scroll: one sentence for the whole world to hear.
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
  // Called when the player's words have flown over the screen: the text is forgotten, so that it
  // isn't sent twice, even if the answer got lost.
  static void Forget(const std::string& words);

 private:
  void Leave();  // closes the window after sending
  void CheckText();
  void OnClickSend();
  void OnItemUse(const JSONObject& json);
  void OnResync() override;
  void KeepDraft() override;
  int held = 0;  // scrolls, when the words went out
};

}  // namespace ostravel
