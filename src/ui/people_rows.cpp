#include "ui/people_rows.h"

#include "services/common.h"

namespace ostravel {

std::string RankText(int rank) {
  return rank > 0 ? Common::GetI2Text("ordinal", std::to_string(rank)) : "-";
}

void ShowRank(const Ptr<Image>& medal, const Ptr<Text>& text, int rank) {
  const bool best = rank >= 1 && rank <= 3;
  if (best) UI::SetImage(medal, "Image/Icon/icon60_rank" + std::to_string(rank));
  UI::SetVisible(medal, best);
  UI::SetVisible(text, !best);
  UI::SetText(text, RankText(rank));
}

void HighlightOwnRow(const Ptr<Image>& ground, bool own, const List<Ptr<Text>>& texts) {
  UI::SetImage(ground, own ? "Image/bg/bg_slot_01" : "Image/bg/bg_slot_02");
  for (const auto& text : texts) UI::SetTextColor(text, own ? 0 : 0xFFFFFF);
}

}  // namespace ostravel
