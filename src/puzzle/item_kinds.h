// The kinds of pieces that do something when they go off, and what they share.
#pragma once

#include "puzzle/sweet_item.h"

namespace ostravel {

const ItemKind& StripedKind();
const ItemKind& PackageKind();
const ItemKind& MulticolorKind();
const ItemKind& MarmaladeKind();
const ItemKind& TimeBombKind();

void CountDownBombs(const FieldBoard& board);  // a turn is over

// Everything on these cells goes off but the piece itself; where none stands a layer goes.
void Strike(const List<Ptr<Square>>& squares, SweetItem& by);
// One of a pair that acts together: it hits like any other and goes, without its own effect.
void Spend(SweetItem& piece);

}  // namespace ostravel
