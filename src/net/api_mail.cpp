#include "net/api_mail.h"

#include "engine/data/mapper.h"
#include "net/use.h"

namespace ostravel::APIService {

Sent MailListCheck() { return Post("/mail/list/check"); }

Sent MailList(int category) { return Post("/mail/list", {{"category", category}}); }

Sent MailCheck(const std::string& name) { return Post("/mail/check", {{"name", name}}); }

Sent MailRead(const std::string& id, bool sent) {
  return Post("/mail/read", {{"mailId", id}, {"sent", sent}});
}

Sent MailSendTo(const std::string& name, const std::string& subject, const std::string& content) {
  return Post("/mail/send", {{"toName", name}, {"subject", subject}, {"content", content}});
}

Sent MailSends(const std::string& id, const std::string& subject, const std::string& content) {
  return Post("/mail/send", {{"toIds", id}, {"subject", subject}, {"content", content}});
}

Sent MailSendToAlliance(const std::string& allianceId, const std::string& subject,
                        const std::string& content) {
  return Post("/mail/send",
              {{"allianceId", allianceId}, {"subject", subject}, {"content", content}});
}

Sent MailLike(const std::string& id) { return Post("/mail/like", {{"mailId", id}}); }

Sent MailUnlike(const std::string& id) { return Post("/mail/unlike", {{"mailId", id}}); }

Sent MailDelete(const List<std::string>& ids) {
  return Post("/mail/delete", {{"mailIds", Write(ids)}});
}

Sent MailOutDelete(const List<std::string>& ids) {
  return Post("/mail/delete", {{"mailOutIds", Write(ids)}});
}

Sent MailDeleteAll(int category) { return Post("/mail/delete/all", {{"category", category}}); }

Sent MailReport(const std::string& mailId) { return Post("/mail/report", {{"mailId", mailId}}); }

Sent MailClaimItems(const std::string& mailId) {
  return Claim(Post("/mail/claim/items", {{"mailId", mailId}}));
}

Sent MailClaimAll(int category) { return Post("/mail/claim/all", {{"category", category}}); }

Sent TranslateMail(const std::string& mailId, const std::string& target) {
  return Post("/translate/mail", {{"mailId", mailId}, {"target", target}});
}

Sent AlarmIgnore(const std::string& id) { return Order("/alarm/ignore", {{"alarmId", id}}); }

}  // namespace ostravel::APIService
