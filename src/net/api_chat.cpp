#include "net/api_chat.h"

#include "engine/data/mapper.h"
#include "state/social_records.h"
#include "state/social_state.h"

namespace ostravel::APIService {

Sent SendEmojiFo(const std::string& foId, const std::string& code) {
  return Post("/field/emoji/fo", {{"foId", foId}, {"code", code}});
}

Sent SendEmojiMo(const std::string& moId, const std::string& code) {
  return Post("/field/emoji/mo", {{"moId", moId}, {"code", code}});
}

Sent GetEmojiList() { return Post("/kingdom/emoji/list"); }

Sent ChatChannels() { return Post("/chat/channels"); }

Sent ChatLogs(const std::string& chatChannel, bool more) {
  Json last;  // to fetch lines before the oldest one here
  auto& lines = SessionState<SocialState>()->GetChatLogs(chatChannel);
  if (more && !lines.empty()) last = lines[0]->_id;
  return Post("/chat/logs", {{"chatChannel", chatChannel}, {"lastLogId", last}});
}

Sent ChatNew(int chatChannel, int chatType, const std::string& text, const Json& param,
             const std::optional<std::string>& toId) {
  return Post("/chat/new", {{"chatChannel", chatChannel},
                            {"chatType", chatType},
                            {"text", text},
                            {"param", param},
                            {"toId", Given(toId)}});
}

Sent ChatLeave(const std::string& channel) { return Post("/chat/leave", {{"channel", channel}}); }

Sent TranslateText(const std::string& text, const std::string& target) {
  return Post("/translate/text", {{"text", text}, {"target", target}});
}

Sent TranslateChat(const std::string& chatId, const std::string& target) {
  return Post("/translate/chat", {{"chatId", chatId}, {"target", target}});
}

Sent BlockUser(const std::string& kingdomId) {
  return Post("/kingdom/block", {{"targetKingdomId", kingdomId}});
}

Sent ReportContent(const std::string& kingdomId, const std::string& text,
                   const std::string& param) {
  return Post("/kingdom/report",
              {{"targetKingdomId", kingdomId}, {"text", text}, {"param", param}});
}

Sent ReportKingdom(const std::string& kingdomId, const List<int>& reports) {
  return Order("/kingdom/report", {{"targetKingdomId", kingdomId}, {"reports", Write(reports)}});
}

}  // namespace ostravel::APIService
