#include "net/api_mail.h"

#include "engine/data/mapper.h"

namespace ostravel::APIService {

Query MailListCheck() { return PostQuery("/mail/list/check"); }

Query MailList(int category) { return PostQuery("/mail/list", {{"category", category}}); }

Query MailCheck(const std::string& name) { return PostQuery("/mail/check", {{"name", name}}); }

Query MailRead(const std::string& id, bool sent) {
  return PostQuery("/mail/read", {{"mailId", id}, {"sent", sent}});
}

Mutation MailSendTo(const std::string& name, const std::string& subject,
                    const std::string& content) {
  return PostMutation("/mail/send", {{"toName", name}, {"subject", subject}, {"content", content}});
}

Mutation MailSends(const std::string& id, const std::string& subject, const std::string& content) {
  return PostMutation("/mail/send", {{"toIds", id}, {"subject", subject}, {"content", content}});
}

Mutation MailSendToAlliance(const std::string& allianceId, const std::string& subject,
                            const std::string& content) {
  return PostMutation("/mail/send",
                      {{"allianceId", allianceId}, {"subject", subject}, {"content", content}});
}

Mutation MailLike(const std::string& id) { return PostMutation("/mail/like", {{"mailId", id}}); }

Mutation MailUnlike(const std::string& id) {
  return PostMutation("/mail/unlike", {{"mailId", id}});
}

Mutation MailDelete(const List<std::string>& ids) {
  return PostMutation("/mail/delete", {{"mailIds", Write(ids)}});
}

Mutation MailOutDelete(const List<std::string>& ids) {
  return PostMutation("/mail/delete", {{"mailOutIds", Write(ids)}});
}

Mutation MailDeleteAll(int category) {
  return PostMutation("/mail/delete/all", {{"category", category}});
}

Mutation MailReport(const std::string& mailId) {
  return PostMutation("/mail/report", {{"mailId", mailId}});
}

Mutation MailClaimItems(const std::string& mailId) {
  return PostMutation("/mail/claim/items", {{"mailId", mailId}}, cRequest::kClaims);
}

Mutation MailClaimAll(int category) {
  return PostMutation("/mail/claim/all", {{"category", category}});
}

Query TranslateMail(const std::string& mailId, const std::string& target) {
  return PostQuery("/translate/mail", {{"mailId", mailId}, {"target", target}});
}

Mutation AlarmIgnore(const std::string& id) {
  return PostMutation("/alarm/ignore", {{"alarmId", id}});
}

}  // namespace ostravel::APIService
