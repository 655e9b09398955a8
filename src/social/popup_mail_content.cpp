#include "social/popup_mail_content.h"

#include "net/api_mail.h"
#include "social/panel_mail_main.h"

namespace ostravel {

FIELDS(PopupMailContent, BackPopup, panelMailMain)

void PopupMailContent::Start() {
  Query(
      panelMailMain->node(), [id = mailId] { return APIService::MailRead(id, false); },
      &PopupMailContent::OnMailRead);
}

void PopupMailContent::OnMailRead(const JSONObject& json) {
  if (auto mail = MailData::From(json["mail"])) ShowMail(mail);
}

void PopupMailContent::ShowMail(const Ref<MailData>& mail) {
  currentMailData = mail;
  mail->teller = teller;
  panelMailMain->SetMail(mail, false, true);
}

}  // namespace ostravel
