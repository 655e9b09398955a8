// What the player sees when pieces go off. Each ends by itself; the rules don't wait for it.
#pragma once

#include "puzzle/field_board.h"

namespace ostravel::effects {

void Burst(const Ptr<SweetItem>& piece);  // it is gone in the next moment
void Stripe(const Ptr<Square>& from, bool horizontal, int color);
void Explosion(const Ptr<Square>& middle);  // three by three cells; the blow comes after 0.35 s
void Lightning(const Ptr<Square>& from, const Ptr<Square>& to);
void Score(const Ptr<Square>& square, int64_t damage, int color);
// A winged piece, from where it went off to what it strikes after so many seconds.
void Wings(const Ptr<SweetItem>& piece, const Ptr<Square>& to, float seconds);

}  // namespace ostravel::effects
