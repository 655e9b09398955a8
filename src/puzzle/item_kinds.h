// The kinds of pieces with an effect of their own, and their shared functions.
#pragma once

#include "puzzle/sweet_item.h"

namespace ostravel {

const ItemKind& StripedKind();
const ItemKind& PackageKind();
const ItemKind& MulticolorKind();
const ItemKind& MarmaladeKind();
const ItemKind& TimeBombKind();

void CountDownBombs(const FieldBoard& board);  // at the end of a turn

// Destroys every piece on these cells, except `by`. A cell without a piece loses a layer.
void HitSquares(const List<Ptr<Square>>& squares, SweetItem& by);
// For a pair of bonus pieces: removes the piece and counts its damage, without its own effect.
void DestroyWithScore(SweetItem& piece);

}  // namespace ostravel
