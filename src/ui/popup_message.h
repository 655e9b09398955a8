// Questions and news in a small dialog.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupMessage : public BackPopup {
 public:
  Ptr<Text> txtTitle, txtMessage, txtYes, txtNo, txtCrystal;
  Ptr<Node> btnYes, btnNo, goCrystal;

  // One button. The close action runs when the dialog goes without it.
  void Alert(const std::string& title, const std::string& message, Handler handler = {},
             Handler closeHandler = {});
  // Two buttons; a crystal price stands on the first.
  void Confirm(const std::string& title, const std::string& message, Handler handler,
               int crystal = 0, const std::string& buttonText = "");

  void Wake() override;
  void Close() override;

 protected:
  void Yes();
  Handler handler, closeHandler;
};

// With a picture above the message.
class PopupMessage_Icon : public PopupMessage {
 public:
  Ptr<Image> imgIcon;
  void Alert(const std::string& title, const std::string& message, const std::string& imagePath,
             Handler handler = {});
};

class PopupMessage_Img : public PopupMessage {
 public:
  Ptr<Image> imgPicture, imgButton;
  void Confirm(const std::string& title, const std::string& message, const std::string& imagePath,
               Handler handler = {}, int crystal = 0, const std::string& buttonText = "",
               const std::string& buttonImage = "");
};

}  // namespace ostravel
