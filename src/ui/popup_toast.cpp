#include "ui/popup_toast.h"

#include "engine/core/loop.h"
#include "engine/ui/layout.h"
#include "services/core.h"
#include "state/resource_manager.h"
#include "ui/popup_notice.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupToast, Over, txtMessage, imgIcon)
FIELDS(PopupError, PopupToast)

void PopupToast::SetInfo(const std::string& text, const std::string& iconPath) {
  message = text;
  if (!iconPath.empty()) sprIcon = Core::res()->Get<Sprite>(iconPath);
  Render();
}

void PopupToast::Render() {
  SetText(txtMessage, message);
  // Longer messages get smaller letters, and a second line.
  constexpr float kWidest = 860;
  auto* place = txtMessage->node()->GetOrAdd<LayoutItem>();
  place->preferred = {std::min(txtMessage->PreferredWidth(), kWidest), 88};
  SetImage(imgIcon, sprIcon);
  SetVisible(imgIcon, bool(sprIcon));
}

// Listens from the first moment, since two toasts may come in one frame.
void PopupToast::Wake() {
  Core::ui()->StartListening(Handler(this, &PopupToast::OnAddToast));
  // A toast over a window's title hides nothing to tap. Without a window, the resources are there:
  // the toast stands below them.
  // And below the strip through which news run, if any do.
  constexpr float kBar = 76, kStrip = 188;
  if (FindAll<Popup>().empty()) lowered = Find<PopupNotice>() ? kStrip : kBar;
  node()->SetPosition(node()->position() - Vec3{0, lowered, 0});
}

void PopupToast::MakeRoom() {
  node()->SetPosition(node()->position() + Vec3{0, std::exchange(lowered, 0), 0});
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
    node()->SetPosition(node()->position() - Vec3{0, 98, 0});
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
