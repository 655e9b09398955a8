#include "ui/message_place.h"

#include "engine/ui/kept_clear.h"
#include "ui/popup.h"
#include "ui/popup_container.h"

namespace ostravel {

Rect PlaceClearOfText(Rect wanted, const Node* message) {
  constexpr float kGap = 12;
  // Only the texts of the topmost window are considered, and those above all windows.
  const auto* window = Find<PopupContainer>();
  std::vector<Rect> taken;
  for (auto& one : FindAllActive<KeptClear>()) {
    const Node* at = one->node();
    if (at->IsSameOrBelow(message)) continue;
    if (at->HereOrAbove<Over>() || at->HereOrAbove<PopupContainer>() == window)
      taken.push_back(one->Area());
  }
  std::ranges::sort(taken, std::greater(), &Rect::top);
  for (const Rect& area : taken)
    if (area.Overlaps(wanted)) wanted.y = area.y - kGap - wanted.h;
  return wanted;
}

}  // namespace ostravel
