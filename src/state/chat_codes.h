// Codes of the chat: channels, and kinds of lines.
#pragma once

namespace ostravel::Consts {

struct ChatChannel {
  static constexpr int world = 1, guild = 2, user = 3;
};

struct ChatType {
  static constexpr int text = 1, location = 2, info = 3, mail = 4, time = 5, date = 6, emoji = 7;
};

}  // namespace ostravel::Consts
