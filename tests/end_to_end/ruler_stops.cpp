// The tour's stops at the king's windows and the war's rankings.
#include "contest/bounties.h"
#include "contest/node_shrine_skill.h"
#include "contest/popup_cvc_ranking.h"
#include "contest/popup_cvc_ranking_detail.h"
#include "contest/popup_ruler.h"
#include "end_to_end/tour.h"
#include "state/quest_codes.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

const Stop titles{"PopupRuler", [] { Core::ui()->Popup<PopupRuler>(); }};
const Stop gifts{"PopupRuler", [] { Core::ui()->Popup<PopupRuler>()->OpenTabBounty(); }};
const Stop received{"PopupBountyHistory", [] { Core::ui()->Popup<PopupBountyHistory>()->Set(1); }};
const Stop skills{"PopupRuler",
                  [] { Core::ui()->Popup<PopupRuler>()->SetFirstTab(PopupRuler::kSkills); }};
const Stop newcomers{"PopupRuler",
                     [] { Core::ui()->Popup<PopupRuler>()->SetFirstTab(PopupRuler::kPowerLimit); }};
const Stop ranking{"PopupCVCRanking", [] {
                     Core::ui()->Popup<PopupCVCRanking>()->SetInfo(
                         "war-601080", 0, Consts::EventType::cvc_ranking,
                         Consts::EventMastCode::cvc_personal_ranking);
                   }};
const Stop heroes{"PopupCVCRankingDetail",
                  [] { Core::ui()->Popup<PopupCVCRankingDetail>()->SetInfo("war-601082", 1, 1); }};
const Stop words{"PopupShrineSkillCutIn",
                 [] { Core::ui()->Over<PopupShrineSkillCutIn>()->SetInfo(158); }};

}  // namespace
}  // namespace ostravel
