/*
 * Builds the requests that list, read, send, delete and report letters, claim their items and
 * ignore alarms. Several functions share a path and differ just in the field that says whom or
 * what they mean: a letter goes to a name, to ids or to an alliance, and letters are deleted by
 * `mailIds` or by `mailOutIds`. The field name therefore decides what happens, and a mistyped one
 * would still compile. Lists of ids pass through Write to become JSON.
 */
#include "net/api_mail.h"

#include "engine/data/mapper.h"

namespace ostravel::APIService {

Query MailListCheck() { return SendQuery("/mail/list/check"); }

Query MailList(int category) { return SendQuery("/mail/list", {{"category", category}}); }

Query MailCheck(const std::string& name) { return SendQuery("/mail/check", {{"name", name}}); }

Query MailRead(const std::string& id, bool sent) {
  return SendQuery("/mail/read", {{"mailId", id}, {"sent", sent}});
}

Mutation MailSendTo(const std::string& name, const std::string& subject,
                    const std::string& content) {
  return SendMutation("/mail/send", {{"toName", name}, {"subject", subject}, {"content", content}});
}

// The field is called `toIds`, but `id` is one string and goes out as it is; it is not split or
// made into a list here.
Mutation MailSends(const std::string& id, const std::string& subject, const std::string& content) {
  return SendMutation("/mail/send", {{"toIds", id}, {"subject", subject}, {"content", content}});
}

Mutation MailSendToAlliance(const std::string& allianceId, const std::string& subject,
                            const std::string& content) {
  return SendMutation("/mail/send",
                      {{"allianceId", allianceId}, {"subject", subject}, {"content", content}});
}

Mutation MailLike(const std::string& id) { return SendMutation("/mail/like", {{"mailId", id}}); }

Mutation MailUnlike(const std::string& id) {
  return SendMutation("/mail/unlike", {{"mailId", id}});
}

Mutation MailDelete(const List<std::string>& ids) {
  return SendMutation("/mail/delete", {{"mailIds", Write(ids)}});
}

// Uses the same path as MailDelete, so the field name is all that keeps the two kinds of ids
// apart.
Mutation MailOutDelete(const List<std::string>& ids) {
  return SendMutation("/mail/delete", {{"mailOutIds", Write(ids)}});
}

Mutation MailDeleteAll(int category) {
  return SendMutation("/mail/delete/all", {{"category", category}});
}

Mutation MailReport(const std::string& mailId) {
  return SendMutation("/mail/report", {{"mailId", mailId}});
}

// Marked as a claim for this one letter. MailClaimAll covers a category and goes out with the
// default kind.
Mutation MailClaimItems(const std::string& mailId) {
  return SendMutation("/mail/claim/items", {{"mailId", mailId}}, cRequest::kClaims);
}

Mutation MailClaimAll(int category) {
  return SendMutation("/mail/claim/all", {{"category", category}});
}

Query TranslateMail(const std::string& mailId, const std::string& target) {
  return SendQuery("/translate/mail", {{"mailId", mailId}, {"target", target}});
}

Mutation AlarmIgnore(const std::string& id) {
  return SendMutation("/alarm/ignore", {{"alarmId", id}});
}

}  // namespace ostravel::APIService
