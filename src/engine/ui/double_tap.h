// Ignores taps that were meant for something else: double taps, and taps on what had just changed.
#pragma once

#include "engine/ui/pointer.h"

namespace engine::pointer {

// The number of the tap that is being handled, different for each tap; 0 if there is none.
int CurrentTapId();
// The view has changed, as by a window that opened or closed. The second half of a double tap isn't
// meant for what is under the finger now, and is ignored.
void MarkViewChanged();
int ViewVersion();  // number of changes

// The result of this tap is visible now. For half a second, the player can't have seen it, so taps
// at the same place are ignored, except those that are `allowed`: on a button with the same text,
// or on any.
enum class Next { kNothing, kSameFace, kAnything };
void MarkResultShown(int tap, Next allowed = Next::kNothing);
// A push or the clock has changed an object's meaning: a row shows another thing, a button a higher
// price. Players need half a second to notice. Not for changes by the player himself, nor for a
// window that is still opening.
void MarkChanged(Node* object);
// The object disappears. If it reappears in the same frame, nothing has changed.
void IgnoreReappearance(Node* hidden);
void MarkOpened(Node* window);
// A typed text was corrected, so that it isn't what the player expects.
void MarkTypedTextReplaced();

// Whether the tapped object, or the result of the last tap there, had changed too shortly before
// the touch for anybody to see it.
bool TargetJustChanged();
bool ResultJustShown();

int FirstFrameAfterStart(const Touch& touch);

// --- for the pointer
bool IsAimedAtOldView(const Touch& touch);  // the touch is ignored
// The touch can drag, but not press. `began`: its start; `on`: the object that takes it.
bool IsUnintendedPress(const Touch& touch, double began, const Node* on);
// These two enclose the call of OnUp.
void SetCurrentTap(const Touch& touch, double began, Node* on);
void EndCurrentTap(const Touch& touch);
void ResetTap();  // the touches were cancelled

}  // namespace engine::pointer
