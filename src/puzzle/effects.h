// Effects of destroyed pieces. Each ends by itself, and the rules don't wait for it.
#pragma once

#include "puzzle/field_board.h"

namespace ostravel::effects {

void Burst(const Ptr<SweetItem>& piece);   // called just before the piece is destroyed
void FlashAroundNewPiece(const Ptr<SweetItem>& piece);  // for a bonus piece
void Glint(const Ptr<SweetItem>& piece);
void Stripe(const Ptr<Square>& from, bool horizontal, int color);
// three by three cells; the pieces are destroyed after 0.35 s
void Explosion(const Ptr<Square>& middle);
void Lightning(const Ptr<Square>& from, const Ptr<Square>& to);
void Score(const Ptr<Square>& square, int64_t damage, int color);
// Wings fly from a piece to a cell and hit it after `seconds`. They look like the bonus piece that
// they carry.
void Wings(const Ptr<SweetItem>& piece, ItemsTypes carried, const Ptr<Square>& to, float seconds);
// A boost hits three by three cells, or only `middle`, after 0.35 s.
void Boost(const Ptr<Square>& middle, bool area);
// A light with a tail flies to a cell; `from` is in world coordinates.
void Trail(Vec3 from, const Ptr<Square>& to, float seconds);

// The monster falls, and drops coins whenever it is hit after that. In world coordinates.
void MonsterDeath(Vec3 monster);
void ScatterCoins(Vec3 at, int count);

}  // namespace ostravel::effects
