#include "social/popup_letter.h"

#include <algorithm>
#include <utility>

#include "alliance/pages.h"
#include "net/api_service.h"
#include "net/network.h"
#include "net/news.h"
#include "services/common.h"
#include "services/utilities.h"
#include "state/codes.h"
#include "state/data_manager.h"
#include "state/mine.h"
#include "state/social_records.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupLetter, BackPopup, btnSend)

std::string MailLength(const std::string& text) {
  constexpr int kMost = 3000;
  return Common::ConvertCommaNumber(AlliancePage::Length(text)) + "/" +
         Common::ConvertCommaNumber(kMost);
}

namespace {

struct Interrupted : Record {
  Map<List<std::string>> letters;  // their fields, the text last
};

// One may have been on its way when its window closed. Answers quote below the text.
void Sent(const Json&) {
  auto asked = Network::Answered();
  const std::string content = asked ? asked->param["content"].Str() : "";
  for (auto& [letter, fields] : Mine<Interrupted>()->letters) {
    const std::string text = fields.empty() ? "" : StringUtil::ConvertBanWord(fields.back());
    if (!text.empty() && (content == text || content.starts_with(text + "\n\n--"))) fields.clear();
  }
}

const OnReply replies[]{{"/mail/send", Sent}};

}  // namespace

void PopupLetter::Remember(const std::string& letter, const List<Ptr<Input>>& fields) {
  begun = letter;
  written = fields;
  const auto texts = std::exchange(Mine<Interrupted>()->letters[begun], {});
  for (int i = 0; i < texts.Count(); i++) SetText(written[i], texts[i]);
}

void PopupLetter::Hide() {
  const bool sent = closing;  // it closes by itself then
  if (Core::ui()->isServerReconnecting && !sent && !node()->destroyed()) {
    auto& texts = Mine<Interrupted>()->letters[begun];
    texts.clear();
    for (const auto& field : written) texts.Add(GetText(field));
  }
  BackPopup::Hide();
}

void PopupLetter::Post(const std::string& subject, const std::function<void()>& letter) {
  posted = subject;
  since = DataManager::instance->GetServerTime();
  Act(letter, &PopupLetter::OnMailSend);
}

// After a lost answer the letters that were sent tell whether this one was.
void PopupLetter::OnMailSend(const JSONObject& json) {
  if (json["result"].Bool()) return Close();
  if (json["noAnswer"].Bool())
    Ask(
        btnSend, [] { APIService::MailList(Consts::MailCategory::sent); }, &PopupLetter::OnSent, 1);
}

namespace {

// Servers shorten what is too long, and leave out what nobody sees.
bool IsSubject(const std::string& kept, const std::string& written) {
  constexpr const char* kSpace = " \t\r\n";
  const size_t begin = written.find_first_not_of(kSpace);
  if (begin == std::string::npos) return kept.find_first_not_of(kSpace) == std::string::npos;
  return !kept.empty() && (written.starts_with(kept) || written.substr(begin).starts_with(kept));
}

}  // namespace

void PopupLetter::OnSent(const JSONObject& json) {
  constexpr double kInexact = 5;  // the clock
  const auto sent = MailData::ListFrom(json["mails"]);
  if (std::any_of(sent.begin(), sent.end(), [&](const Ref<MailData>& mail) {
        return IsSubject(mail->subject["subject"].Str(), posted) &&
               mail->receiveDate - since > -kInexact;
      }))
    Close();
}

}  // namespace ostravel
