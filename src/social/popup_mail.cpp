#include "social/popup_mail.h"

#include <algorithm>

#include "engine/core/settings.h"
#include "engine/data/mapper.h"
#include "net/api_mail.h"
#include "net/is_reply_to.h"
#include "services/common.h"
#include "services/time_manager.h"
#include "shop/popup_items_gain.h"
#include "social/panel_mail_main.h"
#include "social/popup_mail_reply.h"
#include "social/popup_mail_share.h"
#include "social/popup_mail_write.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/mail_codes.h"
#include "state/social_state.h"
#include "ui/popup_message.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupMail, MainPopup, lstMail, lstTab, btnReadAll, btnDeleteAll, btnTranslate, btnWrite,
       btnReply, btnDelete, btnReport, btnShare, goNoMail, panelMailMain, txtNoneMail, txtTranslate,
       txtReadAll, imgReadAll)

namespace {

using Category = Consts::MailCategory;
using Type = Consts::MailType;

void Confirm(const char* title, const char* text, Handler yes) {
  AskPlayer(Common::GetI2Text(title), Common::GetI2Text(text), std::move(yes));
}

void ShowGains(const Json& reply) {
  const auto gains = ReadList<Ref<ItemData>>(reply["gainItems"]);
  if (gains.empty()) return;
  if (auto popup = Core::ui()->Open<PopupItemsGain>())
    popup->SetItems(gains, Handler::Detached([] {}));
}

}  // namespace

void PopupMail::Start() {
  Listen("/mail/list", &PopupMail::RefetchIfOtherCategory);
  Listen("s/mail/new", &PopupMail::OnMailNew);
  Listen("s/mail/new/v2", &PopupMail::OnMailNewV2);
  Listen("s/mail/update", &PopupMail::OnResync);
  ListenSuccess("/kingdom/block", &PopupMail::OnMailNew);
  Listen("/mail/send", &PopupMail::OnMailNewV2);  // for the list of sent letters
  for (const char* star : {"/mail/like", "/mail/unlike"})
    Listen(star, &PopupMail::ShowButtonsForAll);
  AddClick(btnDelete, &PopupMail::OnDelete);
  AddClick(btnDeleteAll, &PopupMail::OnDeleteAll);
  AddClick(btnReadAll, &PopupMail::OnReadAll);
  AddClick(btnReply, &PopupMail::OnReply);
  AddClick(btnTranslate, &PopupMail::OnTranslate);
  AddClick(btnReport, &PopupMail::OnReport);
  AddClick(btnShare, &PopupMail::OnShare);
  AddPopup<PopupMailWrite>(btnWrite);

  lstTab->Set(TabsOf(
      {"MAIL_PERSONAL", "MAIL_REPORT", "menu_alliance", "MAIL_SYSTEM", "MAIL_LIKE", "MAIL_SENT"}));
  if (auto alliance = lstTab->Get<NodeTab>(Category::alliance))
    alliance->wgReddot->id = "message_alliance";
  lstTab->SetHandler(Handler(this, &PopupMail::OnTab));
  lstMail->SetHandler(Handler(this, &PopupMail::OnSelect));
  ShowButtons();  // the buttons of a letter are shown with it
  Query(
      lstMail->node(), [] { return APIService::MailListCheck(); },
      &PopupMail::SelectSuggestedTabIfNone);
}

int PopupMail::SelectedCategory() const { return GetMailCategory(lstTab->selectedIndex); }

void PopupMail::SelectSuggestedTabIfNone(const JSONObject& json) {
  if (SelectedCategory() >= 0) return;  // the player has selected a tab himself
  lstTab->Select(std::clamp(json["category"].Int(), 0, int(Category::sent)));
}

// --- the list

void PopupMail::OnTab() {
  SetText(txtNoneMail, Common::GetI2Text(SelectedCategory() == Category::like   ? "no_saved_mail"
                                         : SelectedCategory() == Category::sent ? "no_sent_mail"
                                                                                : "no_mail"));
  // Clears the list, so that mails of the last tab aren't shown in this one.
  mailList.clear();
  lstMail->Set(mailList);
  ClearLetterPanel();
  SetVisible(goNoMail, false);
  FetchList();
}

