// Small dialogs with a question or a notice.
#pragma once

#include <functional>

#include "ui/popup.h"

namespace ostravel {

class PopupMessage : public BackPopup, public GlobalMessage {
 public:
  Ptr<Node> btnYes, btnNo, btnYesCrystal;
  Ptr<Text> txtTitle, txtContent, txtYes, txtCost;
  Ptr<Image> imgCrystal;
  Ptr<Node> goCost;  // shows the price as a picture, if the text leaves room
  Ptr<Image> imgCost;

  // A dialog with the buttons Yes and No, with a price on Yes. The dialog itself spends nothing.
  void Confirm(const std::string& title, const std::string& msg, Handler h, int needCrystal = 0,
               const std::string& yesText = "");
  void ConfirmWithItem(const std::string& title, const std::string& msg, Handler h,
                       int needItemCode, int needItemAmount = 1, const std::string& yesText = "");
  // A dialog with one button. `closeHandler` runs if the player closes it in another way.
  void Alert(const std::string& title, const std::string& msg, Handler h = {},
             Handler closeHandler = {});
  void OnConfirm();
  bool SurvivesSceneChange() const override;  // a notice does, a question doesn't

  void Wake() override;
  void Start() override;
  void Close() override;

 protected:
  void Show(const std::string& title, const std::string& msg, Handler h, const Json& cost,
            const std::string& yesText);
  void FitToText(float contentHeight);
  void OnReturn();
  Handler handler, closeHandler;
  double opened = 0;
};

// Open such a dialog, or return null if the scene can't show any now.
Ptr<PopupMessage> AskPlayer(const std::string& title, const std::string& msg, Handler yes,
                            int needCrystal = 0, const std::string& yesText = "");
void TellPlayer(const std::string& title, const std::string& msg, Handler h = {},
                Handler closeHandler = {});
// Closes a dialog as soon as the condition is false.
void KeepOpenWhile(const Ptr<PopupMessage>& question, std::function<bool()> matters);

// With a small picture.
class PopupMessage_Icon : public PopupMessage {
 public:
  Ptr<Image> img;
  void Confirm(const std::string& title, const std::string& msg, const std::string& imgPath,
               Handler h, bool warning = false);
  void Alert(const std::string& title, const std::string& msg, const std::string& imgPath,
             Handler h = {});
};

// With a large picture, and only one answer.
class PopupMessage_Img : public PopupMessage {
 public:
  Ptr<Image> img;
  void Confirm(const std::string& title, const std::string& msg, const std::string& imgPath,
               Handler h = {}, int needCrystal = 0, const std::string& yesText = "",
               const std::string& yesImagePath = "");
  void ConfirmWithItem(const std::string& title, const std::string& msg, const std::string& imgPath,
                       Handler h, int needItemCode, int needItemAmount = 1,
                       const std::string& yesText = "");
};

}  // namespace ostravel
