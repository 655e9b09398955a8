#include "social/mailbox_item.h"

#include "net/api_mail.h"
#include "services/utilities.h"
#include "state/mail_codes.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(UIMailboxItem, Item, goNew, imgCheck, btnCheck, btnRead, btnBookmark, imgBookmark,
       txtSubject, txtContent)
FIELDS(UIMailNormalDetail, BackPopup, txtContent)

void UIMailboxItem::Start() {
  AddClick(btnRead, [this] {
    if (auto letter = Core::ui()->Open<UIMailNormalDetail>()) letter->Set(data);
  });
  AddClick(btnBookmark, [this] {
    data->bookmarked = !data->bookmarked;
    Render();
  });
  AddClick(btnCheck, [this] {
    data->selected = !data->selected;
    Render();
  });
}

void UIMailboxItem::Render() {
  SetText(txtSubject, data->GetTitle(false));
  SetText(txtContent, StringUtil::OneLine(data->GetSubtitle(false)));
  SetImage(imgBookmark, data->bookmarked ? "Sprites/star1" : "Sprites/star2");
  SetVisible(goNew, data->status == Consts::MailStatus::unread);
  SetVisible(imgCheck, data->selected);
}

bool UIMailboxItem::Filter(const std::any& category) {
  constexpr int kBookmarked = 3;
  return std::any_cast<int>(category) != kBookmarked || data->bookmarked;
}

void UIMailNormalDetail::Set(const Ref<MailData>& mail) {
  data = mail;
  APIService::MailRead(mail->_id, false);
  SetText(txtContent, mail->content);
}

}  // namespace ostravel
