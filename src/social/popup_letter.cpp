#include "social/popup_letter.h"

#include <algorithm>
#include <utility>

#include "alliance/pages.h"
#include "net/api_mail.h"
#include "net/handlers.h"
#include "services/common.h"
#include "services/utilities.h"
#include "state/data_manager.h"
#include "state/mail_codes.h"
#include "state/session_state.h"
#include "state/social_records.h"
#include "ui/popup_text_input.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupLetter, BackPopup, btnSend)

std::string MailLength(const std::string& text) {
  constexpr int kMost = 3000;
  return Common::ConvertCommaNumber(AlliancePage::Utf16Length(text)) + "/" +
         Common::ConvertCommaNumber(kMost);
}

namespace {

struct Draft {
  List<std::string> fields;  // the text is the last one
  List<Ref<AllianceMembersData>> receivers;
  std::string posted;  // subject and time, while nobody knows whether it was sent
  Time since;
};

struct Drafts : Record {
  Map<Draft> letters;
};

// Deletes the draft of a sent letter, even if its window is closed. In a reply, the quoted letter
// follows the player's text.
void DeleteDraft(const Json&, const Ref<cRequest>& request) {
  const std::string content = request ? request->param["content"].Str() : "";
  for (auto& [letter, draft] : RetainedState<Drafts>()->letters) {
    const std::string text =
        draft.fields.empty() ? "" : StringUtil::ConvertBanWord(draft.fields.back());
    if (!text.empty() && (content == text || content.starts_with(text + "\n\n--"))) draft = {};
  }
}

const OnReply replies[]{{"/mail/send", DeleteDraft}};

}  // namespace

void PopupLetter::RestoreAndTrackDraft(const std::string& letter, const List<Ptr<Input>>& fields) {
  begun = letter;
  written = fields;
  const auto draft = std::exchange(RetainedState<Drafts>()->letters[begun], {});
  for (int i = 0; i < draft.fields.Count(); i++) SetText(written[i], draft.fields[i]);
  if (receivers.empty()) receivers = draft.receivers;
  posted = draft.posted;
  since = draft.since;
  if (since) old = draft.fields;
  auto is_empty = [](const Ptr<Input>& field) { return GetText(field).empty(); };
  auto order = written;
  const auto next = std::ranges::find_if(order, is_empty);
  std::rotate(order.begin(), next == order.end() ? next - 1 : next, order.end());
  node()->GetOrAdd<InputFocus>()->Init(order);
  OnResync();
}

void PopupLetter::KeepDraft() {
  if (sent || written.empty()) return;
  Draft draft{{}, receivers, posted, since};
  for (const auto& field : written) draft.fields.Add(GetText(field));
  RetainedState<Drafts>()->letters[begun] = draft;
}

void PopupLetter::Leave() {
  sent = true;
  Close();
}

// The letter of an earlier window was sent after all: clears the fields, except what the player has
// changed meanwhile.
void PopupLetter::ClearSentLetterIfUnchanged() {
  since = {};
  const auto before = std::exchange(old, {});
  for (int i = 0; i < written.Count(); i++)
    if (GetText(written[i]) != before.Get(i)) return;
  for (const auto& field : written) SetText(field, "");
  if (begun.empty()) receivers.clear();
}

void PopupLetter::Post(const std::string& subject,
                       const std::function<APIService::Mutation()>& letter) {
  old.clear();
  posted = subject;
  since = Data()->GetServerTime();
  Mutate(letter, &PopupLetter::Leave, &PopupLetter::MarkNotSent);
}

// After a lost reply, checks the list of sent letters.
void PopupLetter::OnResync() {
  if (since)
    Query(
        btnSend, [] { return APIService::MailList(Consts::MailCategory::sent); },
        &PopupLetter::FinishIfListedAsSent, 1);
}

namespace {

// Whether a subject of the list is this one: servers shorten subjects and remove invisible
// characters.
bool MatchesSubject(const std::string& listed, const std::string& written) {
  constexpr const char* kSpace = " \t\r\n";
  const size_t begin = written.find_first_not_of(kSpace);
  if (begin == std::string::npos) return listed.find_first_not_of(kSpace) == std::string::npos;
  return !listed.empty() &&
         (written.starts_with(listed) || written.substr(begin).starts_with(listed));
}

}  // namespace

void PopupLetter::FinishIfListedAsSent(const JSONObject& sentList) {
  constexpr double kInexact = 5;  // tolerance in seconds
  const auto sent = MailData::ListFrom(sentList["mails"]);
  if (std::any_of(sent.begin(), sent.end(), [&](const Ref<MailData>& mail) {
        return MatchesSubject(mail->subject["subject"].Str(), posted) &&
               mail->receiveDate - since > -kInexact;
      }))
    old.empty() ? Leave() : ClearSentLetterIfUnchanged();
}

}  // namespace ostravel
