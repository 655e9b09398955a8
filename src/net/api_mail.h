// Requests about letters, reports and alarms. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Query MailListCheck();
Query MailList(int category);
Query MailCheck(const std::string& name);
Query MailRead(const std::string& id, bool sent);
Mutation MailSendTo(const std::string& name, const std::string& subject,
                    const std::string& content);
// Takes an id where MailSendTo takes a name. Both are strings, so the compiler does not notice a
// mix-up.
Mutation MailSends(const std::string& id, const std::string& subject, const std::string& content);
Mutation MailSendToAlliance(const std::string& allianceId, const std::string& subject,
                            const std::string& content);
Mutation MailLike(const std::string& id);
Mutation MailUnlike(const std::string& id);
// An empty list is not held back: the request is sent all the same, so check for it before
// calling.
Mutation MailDelete(const List<std::string>& ids);
// Takes ids for `mailOutIds`; ids meant for `mailIds` belong in MailDelete.
Mutation MailOutDelete(const List<std::string>& ids);
Mutation MailDeleteAll(int category);
Mutation MailReport(const std::string& mailId);
Mutation MailClaimItems(const std::string& mailId);
Mutation MailClaimAll(int category);
// The letter is named by its id, so the caller does not pass its text. `target` is sent unchanged.
Query TranslateMail(const std::string& mailId, const std::string& target);
Mutation AlarmIgnore(const std::string& id);

}  // namespace ostravel::APIService
