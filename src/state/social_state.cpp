#include "state/social_state.h"

#include <algorithm>

#include "services/common.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/mail_codes.h"
#include "state/social_records.h"

namespace ostravel {

SocialState::SocialState() : since(Data()->GetServerTime()) {}

List<Ref<ChatLogData>>& SocialState::GetChatLogs(const std::string& channel) {
  return chatLogs[channel];
}

List<Ref<ChatLogData>> SocialState::GetChatLogs(const std::string& channel, int count) {
  auto& lines = chatLogs[channel];
  if (count <= 0 || count >= lines.Count()) return lines;
  return {lines.end() - count, lines.end()};
}

Ref<ChatLogData> SocialState::GetChatNew(const std::string& channel) {
  auto& lines = chatLogs[channel];
  return lines.empty() ? nullptr : lines.back();
}

bool SocialState::HasMore(const std::string& channel, int count) const {
  return chatLogs.Get(channel).Count() > count;
}

bool SocialState::HaveSaid(const std::string& channel, const std::string& text, Time after) {
  const auto& lines = chatLogs[channel];
  return std::any_of(lines.rbegin(), lines.rend(), [&](const auto& one) {
    return one->registered > after && one->text == text && Data()->IsMyKingdom(one->fromId);
  });
}

Time SocialState::LastLineTime(const std::string& channel) {
  auto last = GetChatNew(channel);
  return last ? last->registered : since;
}

// Known lines are updated, too: their speaker may have a new name, face or alliance.
void SocialState::AddChatLog(const Ref<ChatLogData>& chat) {
  auto& lines = chatLogs[chat->channel];
  int place = 0;
  for (; place < lines.Count(); place++) {
    if (auto& known = lines[place]; known->_id == chat->_id) {
      known->from = chat->from;
      known->faceCode = chat->faceCode;
      known->alliance = chat->alliance;
      return;
    }
    if (lines[place]->registered > chat->registered) break;
  }
  lines.Insert(place, chat);
}

void SocialState::AddChatLogData(const Ref<ChatLogData>& chat) {
  newchat = chat;
  AddChatLog(chat);
  auto data = Data();
  if (!chat->channel.starts_with("p") || data->IsMyKingdom(chat->fromId)) return;
  if (data->blockUserIds.Contains(chat->fromId)) return;
  if (++privateMsgList[chat->channel] == 1) OnChangedMsgList();
}

void SocialState::RemoveChatLogData(const std::string& channel) {
  privateMsgList.erase(channel);
  OnChangedMsgList();
}

void SocialState::SetChannelToWorld() { channel = "w" + std::to_string(Data()->kingdom->worldId); }

// Players without an alliance stay in the world's channel.
void SocialState::SetChannelToAllience() {
  const std::string& alliance = Data()->kingdom->allianceId;
  if (alliance.empty()) return SetChannelToWorld();
  channel = "a" + alliance;
}

bool SocialState::HasMail(const std::string& id) const {
  return std::any_of(mails.begin(), mails.end(), [&](const auto& one) { return one->_id == id; });
}

bool SocialState::MailNew(const Ref<MailData>& mail) {
  if (HasMail(mail->_id)) return false;
  if (Consts::MailCategory::Of(mail->type) == mailCategory) mails.Insert(0, mail);
  return true;
}

}  // namespace ostravel
