// The tour's stops at the lord's windows.
#include "end_to_end/tour.h"
#include "profile/panel_profile_account.h"
#include "profile/panel_profile_kingdom.h"
#include "profile/popup_change_profile_img.h"
#include "profile/popup_kingdom_profile.h"
#include "profile/popup_level_up_reward.h"
#include "profile/popup_lord_exp.h"
#include "profile/popup_profile_history.h"
#include "profile/popup_profile_ranking.h"
#include "state/core_records.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

const Stop own{"PopupKingdomProfile", [] { Core::ui()->Popup<PopupKingdomProfile>(); }};
const Stop other{
    "PopupKingdomProfile",
    [] { Core::ui()->Popup<PopupKingdomProfile>()->SetOtherProfile("neighbour000000000001001"); }};
const Stop settings{"PopupKingdomProfile",
                    [] { Core::ui()->Popup<PopupKingdomProfile>()->SetFirstTabToSettings(); }};
const Stop pictures{"PopupChangeProfileImg", [] { Core::ui()->Popup<PopupChangeProfileImg>(); }};
const Stop books{"PopupLordExp", [] { Core::ui()->Popup<PopupLordExp>(); }};
const Stop history{"PopupProfileHistory",
                   [] { Core::ui()->Popup<PopupProfileHistory>()->SetMyHistory(); }};
const Stop rankings{"PopupProfileRanking", [] { Core::ui()->Popup<PopupProfileRanking>(); }};
const Stop ranking{"PopupProfileRankingDetail", [] {
                     Core::ui()->Popup<PopupProfileRankingDetail>()->SetRankingType(
                         Consts::ProfileRankingType::kingdom_gathering);
                   }};
const Stop reports{"PopupReports", [] { Core::ui()->Popup<PopupReports>(); }};
const Stop farewell{"PopupDeleteAccount", [] { Core::ui()->Popup<PopupDeleteAccount>(); }};
// Several levels at once.
const Stop level{"PopupLevelUpReward", [] {
                   List<Ref<ItemData>> gifts;
                   for (int i = 0; i < 17; i++) {
                     gifts.Add(Make<ItemData>());
                     gifts[i]->code = 10101013 + i % 5, gifts[i]->amount = 100 * i + 1;
                   }
                   Core::ui()->Popup<PopupLevelUpReward>()->SetLoadLevelup(42, gifts);
                 }};
const Stop castle{"PopupLevelUpReward",
                  [] { Core::ui()->Popup<PopupLevelUpReward>()->SetCastleLevelup(12, {}); }};

}  // namespace
}  // namespace ostravel
