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

// Every piece on these cells goes off, except `by`. A cell without a piece loses a layer.
void Strike(const List<Ptr<Square>>& squares, SweetItem& by);
// For a piece of a pair that acts together: the piece counts as damage and disappears, without its
// own effect.
void Spend(SweetItem& piece);

}  // namespace ostravel
