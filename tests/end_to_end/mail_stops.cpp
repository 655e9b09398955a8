// The tour's stops in the mail.
#include "end_to_end/tour.h"
#include "engine/data/mapper.h"
#include "social/popup_mail.h"
#include "social/popup_mail_contact.h"
#include "social/popup_mail_reply.h"
#include "social/popup_mail_share.h"
#include "social/popup_mail_troops_detail.h"
#include "social/popup_mail_write.h"
#include "state/data_manager.h"
#include "state/social_records.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

const Stop box{"PopupMail", [] { Core::ui()->Popup<PopupMail>(); }};
const Stop write{"PopupMailWrite", [] { Core::ui()->Popup<PopupMailWrite>(); }};
const Stop contacts{"PopupMailContact", [] { Core::ui()->Popup<PopupMailContact>(); }};
const Stop reply{"PopupMailReply", [] {
                   Core::ui()->Popup<PopupMailReply>()->SetInfo("Hedwig", "Apples", "Dear all");
                 }};
// The player's own troops, and those of a member who reinforced him.
const Stop losses{"PopupMailTroopsDetail", [] {
                    auto result = Read<MailBattleResult>(Json::Parse(R"({"winner": 0,
                      "before": [[{"kingdom": {"name": "Ada"}}, {"kingdom": {"name": "Bo"}}]],
                      "deltaTroops": [[
                        {"troops": [{"code": 50100101, "amount": 4200, "dead": 120, "wounded": 800}]},
                        {"troops": [{"code": 50100301, "amount": 900, "dead": 7, "wounded": 45}]}]]})"));
                    result->before[0][0]->kingdom = Data()->kingdom;
                    Core::ui()->Popup<PopupMailTroopsDetail>()->SetData(result, 0);
                  }};
const Stop share{"PopupMailShare", [] { Core::ui()->Popup<PopupMailShare>(); }};

}  // namespace
}  // namespace ostravel
