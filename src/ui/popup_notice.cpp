#include "ui/popup_notice.h"

#include "engine/assets/bundle.h"
#include "engine/draw/screen.h"
#include "engine/ui/tween.h"
#include "services/utilities.h"
#include "ui/message_place.h"

namespace ostravel {

FIELDS(PopupNotice, Over, imgBg, objMaskArea, txtMessage)

void PopupNotice::SetMessage(const std::string& msg, int loopCnt) {
  for (int i = 0; i < loopCnt; i++) lstMsg.Add(StringUtil::OneLine(msg));
}

void PopupNotice::Wake() {
  originMsgPos = txtMessage->node()->position().xy();
  home = node()->position().xy();
  EveryFixedFrame(Handler(this, &PopupNotice::MoveClearOfOtherTexts));
}

// Above a window there is more room, since it covers the first rows of the main screen.
void PopupNotice::MoveClearOfOtherTexts() {
  const Vec2 size = node()->size();
  const float upper = node()->rect().top();
  const float top = Find<Popup>() ? Screen::Units().y / 2 : home.y + upper;
  const Rect place = PlaceClearOfText({home.x - size.x / 2, top - size.y, size.x, size.y}, node());
  node()->SetPosition(Vec2{home.x, place.top() - upper});
}

void PopupNotice::Start() { Run(ScrollAll()); }

Sequence PopupNotice::ScrollAll() {
  while (!lstMsg.empty()) {
    StartScrollingFirstNotice();
    co_await Seconds(duration + 0.1f);
    lstMsg.RemoveAt(0);
  }
  Hide();
}

void PopupNotice::StartScrollingFirstNotice() {
  std::string text = lstMsg[0];
  const bool legend = text.ends_with(";skin_legends"), myth = text.ends_with(";skin_mythic");
  if (legend || myth) text.resize(text.rfind(';'));  // a player's name may contain one, too
  SetImage(imgBg, legend ? "Image/bg/bg_system_notice_skin2"
                  : myth ? "Image/bg/bg_system_notice_skin1"
                         : "Image/bg/bg_system_notice");
  SetTextColor(txtMessage, legend ? 0xFFD300 : myth ? 0x00FFEB : 0xFFFFFF);
  SetText(txtMessage, text);
  auto label = txtMessage->node();
  const float width = txtMessage->PreferredWidth();
  label->SetSize({width, label->size().y});
  const float distance = width + objMaskArea->size().x + 30;
  Vec2 from = originMsgPos, to = from - Vec2{distance, 0};
  if (texts::IsRightToLeft()) {  // the text's beginning enters first
    const Rect hole = objMaskArea->rect();
    from.x = hole.x + hole.right() - from.x - width;
    to.x = from.x + distance;
  }
  label->SetPosition(from);
  duration = distance / 200 + 3;
  tween::Move(label, to, duration).Ease(Easing::kLinear);
}

}  // namespace ostravel
