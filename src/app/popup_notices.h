// Windows about the account and the connection.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupBan : public BackPopup, public GlobalMessage {
 public:
  Ptr<Node> btnOK;
  Ptr<Text> txtContent, txtRound, txtUntil, txtRecover;
  void Alert(const std::string& code, const std::string& round, const std::string& date);
  void Wake() override;
};

class PopupServerMaintenance : public BackPopup, public GlobalMessage {
 public:
  Ptr<Text> txtDesc;
  void Render() override;
};

class PopupServerReconnecting : public BackPopup, public GlobalMessage {};

class PopupArabNotice : public BackPopup {
 public:
  Ptr<Node> btnOK;
  void Start() override;
};

}  // namespace ostravel
