// Shared by rows about people, in rankings and in lists of members and troops.
#pragma once

#include "ui/ui.h"

namespace ostravel {

// A rank as all rankings show it, or "-". The first three have medals.
std::string RankText(int rank);
void ShowRank(const Ptr<Image>& medal, const Ptr<Text>& text, int rank);

// Highlights the player's own row.
void HighlightOwnRow(const Ptr<Image>& ground, bool own, const List<Ptr<Text>>& texts);

}  // namespace ostravel
