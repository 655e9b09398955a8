// What the player sees when pieces go off. Each ends by itself; the rules don't wait for it.
#pragma once

#include "puzzle/field_board.h"

namespace ostravel::effects {

void Burst(const Ptr<SweetItem>& piece);   // it is gone in the next moment
void Appear(const Ptr<SweetItem>& piece);  // made of others, or of another one
void Glint(const Ptr<SweetItem>& piece);
void Stripe(const Ptr<Square>& from, bool horizontal, int color);
void Explosion(const Ptr<Square>& middle);  // three by three cells; the blow comes after 0.35 s
void Lightning(const Ptr<Square>& from, const Ptr<Square>& to);
void Score(const Ptr<Square>& square, int64_t damage, int color);
// A winged piece, from where it went off to what it strikes after so many seconds. It looks like
// what it carries.
void Wings(const Ptr<SweetItem>& piece, ItemsTypes carried, const Ptr<Square>& to, float seconds);
// A boost of the player's: three by three cells, or one. The blow comes after 0.35 s.
void Boost(const Ptr<Square>& middle, bool area);
// A light with a tail flies to the cell; the start is in the world of the screen.
void Trail(Vec3 from, const Ptr<Square>& to, float seconds);

// In the world of the screen: the monster's end, and what it drops whenever it is hit after that.
void Fall(Vec3 monster);
void Coins(Vec3 at, int count);

}  // namespace ostravel::effects
