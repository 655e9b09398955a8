// Answers a letter, and quotes it.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupMailReply : public BackPopup {
 public:
  Ptr<Node> btnSend;
  Ptr<Text> txtSubject, txtReceiver, txtNum;
  Ptr<Input> txtContent;
  int numMax = 3000;
  std::string receiverName, originalSubject, originalText;

  void SetInfo(const std::string& receiver, const std::string& subject, const std::string& text);
  void Start() override;

 private:
  void Send();
  void OnMailSend(const JSONObject& json);
  void Tick();
};

}  // namespace ostravel
