// A tap counts for what the player saw: whoever acts on taps learns here what one may still do.
#pragma once

#include "engine/ui/pointer.h"

namespace engine::pointer {

// The number of the tap that is acted upon right now, different for each tap; 0: none is.
int CurrentTap();
// What players see has changed, such as by a window that came or went. The second half of a double
// tap isn't meant for what lies under the finger now, and reaches nothing.
void ViewChanged();
int ViewVersion();  // how often the view has changed

// What came of the tap with this number shows now. Whoever taps the same place within the next half
// second hasn't seen that yet, and presses nothing there, unless `next` lets him go on: on a button
// that looks the same, or on any.
enum class Next { kNothing, kSameFace, kAnything };
void Fulfilled(int tap, Next next = Next::kNothing);
// News, or the clock, gave an object another meaning: a row shows another thing, a button a higher
// price. Players need half a second to see that. What their own hand changes they expect, and a
// window that opens fills itself first.
void MarkChanged(Node* object);
void Leaves(Node* object);  // out of view; what comes back in the same frame was never away
void Opens(Node* window);
// The hand itself brought about what it can't have expected, such as another number than it typed.
void MarkInputChanged();

// Whether this changed so shortly before the finger came down, or because it did, that nobody can
// have seen it: what the tap that is acted upon presses; what came of the last tap there.
bool TargetJustChanged();
bool ResultJustShown();

// --- for the pointer, which tells of each tap
bool IsOutdated(const Touch& touch);  // it reaches nothing
// It may drag, but presses nothing. `began`: when the finger came down; `on`: what took it.
bool IsHasty(const Touch& touch, double began, const Node* on);
void Act(const Touch& touch, double began, Node* on);
void Acted(const Touch& touch);
void Forget();  // the touches were taken away

}  // namespace engine::pointer
