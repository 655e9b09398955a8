// Chat and mails.
#pragma once

#include "engine/core/callback.h"
#include "state/session_state.h"

namespace ostravel {

struct SocialState : Record {
  // --- the chat, with lines in the order in which they were written
  std::string channel;  // the selected channel: "w12", or "a" and the alliance's id
  List<Ref<ChannelData>> chatChannels, personalChatChannels;
  Map<List<Ref<ChatLogData>>> chatLogs;
  Ref<ChatLogData> newchat;
  Map<int> privateMsgList;  // the number of unread messages, by channel
  const Time since;         // lines from this time on are new
  Event<> OnChangedMsgList, OnChangedChannel;
  int emojiTitleIdx = 0, emojiIdx = 0;

  SocialState();
  List<Ref<ChatLogData>>& GetChatLogs(const std::string& channel);
  List<Ref<ChatLogData>> GetChatLogs(const std::string& channel, int count);
  Ref<ChatLogData> GetChatNew(const std::string& channel);
  bool HasMore(const std::string& channel, int count) const;
  // Whether the player has sent this text to the channel after `after`.
  bool HaveSaid(const std::string& channel, const std::string& text, Time after);
  Time LastLineTime(const std::string& channel);
  void AddChatLog(const Ref<ChatLogData>& chat);
  void AddChatLogData(const Ref<ChatLogData>& chat);
  void RemoveChatLogData(const std::string& channel);
  void SetChannelToWorld();
  void SetChannelToAllience();

  // --- mails of the last opened category, newest first
  List<Ref<MailData>> mails;
  int mailCategory = 0;

  bool MailNew(const Ref<MailData>& mail);  // false if the mail is in the list already
  bool HasMail(const std::string& id) const;
};

// Unsent and refused messages by channel.
struct ChatDrafts : Record {
  Map<std::string> texts;
};

}  // namespace ostravel