void PopupMail::FetchList() {
  currentMailData = nullptr;
  isWaitMailList = false;
  Query(
      lstMail->node(), [tab = SelectedCategory()] { return APIService::MailList(tab); },
      &PopupMail::OnMailList, &PopupMail::ScheduleListRetry);
}

// If the server refuses the list, retries a little later.
void PopupMail::ScheduleListRetry() {
  constexpr float kPause = 3;
  Core::time()->Invoke(Handler(this, &PopupMail::RefetchUnlessPending), kPause);
}

void PopupMail::OnMailList(const JSONObject& json) {
  if (json["category"].Int() != SelectedCategory()) return ScheduleListRetry();
  LoadMailsWithoutBlockedSenders();
  lstMail->Set(mailList);
  SelectFirst();
}

// Hides personal mail from blocked players.
void PopupMail::LoadMailsWithoutBlockedSenders() {
  mailList = SessionState<SocialState>()->mails;
  if (SelectedCategory() == Category::personal)
    std::erase_if(mailList, [&](const Ref<MailData>& mail) {
      return mail->from && Data()->blockUserIds.Contains(mail->from["_id"].Str());
    });
}

void PopupMail::SelectFirst() {
  if (auto first = mailList.empty() ? nullptr : lstMail->GetItem(0)) return first->Select();
  ClearLetterPanel();
}

void PopupMail::ClearLetterPanel() {
  CancelQueries(panelMailMain->node());
  currentMailData = nullptr;
  panelMailMain->ClearContents();
  ShowButtons();
  SetVisible(goNoMail, mailList.empty());
}

// Id of the selected letter, whose text may still be loading.
std::string PopupMail::SelectedMailId() const {
  const int row = lstMail->selectedIndex;
  return row < 0 ? "" : lstMail->GetData<MailData>(row)->_id;
}

// Index of the letter, or -1.
int PopupMail::IndexOfMail(const std::string& id) const {
  for (int i = 0; !id.empty() && i < mailList.Count(); i++)
    if (mailList[i]->_id == id) return i;
  return -1;
}

// Renders the new list. Keeps the selected letter and the scroll position.
void PopupMail::Renew() {
  const std::string chosen = SelectedMailId();
  auto& list = dynamic_cast<PreListView&>(*lstMail);
  const int first = list.start;
  const bool below = first > 0 && first < list.datas.Count();
  const std::string upper = below ? list.GetData<MailData>(first)->_id : "";
  list.Renew(mailList);
  if (const int now = IndexOfMail(upper); now > first)
    SetPositionY(list.content, list.content->position().y + float(now - first) * list.gap);
  SetVisible(goNoMail, mailList.empty());
  selectedMailIdx = IndexOfMail(chosen);
  if (selectedMailIdx < 0) return SelectFirst();
  mailList[selectedMailIdx]->status = Consts::MailStatus::read;  // the reply may be older than that
  lstMail->Select(selectedMailIdx);
  ShowButtonsForAll();
  if (std::exchange(isOld, false)) RefetchLetter();
}

// A pushed mail is in the state already.
void PopupMail::OnMailNew() {
  if (SessionState<SocialState>()->mailCategory != SelectedCategory()) return;
  LoadMailsWithoutBlockedSenders();
  Renew();
}

// Refetches the list once for several new mails.
void PopupMail::OnMailNewV2() {
  if (std::exchange(isWaitNewMail, true)) return;
  Core::time()->Invoke(Handler(this, &PopupMail::RefetchUnlessPending), 0.2f);
}

// The state now has the mails of another category, because of a late reply or another window:
// refetches.
void PopupMail::RefetchIfOtherCategory(const JSONObject&, const Ref<cRequest>& request) {
  if (request && request->param["category"].Int() != SelectedCategory()) OnMailNewV2();
}

// After a lost reply, a gift or invitation may have been accepted: refetches.
void PopupMail::OnResync() {
  isOld = true;
  RefetchUnlessPending();
}

void PopupMail::RefetchUnlessPending() {
  isWaitNewMail = false;
  if (SelectedCategory() < 0 || std::exchange(isWaitMailList, true)) return;
  Query(
      nullptr, [tab = SelectedCategory()] { return APIService::MailList(tab); },
      &PopupMail::OnListRefetched, &PopupMail::AllowRefetch);
}

