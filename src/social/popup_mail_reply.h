// Replies to a letter, with the letter quoted.
#pragma once

#include "social/popup_letter.h"

namespace ostravel {

class PopupMailReply : public PopupLetter {
 public:
  Ptr<Text> txtSubject, txtReceiver, txtNum;
  Ptr<Input> txtContent;
  int numMax = 3000;
  std::string receiverName, receiverId, originalSubject, originalText;

  void SetInfo(const std::string& receiver, const std::string& subject, const std::string& text);
  void Start() override;

 private:
  void Send();
  void ShowTextLength();
};

}  // namespace ostravel
