// A dialog with two answers, also used by the desktop host. It stays until the player answers.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupPrompt : public BackPopup, public GlobalMessage {
 public:
  Ptr<Node> btnYes, btnNo;
  Ptr<Text> txtTitle, txtContent, txtYes, txtNo;

  // Makes the desktop host ask the player with this dialog, instead of assuming yes.
  static void UseForHost();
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
