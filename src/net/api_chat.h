// Requests about the chat, translations, emoji, and complaints. `net/api.h` tells what they have in
// common.
#pragma once

#include "net/api.h"

namespace ostravel::APIService {

Mutation SendEmojiFo(const std::string& foId, const std::string& code);
Mutation SendEmojiMo(const std::string& moId, const std::string& code);
Query GetEmojiList();
Query ChatChannels();
// Pass false for a first load and true to go further back. With true and no lines held yet, it
// acts like a first load.
Query ChatLogs(const std::string& chatChannel, bool more);
// Leave toId out when the line has no single recipient; an empty string counts as a given value,
// not as a missing one.
Mutation ChatNew(int chatChannel, int chatType, const std::string& text, const Json& param,
                 const std::optional<std::string>& toId = {});
Mutation ChatLeave(const std::string& channel);
Query TranslateText(const std::string& text, const std::string& target);
Query TranslateChat(const std::string& chatId, const std::string& target);
Mutation BlockUser(const std::string& kingdomId);
Mutation ReportContent(const std::string& kingdomId, const std::string& text,
                       const std::string& param);
Mutation ReportKingdom(const std::string& kingdomId, const List<int>& reports);

}  // namespace ostravel::APIService
