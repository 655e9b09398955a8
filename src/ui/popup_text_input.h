// A dialog to type a text.
#pragma once

#include "ui/popup.h"

namespace ostravel {

// Focuses the first field of a window; Tab moves to the next one.
class InputFocus : public Component {
 public:
  List<Ptr<Input>> inputs;
  void Init(const List<Ptr<Input>>& ins);
  void Focus();
  void Start() override;
  void OnDestroy() override;

 private:
  void FocusNextOnTab(InputEvent::Key key);
};

class PopupTextInput : public BackPopup {
 public:
  using InputChecker = std::function<bool(const std::string&)>;
  Ptr<Node> btnConfirm, btnNeedCrystal, btnNeedItem;
  Ptr<Input> txtInput;
  Ptr<Text> txtTitle, txtContent, txtNeedCrystal, txtNeedNumItem;
  Ptr<Image> imgItem;
  int needCrystal = 0, needItemCode = 0, needNumItem = 0;

  // The dialog stays open while the checker refuses the text, or while it has a banned word.
  void Show(const std::string& title, const std::string& msg, Callback<std::string> h,
            InputChecker c = {}, int needCrystal = 0, int needItemCode = 0, int needNumItem = 0);
  // Sets the current text. `whose` tells apart dialogs with the same title.
  void Set(const std::string& text, const std::string& whose = "");
  void OnConfirm();
  void Start() override;
  void NoAniHide() override;

 protected:
  void RestoreDraftAndFocus();
  void SaveDraft() const;
  Callback<std::string> handler;
  InputChecker checker;
  std::string owner, about;
};

class PopupTextArea : public PopupTextInput {
 public:
  void Start() override;
};

}  // namespace ostravel
