#include "ui/popup_toast.h"

#include "engine/core/loop.h"
#include "engine/draw/screen.h"
#include "engine/ui/layout.h"
#include "services/core.h"
#include "state/resource_manager.h"
#include "ui/message_place.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupToast, Over, txtMessage, imgIcon)
FIELDS(PopupError, PopupToast)

void PopupToast::SetInfo(const std::string& text, const std::string& iconPath) {
  message = text;
  if (!iconPath.empty()) sprIcon = Core::res()->Get<Sprite>(iconPath);
  Render();
}

// Fits the toast to its text. Longer messages get smaller letters first, then a second line.
void PopupToast::Render() {
  constexpr float kLine = 44, kTwoLines = 84, kRim = 6, kFades = 120, kWidest = 860,
                  kSmaller = 0.8f;
  SetText(txtMessage, message);
  const float width = txtMessage->PreferredWidth();
  const Vec2 room{std::min(width, kWidest), width * kSmaller > kWidest ? kTwoLines : kLine};
  txtMessage->node()->GetOrAdd<LayoutItem>()->preferred = room;
  SetImage(imgIcon, sprIcon);
  SetVisible(imgIcon, bool(sprIcon));
  const float icon = sprIcon ? imgIcon->node()->size().x : 0;
  node()->SetSize({room.x + icon + 2 * kFades, room.y + 2 * kRim});
  RepositionAll();
}

// Listens from Wake on, since two toasts may come in one frame.
void PopupToast::Wake() {
  home = node()->position().y + node()->rect().top();
  Core::ui()->StartListening(Handler(this, &PopupToast::OnAddToast));
  EveryFixedFrame(Handler(this, [] { RepositionAll(); }));
}

// The newest toast is at the top, and the others move down. All avoid the title of a window that
// opens.
void PopupToast::RepositionAll() {
  constexpr float kStep = 98;
  float lower = 0;
  for (auto& toast : FindAllActive<PopupToast>()) {
    Node* node = toast->node();
    const Vec2 size = node->size();
    const float top = toast->home - lower;
    const Rect place = PlaceClearOfText({-size.x / 2, top - size.y, size.x, size.y}, node);
    node->SetPosition(Vec2{node->position().x, place.top() - node->rect().top()});
    lower = toast->home - place.top() + kStep;
  }
}

void PopupToast::Start() { Run(Fade()); }

void PopupToast::OnDestroy() {
  if (Core::ui()) Core::ui()->StopListening(Handler(this, &PopupToast::OnAddToast));
  UI::OnDestroy();
}

void PopupToast::OnAddToast() {
  if (step > 2) isHide = true;
  if (!isHide) {
    step++;
    Vec3 scale = node()->scale();
    node()->SetScale(Vec3{scale.x - scaleAmount, scale.y - scaleAmount, scale.z});
    fAlpha -= 0.3f;
  }
  node()->GetOrAdd<Group>()->SetAlpha(isHide ? 0 : fAlpha);
}

Sequence PopupToast::Fade() {
  co_await Seconds(2);
  double start = clock::Now();
  while (clock::Now() <= start + 1) {
    float gone = float(clock::Now() - start);
    node()->GetOrAdd<Group>()->SetAlpha(isHide ? 0 : std::max(fAlpha - gone, 0.f));
    co_await NextFrame();
  }
  Hide();
}

}  // namespace ostravel
