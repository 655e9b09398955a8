#include "engine/ui/double_tap.h"

#include <algorithm>

#include "engine/core/loop.h"
#include "engine/draw/text.h"

namespace engine::pointer {
namespace {

constexpr double kGlance = 0.5;  // seconds that a player needs to see a change and react

constexpr double kDoubleTap = 0.3;  // seconds

constexpr Vec2 kNowhere{1e6f, 0};

struct Change {
  int frame = -1;  // -1 without a change
  double time = 0;
};

struct Tap {
  int acting = 0, count = 0;
  int first = 0;  // first of several taps at the same place
  int frame = 0;  // of its touch
  double began = 0;
  Vec2 at = kNowhere;  // in units
  double ended = -1;   // end of its immediate effects; a drag isn't a tap
  Ptr<Node> on;
  std::string face;    // text of the tapped object, which may be destroyed by now
  Change change{};     // the last change of the view since then
  double opened = -1;  // when it opened a window
} tap;
int views = 0;

// The result of a tap at the last tap's place.
struct Result {
  double time = -1;
  Next next = Next::kNothing;
  int view = 0;
  int frame = -1;
} result;

struct Moment {
  Ptr<Node> object;
  double time;
};
std::vector<Moment> windows, renewed, left;
double surprise = -1;  // time at which a field's text was corrected
bool news = false;     // changes in this phase aren't caused by the player

const bool hooked = (loop::On(
                         Phase::kArrivals, "news", [] { news = true; }, -100),
                     loop::On(
                         Phase::kFrame, "no news", [] { news = false; }, -100),
                     true);

// The clock may have been reset by a test.
bool IsWithin(double time, double since, double seconds) {
  return time < since + seconds && clock::RealNow() >= since;
}

// Nobody can react to a change before the next frame, however long that takes. A touch can only
// change its phase once in each frame, so taps from before are still handled in later ones.
bool BeganBeforeVisible(int touch_frame, int change_frame) {
  return touch_frame <= change_frame + 1;
}

bool IsNear(const Touch& touch, float distance = 60) {  // units
  return (Screen::ToUnits(touch.at) - tap.at).Length() < distance;
}

// Whether the touch is where the last tap was. On a wide button, a quick finger may move further.
bool IsNearLastTapOrOnSameButton(const Touch& touch, const Node* on) {
  constexpr float kWide = 240;  // units
  return IsNear(touch) || (tap.on.get() == on && IsNear(touch, kWide));
}

// Whether the object is in a window that has finished opening.
bool IsInSettledWindow(const Node* object) {
  constexpr double kFilling = 1;  // seconds
  std::erase_if(windows, [](const Moment& one) { return !one.object; });
  return std::any_of(windows.begin(), windows.end(), [&](const Moment& window) {
    return object->IsSameOrBelow(window.object.get()) &&
           !IsWithin(clock::RealNow(), window.time, kFilling);
  });
}

std::string NameAndTextOf(const Node* button) {
  std::string face = button->name;
  for (auto& text : button->AllHereOrBelow<Text>()) face += ' ' + text->text();
  return face;
}

// Whether the last tap itself has brought this object under the finger, such as a button "Are you
// sure?" at the same place: a double tap is only meant for the first one.
bool AppearedByLastTap(const Touch& touch, double began, const Node* on) {
  if (!IsNear(touch) || !IsWithin(began, tap.ended, kDoubleTap)) return false;
  if (on == tap.on.get() || NameAndTextOf(on) == tap.face) return false;
  const auto there = Under(Screen::ToPixels(tap.at));
  return !there.empty() && there[0]->IsSameOrBelow(on);
}

}  // namespace

int CurrentTapId() { return tap.acting; }
int ViewVersion() { return views; }

void MarkViewChanged() {
  tap.change = {clock::FrameCount(), clock::RealNow()};
  views++;
}

void MarkResultShown(int tap_number, Next allowed) {
  if (tap_number == 0 || tap_number < tap.first) return;  // another place was tapped since
  result = {clock::RealNow(), allowed, views, clock::FrameCount()};
}

void MarkOpened(Node* window) {
  const double now = clock::RealNow();
  if (tap.acting != 0) tap.opened = now;
  windows.push_back({window, now});
}

void IgnoreReappearance(Node* hidden) {
  const double now = clock::RealNow();
  std::erase_if(left, [&](const Moment& one) { return one.time != now; });
  if (news) left.push_back({hidden, now});
}

void MarkChanged(Node* object) {
  const double now = clock::RealNow();
  const bool stayed = std::any_of(left.begin(), left.end(), [&](const Moment& one) {
    return one.object == object && one.time == now;
  });
  std::erase_if(renewed, [&](const Moment& one) {
    return !one.object || one.object == object || !IsWithin(now, one.time, 2 * kGlance);
  });
  if (news && !stayed && IsInSettledWindow(object)) renewed.push_back({object, now});
}

void MarkTypedTextReplaced() { surprise = clock::RealNow(); }

bool TargetJustChanged() {
  if (tap.acting == 0) return false;
  if (IsWithin(tap.began, surprise, kGlance)) return true;
  return std::any_of(renewed.begin(), renewed.end(), [](const Moment& one) {
    return one.object && tap.on && tap.on->IsSameOrBelow(one.object.get()) &&
           IsWithin(tap.began, one.time, kGlance);
  });
}

bool ResultJustShown() {
  return tap.acting != 0 &&
         (IsWithin(tap.began, result.time, kGlance) || BeganBeforeVisible(tap.frame, result.frame));
}

// Whether a touch repeats the last tap, although something else is under the finger now, because of
// that tap or a reply.
bool IsAimedAtOldView(const Touch& touch) {
  if (tap.change.frame < 0) return false;
  // Noticing a new window takes longer than a double tap lasts.
  const double now = clock::RealNow();
  const bool soon = IsWithin(now, tap.change.time, kDoubleTap) ||
                    IsWithin(now, tap.opened, kGlance) ||
                    BeganBeforeVisible(FirstFrameAfterStart(touch), tap.change.frame);
  return soon && IsNear(touch);
}

bool IsUnintendedPress(const Touch& touch, double began, const Node* on) {
  if (AppearedByLastTap(touch, began, on)) return true;
  if (result.next == Next::kAnything || result.view != views) return false;
  if (!IsWithin(began, result.time, kGlance) &&
      !BeganBeforeVisible(FirstFrameAfterStart(touch), result.frame))
    return false;
  const bool goesOn = result.next == Next::kSameFace && NameAndTextOf(on) == tap.face;
  return !goesOn && IsNearLastTapOrOnSameButton(touch, on);
}

void SetCurrentTap(const Touch& touch, double began, Node* on) {
  const int number = tap.count + 1;
  const bool again = IsNearLastTapOrOnSameButton(touch, on);
  if (!again) result = {};
  tap = {.acting = number,
         .count = number,
         .first = again ? tap.first : number,
         .frame = FirstFrameAfterStart(touch),
         .began = began,
         .at = Screen::ToUnits(touch.at),
         .on = on,
         .face = NameAndTextOf(on)};
}

void EndCurrentTap(const Touch& touch) {
  constexpr float kTap = 10;  // units
  tap.acting = 0;
  if (MovedSinceStart(touch).Length() <= kTap) tap.ended = clock::RealNow();
}
void ResetTap() {
  tap.change = {};
  tap.at = kNowhere;
}

}  // namespace engine::pointer