void PopupMail::OnListRefetched() {
  isWaitMailList = false;
  OnMailNew();
}

// --- the letter

bool PopupMail::IsSelectedLetterLoaded() const {
  return currentMailData && currentMailData->_id == SelectedMailId();
}

void PopupMail::OnSelect() {
  selectedMailIdx = lstMail->selectedIndex;
  if (selectedMailIdx < 0) return;
  const std::string id = mailList[selectedMailIdx]->_id;
  if (currentMailData && currentMailData->_id == id) return;
  SetVisible(goNoMail, false);
  FetchLetter(id, 0);
}

void PopupMail::FetchLetter(const std::string& id, float contentAlpha) {
  Query(
      panelMailMain->node(),
      [id, sent = SelectedCategory() == Category::sent] { return APIService::MailRead(id, sent); },
      &PopupMail::OnMailRead, &PopupMail::OnLetterRefused, contentAlpha);
}

void PopupMail::OnLetterRefused(const JSONObject& json, const Ref<cRequest>& request) {
  if (!IsReplyTo(request, "mailId", SelectedMailId())) return;
  json["err"]["code"].Str() == "no_mailoutbox" ? RemoveMailsAndSelectFirst({SelectedMailId()})
                                               : ClearLetterPanel();
}

// Shows the letter only if it is the selected one: otherwise the buttons would affect another
// letter than the one on screen.
void PopupMail::OnMailRead(const JSONObject& json, const Ref<cRequest>& request) {
  if (!IsReplyTo(request, "mailId", SelectedMailId())) return;
  auto mail = MailData::From(json["mail"]);
  if (!mail) return ClearLetterPanel();
  currentMailData = mail;
  ShowMail(mail, false);
  ShowButtons();
}

void PopupMail::ShowMail(const Ref<MailData>& mail, bool translated) {
  isTranslated = translated;
  SetText(txtTranslate, Common::GetI2Text(translated ? "original" : "translate"));
  panelMailMain->SetMail(mail, translated, false);
}

void PopupMail::ShowButtons() {
  const bool sent = SelectedCategory() == Category::sent;
  const int type = currentMailData && !sent ? currentMailData->type : -1;
  const bool letter = type == Type::normal;
  const bool report = (type >= Type::report_battle && type <= Type::report_spied_building) ||
                      type == Type::report_search || type == Type::report_monster_invade_battle;
  const bool news = (type == Type::system || type == Type::system_notice) &&
                    !currentMailData->content.empty();  // some letters have only gifts or pictures
  ShowButtonsForAll();
  SetVisible(btnTranslate, letter || news);
  SetVisible(btnReport, letter);
  SetVisible(btnReply, letter);
  SetVisible(btnDelete, lstMail->selectedIndex >= 0);
  SetVisible(btnShare, report);
}

// Sets up the buttons for all mails. Without gifts to claim, mails are only marked as read.
// Deleting leaves out gifts, favourites, and mails that are links.
void PopupMail::ShowButtonsForAll() {
  const bool sent = SelectedCategory() == Category::sent;
  if (const int row = IsSelectedLetterLoaded() ? IndexOfMail(currentMailData->_id) : -1; row >= 0) {
    mailList[row]->isEmpty = currentMailData->isEmpty;  // the mail's gift was claimed
    mailList[row]->like = currentMailData->like;
  }
  bool gifts = false, unread = false, done = false;
  for (auto& mail : mailList) {
    const bool read = mail->status != Consts::MailStatus::unread;
    gifts |= !mail->isEmpty;
    unread |= !read;
    const bool kept = mail->like || !mail->isEmpty || mail->leadsOn;
    done |= sent || (SelectedCategory() != Category::like && read && !kept);
  }
  const bool reads = unread && !gifts;
  SetText(txtReadAll, Common::GetI2Text(reads ? "MAIL_READ_ALL" : "MAIL_CLAIM_ALL"));
  SetImage(imgReadAll, reads ? "icon100_toastbox_message" : "icon40_gift");
  SetButtonInteractive(btnReadAll, gifts || unread);
  SetVisible(btnReadAll, !sent);
  SetButtonInteractive(btnDeleteAll, done);
}

