// A tap counts for what the player saw: whoever acts on taps learns here what one may still do.
#pragma once

#include "engine/ui/pointer.h"

namespace engine::pointer {

// The number of the tap that is acted upon right now, different for each tap; 0: none is.
int Acting();
// What players see has changed, such as by a window that came or went. The second half of a double
// tap isn't meant for what lies under the finger now, and reaches nothing.
void ViewChanged();
int Views();  // how often the view has changed

// The tap with this number has got what it ordered. Whoever taps the same place within the next
// half second hasn't seen that yet. Where a pile is used up, he may mean more of it; and where a
// prize was claimed, the next one, when its button looks the same.
enum class Deed { kPaid, kUsed, kClaimed };
void Fulfilled(int tap, Deed what = Deed::kPaid);
// News, or the clock, gave an object another meaning: a row shows another thing, a button a higher
// price. Players need half a second to see that. What their own hand changes they expect, and a
// window that opens fills itself first.
void Renewed(Node* object);
void Leaves(Node* object);  // out of view; what comes back in the same frame was never away
void Opens(Node* window);

// What the tap that is acted upon may order, by what could be seen when the finger came down.
enum class Meant { kAnything, kMoreOfThePile, kNothing };
Meant MeantFor();

// --- for the pointer, which tells of each tap
bool IsOutdated(const Touch& touch);  // it reaches nothing
// It may drag, but presses nothing. `began`: when the finger came down; `on`: what took it.
bool IsHasty(const Touch& touch, double began, const Node* on);
void Act(const Touch& touch, double began, Node* on);
void Acted();
void Forget();  // the touches were taken away

}  // namespace engine::pointer
