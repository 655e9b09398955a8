// A question with two answers. The application around the game asks so on a desktop, too. The
// window stays until the player answers.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupPrompt : public BackPopup, public GlobalMessage {
 public:
  Ptr<Node> btnYes, btnNo;
  Ptr<Text> txtTitle, txtContent, txtYes, txtNo;

  // From now on the desktop's host asks the player by this window, and no longer goes on unasked.
  static void AskForHost();
  void Ask(const std::string& title, const std::string& text, const List<std::string>& buttons,
           std::function<void(int)> done);

  void Start() override;
  void Close() override {}
  void Hide() override;

 private:
  void Answer(int button);
  std::function<void(int)> done;
};

}  // namespace ostravel
