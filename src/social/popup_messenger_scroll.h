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
  void Hide() override;
  // The player's words have flown: they wait for no second scroll, whatever became of the answer.
  static void Forget(const std::string& words);

 private:
  void Leave();  // it has been sent
  void CheckText();
  void OnClickSend();
  void OnItemUse(const JSONObject& json);
  void LookAgain() override;
  int held = 0;  // scrolls, when the words went out
};

}  // namespace ostravel
