// Writes a letter, and sends it once.
#pragma once

#include "ui/popup.h"

namespace ostravel {

// "1,204/3,000": what a letter may hold, as it is being written.
std::string MailLength(const std::string& text);

class PopupLetter : public BackPopup {
 public:
  Ptr<Node> btnSend;

 protected:
  void Post(const std::string& subject, const std::function<void()>& letter);

 private:
  void OnMailSend(const JSONObject& json);
  void OnSent(const JSONObject& json);
  std::string posted;  // the subject
  Time since;
};

}  // namespace ostravel
