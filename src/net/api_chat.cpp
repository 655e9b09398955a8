/*
 * Builds the requests for chat, emoji, translation and complaints. Most functions only copy their
 * arguments into a JSON body, but fetching chat logs also reads the session's SocialState to find
 * where the older lines should continue. Chat lines and emoji are marked kRepeatable, since
 * sending the same one twice in a row can be intended.
 */
#include "net/api_chat.h"

#include "engine/data/mapper.h"
#include "state/social_records.h"
#include "state/social_state.h"

namespace ostravel::APIService {

Mutation SendEmojiFo(const std::string& foId, const std::string& code) {
  return SendMutation("/field/emoji/fo", {{"foId", foId}, {"code", code}}, cRequest::kRepeatable);
}

Mutation SendEmojiMo(const std::string& moId, const std::string& code) {
  return SendMutation("/field/emoji/mo", {{"moId", moId}, {"code", code}}, cRequest::kRepeatable);
}

Query GetEmojiList() { return SendQuery("/kingdom/emoji/list"); }

Query ChatChannels() { return SendQuery("/chat/channels"); }

Query ChatLogs(const std::string& chatChannel, bool more) {
  // It stays a default Json unless older lines are wanted and some line is already held, so a
  // first load names no starting line.
  Json last;  // to fetch lines before the oldest one here
  auto& lines = SessionState<SocialState>()->GetChatLogs(chatChannel);
  // The empty check must come before lines[0], which would otherwise read past the end. If the
  // held ids are 40, 41 and 42, asking for more sends 40. The id is read at call time, so a second
  // call made before older lines are stored sends 40 again.
  if (more && !lines.empty()) last = lines[0]->_id;
  return SendQuery("/chat/logs", {{"chatChannel", chatChannel}, {"lastLogId", last}});
}

// The body always has a "toId" key; OptionalText supplies its value whether or not a recipient was
// given. The channel is a number here but a string in ChatLogs and ChatLeave.
Mutation ChatNew(int chatChannel, int chatType, const std::string& text, const Json& param,
                 const std::optional<std::string>& toId) {
  return SendMutation("/chat/new",
                      {{"chatChannel", chatChannel},
                       {"chatType", chatType},
                       {"text", text},
                       {"param", param},
                       {"toId", OptionalText(toId)}},
                      cRequest::kRepeatable);
}

Mutation ChatLeave(const std::string& channel) {
  return SendMutation("/chat/leave", {{"channel", channel}});
}

Query TranslateText(const std::string& text, const std::string& target) {
  return SendQuery("/translate/text", {{"text", text}, {"target", target}});
}

Query TranslateChat(const std::string& chatId, const std::string& target) {
  return SendQuery("/translate/chat", {{"chatId", chatId}, {"target", target}});
}

Mutation BlockUser(const std::string& kingdomId) {
  return SendMutation("/kingdom/block", {{"targetKingdomId", kingdomId}});
}

// This shares its path with ReportKingdom. The fields tell the two apart: "text" and "param" here,
// a "reports" array there.
Mutation ReportContent(const std::string& kingdomId, const std::string& text,
                       const std::string& param) {
  return SendMutation("/kingdom/report",
                      {{"targetKingdomId", kingdomId}, {"text", text}, {"param", param}});
}

Mutation ReportKingdom(const std::string& kingdomId, const List<int>& reports) {
  return SendMutation("/kingdom/report",
                      {{"targetKingdomId", kingdomId}, {"reports", Write(reports)}});
}

}  // namespace ostravel::APIService
