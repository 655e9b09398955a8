// Notices that scroll through a strip, one after another.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupNotice : public Over, public GlobalMessage {
 public:
  Ptr<Image> imgBg;
  Ptr<Node> objMaskArea;
  Ptr<Text> txtMessage;
  // The suffix ";skin_legends" or ";skin_mythic" selects the colours of the strip.
  void SetMessage(const std::string& msg, int loopCnt);
  float Duration() const { return duration; }  // seconds that the current text takes
  void Wake() override;
  void Start() override;

 private:
  Sequence ScrollAll();
  void StartScrollingFirstNotice();
  void MoveClearOfOtherTexts();
  Vec2 originMsgPos, home;
  List<std::string> lstMsg;
  float duration = 0;
};

}  // namespace ostravel
