// Requests about letters, reports and alarms. `net/api.h` tells what they have in common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Sent MailListCheck();
Sent MailList(int category);
Sent MailCheck(const std::string& name);
Sent MailRead(const std::string& id, bool sent);
Sent MailSendTo(const std::string& name, const std::string& subject, const std::string& content);
Sent MailSends(const std::string& id, const std::string& subject, const std::string& content);
Sent MailSendToAlliance(const std::string& allianceId, const std::string& subject,
                        const std::string& content);
Sent MailLike(const std::string& id);
Sent MailUnlike(const std::string& id);
Sent MailDelete(const List<std::string>& ids);
Sent MailOutDelete(const List<std::string>& ids);
Sent MailDeleteAll(int category);
Sent MailReport(const std::string& mailId);
Sent MailClaimItems(const std::string& mailId);
Sent MailClaimAll(int category);
Sent TranslateMail(const std::string& mailId, const std::string& target);
Sent AlarmIgnore(const std::string& id);

}  // namespace ostravel::APIService
