#include "field/emoji_control.h"

#include <cmath>

#include "engine/core/loop.h"
#include "field/field_control.h"
#include "services/core.h"
#include "services/time_manager.h"
#include "state/data_manager.h"
#include "state/resource_manager.h"

namespace ostravel {

FIELDS(PanelEmojiView, UI, imgEmoji)

void PanelEmojiView::Show(const std::string& id, int seconds) {
  data = id;
  term = seconds;
  frame = 1;
  started = clock::RealNow();
  SetActive(true);
  FollowOwnerOrDestroy();
  Render();
}

// Follows the owner, and is hidden while the owner is out of view.
void PanelEmojiView::FollowOwnerOrDestroy() {
  if (!owner) return node()->Destroy();
  SetAlpha(node(), owner->ActiveInTree() ? 1 : 0);
  const bool below = node()->parent() == owner.get();
  node()->SetPosition(below ? place : place + owner->position().xy());
}

void PanelEmojiView::Render() {
  constexpr float kGreetingDragon = -10;  // the dragon in this picture leans to the right
  SetImage(imgEmoji, Core::res()->GetEmojiImage(data, frame));
  SetPositionX(imgEmoji->node(), data == "drago_hi" ? kGreetingDragon : 0);
}

void PanelEmojiView::Frame() {
  FollowOwnerOrDestroy();
  const double elapsed = clock::RealNow() - started;
  if (elapsed > term) return SetActive(false);
  const int now = int(std::floor(2 * elapsed)) % 2 + 1;
  if (std::exchange(frame, now) != now) Render();
}

void EmojiControl::ShowEmoji(const Json& param, const Ptr<Node>& parent) {
  constexpr float kPause = 0.1f;
  const Json emoji = param["emoji"];
  const std::string code = emoji["code"].Str(), expired = emoji["expired"].Str();
  if (code.empty()) {  // nothing to show for this object
    if (!lastExpired.empty() && panelEmoji) panelEmoji->SetActive(false);
    return lastExpired.clear();
  }
  if (expired == lastExpired) return;
  lastExpired = expired;
  const int seconds = int(Data()->GetRemainSec(expired));
  if (seconds < 1) return;
  if (!panelEmoji) {  // on the canvas for texts, above trees and clouds
    auto map = FieldControl::instance;
    panelEmoji = Core::res()->Instant<PanelEmojiView>(map && map->words ? map->words : parent);
  }
  panelEmoji->SetActive(false);
  panelEmoji->owner = parent;
  panelEmoji->place = EMOJI_POSITION.xy();
  Core::time()->Invoke(Handler(panelEmoji.get(),
                               [panel = panelEmoji, code, seconds] { panel->Show(code, seconds); }),
                       kPause);
}

}  // namespace ostravel
