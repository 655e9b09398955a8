// What rows of people have in common, in rankings and in lists of members and troops.
#pragma once

#include "ui/ui.h"

namespace ostravel {

// An ordinal as all rankings write it; "-" without a place. The first three have medals.
std::string RankText(int rank);
void ShowRank(const Ptr<Image>& medal, const Ptr<Text>& text, int rank);

// The player's own rows stand out.
void HighlightOwnRow(const Ptr<Image>& ground, bool own, const List<Ptr<Text>>& texts);

}  // namespace ostravel
