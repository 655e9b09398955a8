#include "engine/data/mapper.h"
#include "net/api_service.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/data_manager.h"
#include "state/social_records.h"
#include "state/social_state.h"

namespace ostravel {

void APIService::MailListCheck() { Post("/mail/list/check"); }

void APIService::MailList(int category) { Post("/mail/list", {{"category", category}}); }

void APIService::MailCheck(const std::string& name) { Post("/mail/check", {{"name", name}}); }

void APIService::MailRead(const std::string& id, bool sent) {
  Post("/mail/read", {{"mailId", id}, {"sent", sent}});
}

void APIService::MailSendTo(const std::string& name, const std::string& subject,
                            const std::string& content) {
  Core::sound()->Effect("osv_effect_mail_send");
  Post("/mail/send", {{"toName", name}, {"subject", subject}, {"content", content}});
}

void APIService::MailSends(const std::string& id, const std::string& subject,
                           const std::string& content) {
  Core::sound()->Effect("osv_effect_mail_send");
  Post("/mail/send", {{"toIds", id}, {"subject", subject}, {"content", content}});
}

void APIService::MailSendToAlliance(const std::string& allianceId, const std::string& subject,
                                    const std::string& content) {
  Core::sound()->Effect("osv_effect_mail_send");
  Post("/mail/send", {{"allianceId", allianceId}, {"subject", subject}, {"content", content}});
}

void APIService::MailLike(const std::string& id) { Post("/mail/like", {{"mailId", id}}); }

void APIService::MailUnlike(const std::string& id) { Post("/mail/unlike", {{"mailId", id}}); }

void APIService::MailDelete(const List<std::string>& ids) {
  Post("/mail/delete", {{"mailIds", Write(ids)}});
}

void APIService::MailOutDelete(const List<std::string>& ids) {
  Post("/mail/delete", {{"mailOutIds", Write(ids)}});
}

void APIService::MailDeleteAll(int category) { Post("/mail/delete/all", {{"category", category}}); }

void APIService::MailReport(const std::string& mailId) {
  Post("/mail/report", {{"mailId", mailId}});
}

void APIService::MailClaimItems(const std::string& mailId) {
  Post("/mail/claim/items", {{"mailId", mailId}});
}

void APIService::MailClaimAll(int category) { Post("/mail/claim/all", {{"category", category}}); }

void APIService::ChatChannels() { Post("/chat/channels"); }

void APIService::ChatLogs(const std::string& chatChannel, bool more) {
  Json last;  // older lines than the oldest one here
  auto& lines = Mine<SocialState>()->GetChatLogs(chatChannel);
  if (more && !lines.empty()) last = lines[0]->_id;
  Post("/chat/logs", {{"chatChannel", chatChannel}, {"lastLogId", last}});
}

void APIService::ChatNew(int chatChannel, int chatType, const std::string& text, const Json& param,
                         const std::optional<std::string>& toId) {
  Core::sound()->Effect("osv_effect_chat_send");
  Post("/chat/new", {{"chatChannel", chatChannel},
                     {"chatType", chatType},
                     {"text", text},
                     {"param", param},
                     {"toId", Given(toId)}});
}

void APIService::ChatLeave(const std::string& channel) {
  Post("/chat/leave", {{"channel", channel}});
}

void APIService::TranslateText(const std::string& text, const std::string& target) {
  Post("/translate/text", {{"text", text}, {"target", target}});
}

void APIService::TranslateChat(const std::string& chatId, const std::string& target) {
  Post("/translate/chat", {{"chatId", chatId}, {"target", target}});
}

void APIService::TranslateMail(const std::string& mailId, const std::string& target) {
  Post("/translate/mail", {{"mailId", mailId}, {"target", target}});
}

void APIService::AlarmIgnore(const std::string& id) { Post("/alarm/ignore", {{"alarmId", id}}); }

void APIService::BlockUser(const std::string& kingdomId) {
  Post("/kingdom/block", {{"targetKingdomId", kingdomId}});
}

void APIService::ReportContent(const std::string& kingdomId, const std::string& text,
                               const std::string& param) {
  Post("/kingdom/report", {{"targetKingdomId", kingdomId}, {"text", text}, {"param", param}});
}

void APIService::ReportKingdom(const std::string& kingdomId, const List<int>& reports) {
  Post("/kingdom/report", {{"targetKingdomId", kingdomId}, {"reports", Write(reports)}});
}

}  // namespace ostravel