// Refetches the open letter, which stays visible.
void PopupMail::RefetchLetter() {
  if (const std::string id = SelectedMailId(); !id.empty()) FetchLetter(id, 1);
}

void PopupMail::OnTranslate() {
  if (!IsSelectedLetterLoaded()) return;
  if (isTranslated) return RefetchLetter();  // refetches the original text
  Query(
      panelMailMain->node(),
      [id = currentMailData->_id] {
        return APIService::TranslateMail(id, settings::GetText("ck_lang"));
      },
      &PopupMail::OnTranslateMail);
}

void PopupMail::OnTranslateMail(const JSONObject& json) {
  auto mail = MailData::From(json["mail"]);
  if (mail && currentMailData && mail->_id == currentMailData->_id) ShowMail(mail, true);
}

void PopupMail::OnReply() {
  if (!IsSelectedLetterLoaded()) return;
  const Json subject = currentMailData->subject;
  auto answer = Core::ui()->Open<PopupMailReply>();
  if (!answer) return;
  answer->SetInfo(subject["from"]["name"].Str(), subject["subject"].Str(),
                  currentMailData->content);
  answer->receiverId = subject["from"]["_id"].Str();
}

void PopupMail::OnShare() {
  if (!IsSelectedLetterLoaded()) return;
  if (auto share = Core::ui()->Open<PopupMailShare>())
    share->SetInfo(currentMailData->_id, currentMailData->GetSharedSummary(Data()->kingdom->name));
}

// --- deletion

void PopupMail::OnDelete() {
  if (lstMail->selectedIndex < 0) return;
  const List<std::string> ids{mailList[lstMail->selectedIndex]->_id};
  Mutate(
      [ids, sent = SelectedCategory() == Category::sent] {
        return sent ? APIService::MailOutDelete(ids) : APIService::MailDelete(ids);
      },
      &PopupMail::OnMailDelete);
}

void PopupMail::OnMailDelete(const JSONObject& json) {
  RemoveMailsAndSelectFirst(ReadList<std::string>(json["deletedMailIds"]));
  ShowGains(json);  // gifts are claimed before deletion
}

void PopupMail::RemoveMailsAndSelectFirst(const List<std::string>& gone) {
  auto isGone = [&](const Ref<MailData>& mail) { return gone.Contains(mail->_id); };
  std::erase_if(mailList, isGone);
  std::erase_if(SessionState<SocialState>()->mails, isGone);
  lstMail->Set(mailList);
  SelectFirst();
}

void PopupMail::OnDeleteAll() {
  // Sent letters have no marks and no gifts.
  const bool sent = SelectedCategory() == Category::sent;
  Confirm("mail_delete_read", sent ? "alert_delete_all_sent" : "alert_delete_all_mail",
          Handler(this, [this] {
            Mutate([tab = SelectedCategory()] { return APIService::MailDeleteAll(tab); },
                   &PopupMail::FetchList);
          }));
}

void PopupMail::OnReadAll() {
  if (SelectedCategory() < 0) return;
  Mutate([tab = SelectedCategory()] { return APIService::MailClaimAll(tab); },
         &PopupMail::OnClaimed);
}

void PopupMail::OnClaimed(const JSONObject& json) {
  FetchList();
  ShowGains(json);
}

void PopupMail::OnReport() {
  if (!IsSelectedLetterLoaded()) return;
  Confirm("mail_report", "confirm_report_mail", Handler(this, [this, id = currentMailData->_id] {
            Mutate([id] { return APIService::MailReport(id); },
                   &PopupMail::ToastReportedAndRefetch);
          }));
}

void PopupMail::ToastReportedAndRefetch() {
  Core::ui()->AddToast(Common::GetI2Text("reports_desc"));
  FetchList();
}

// --- selection

bool PopupMail::GetCurrentCheck() const {
  return std::all_of(mailList.begin(), mailList.end(),
                     [](const Ref<MailData>& mail) { return mail->selected; });
}

void PopupMail::OnAll() {
  const bool marked = !GetCurrentCheck();
  for (auto& mail : mailList) mail->selected = marked;
  Render();
}

}  // namespace ostravel
