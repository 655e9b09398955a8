// The mail's windows on the tour.
#include "end_to_end/tour.h"
#include "social/popup_mail.h"
#include "social/popup_mail_contact.h"
#include "social/popup_mail_reply.h"
#include "social/popup_mail_share.h"
#include "social/popup_mail_write.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

const Stop box{"PopupMail", [] { Core::ui()->Popup<PopupMail>(); }};
const Stop write{"PopupMailWrite", [] { Core::ui()->Popup<PopupMailWrite>(); }};
const Stop contacts{"PopupMailContact", [] { Core::ui()->Popup<PopupMailContact>(); }};
const Stop reply{"PopupMailReply", [] {
                   Core::ui()->Popup<PopupMailReply>()->SetInfo("Hedwig", "Apples", "Dear all");
                 }};
const Stop share{"PopupMailShare", [] { Core::ui()->Popup<PopupMailShare>(); }};

}  // namespace
}  // namespace ostravel
