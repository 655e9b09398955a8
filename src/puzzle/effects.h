// What the player sees when pieces go off. Each effect ends by itself, and the rules don't wait for
// that.
#pragma once

#include "puzzle/field_board.h"

namespace ostravel::effects {

void Burst(const Ptr<SweetItem>& piece);   // the piece is gone in the next moment
void Appear(const Ptr<SweetItem>& piece);  // a piece that was made from other pieces
void Glint(const Ptr<SweetItem>& piece);
void Stripe(const Ptr<Square>& from, bool horizontal, int color);
void Explosion(const Ptr<Square>& middle);  // three by three cells; the blow comes after 0.35 s
void Lightning(const Ptr<Square>& from, const Ptr<Square>& to);
void Score(const Ptr<Square>& square, int64_t damage, int color);
// Wings carry a bonus piece from the piece that went off to the cell that it strikes after
// `seconds`. They look like what they carry.
void Wings(const Ptr<SweetItem>& piece, ItemsTypes carried, const Ptr<Square>& to, float seconds);
// A boost of the player's strikes three by three cells, or only `middle`. The blow comes after 0.35
// s.
void Boost(const Ptr<Square>& middle, bool area);
// A light with a tail flies to the cell; the start is in the world of the screen.
void Trail(Vec3 from, const Ptr<Square>& to, float seconds);

// The monster's fall, and the coins that it drops whenever it is hit after that. Places are in the
// world of the screen.
void Fall(Vec3 monster);
void Coins(Vec3 at, int count);

}  // namespace ostravel::effects
