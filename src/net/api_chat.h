// Requests about the chat, translations, emoji, and complaints. `net/api.h` tells what they have in
// common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Sent SendEmojiFo(const std::string& foId, const std::string& code);
Sent SendEmojiMo(const std::string& moId, const std::string& code);
Sent GetEmojiList();
Sent ChatChannels();
Sent ChatLogs(const std::string& chatChannel, bool more);
Sent ChatNew(int chatChannel, int chatType, const std::string& text, const Json& param,
             const std::optional<std::string>& toId = {});
Sent ChatLeave(const std::string& channel);
Sent TranslateText(const std::string& text, const std::string& target);
Sent TranslateChat(const std::string& chatId, const std::string& target);
Sent BlockUser(const std::string& kingdomId);
Sent ReportContent(const std::string& kingdomId, const std::string& text, const std::string& param);
Sent ReportKingdom(const std::string& kingdomId, const List<int>& reports);

}  // namespace ostravel::APIService
