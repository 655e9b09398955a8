#include "ui/flying.h"

#include <algorithm>

#include "engine/ui/tween.h"
#include "services/common.h"
#include "services/core.h"
#include "state/resource_manager.h"
#include "ui/main_background.h"

namespace ostravel {

FIELDS(FloatingText, UI, desc, targetY, duration)

namespace {

constexpr float kDrift = 50;

// Whether a part of the main screen is visible through the dark background of dialogs, with nothing
// else in front.
bool IsVisibleBehindOpenDialogs(const Ptr<Node>& part) {
  const auto open = FindAllActive<Popup>();
  return !open.empty() && !part->HereOrAbove<Popup>() &&
         std::all_of(open.begin(), open.end(),
                     [](const auto& popup) { return dynamic_cast<BackPopup*>(popup.get()); });
}

}  // namespace

void FloatingText::Show(const Ptr<Text>& beside, int64_t diff) {
  if (!beside || diff == 0 || !beside->node()->ActiveInTree()) return;
  auto* behind = beside->node()->HereOrAbove<MainBackground>();
  const auto window = behind ? behind->window : nullptr;
  // A window that covers the whole bar has a counter of its own.
  if (window && window->node()->WorldRect().Contains(beside->node()->WorldPosition().xy())) return;
  auto text = Core::res()->Instant<FloatingText>(beside->node());
  // The change is shown at the right of the amount, or below it if there is no room.
  constexpr float kBelow = -48;
  float wide = text->node()->size().x, half = beside->PreferredWidth() / 2;
  bool room = beside->node()->size().x / 2 >= half + wide;
  Vec2 start{room ? half + wide / 2 : 0, room ? kDrift / 2 : kBelow};
  if (diff > 0) start.y -= kDrift;
  text->node()->SetPosition(start);
  // A window's title covers part of its own bar, and that of a dialog part of the main screen's.
  if (window)
    text->node()->SetParent(window->node(), true);
  else if (IsVisibleBehindOpenDialogs(beside->node()))
    text->node()->SetParent(FindNode("Over"), true);
  text->SetText(diff);
}

void FloatingText::SetText(int64_t diff) {
  std::string amount = Common::ConvertResourceToString(diff > 0 ? diff : -diff);
  if (diff > 0) return Float("+ " + amount, {0, 1, 0}, kDrift);
  Float("- " + amount, {1, 0.92f, 0.016f}, -kDrift);
}

void FloatingText::SetTimeText(int64_t seconds) {
  Float("- " + Common::ConvertSecToShortUnits(seconds), {1, 0.92f, 0.016f}, -kDrift);
}

void FloatingText::Float(const std::string& text, Color color, float way) {
  targetY = way;
  UI::SetText(desc, text);
  desc->SetColor(color);
  SetActive(true);
  tween::Move(node(), node()->position().xy() + Vec2{0, targetY}, duration).Ease(Easing::kLinear);
  tween::Fade(node(), 0, duration)
      .Ease(Easing::kInQuad)
      .Then(Handler(this, &FloatingText::DestroyText));
}

}  // namespace ostravel
