// News that run through a strip, one after another.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupNotice : public Over, public GlobalMessage {
 public:
  Ptr<Image> imgBg;
  Ptr<Node> objMaskArea;
  Ptr<Text> txtMessage;
  // ";skin_legends" or ";skin_mythic" behind the text chooses the strip's colours.
  void SetMessage(const std::string& msg, int loopCnt);
  float Duration() const { return duration; }  // the text that runs now, in seconds
  void Wake() override;
  void Start() override;

 private:
  Sequence Scroll();
  void ShowNext();
  void Settle();
  Vec2 originMsgPos, home;
  List<std::string> lstMsg;
  float duration = 0;
};

}  // namespace ostravel
