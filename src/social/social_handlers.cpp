// Handlers for mails and chat lines.
#include <algorithm>

#include "net/api_chat.h"
#include "net/event_manager.h"
#include "net/network.h"
#include "net/handlers.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "social/popup_chat.h"
#include "social/popup_messenger_scroll.h"
#include "state/chat_codes.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/mail_codes.h"
#include "state/profile_records.h"
#include "state/social_records.h"
#include "state/social_state.h"
#include "ui/reddot.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

// --- mails

void ToastNewMailUnlessInLessons(int mailType) {
  if (Data()->IsTutorial()) return;  // new players get no toasts yet
  const bool gift = mailType == Consts::MailType::system_package_purchase;
  Core::ui()->AddToast(
      Common::GetI2Text(gift ? "toast_package_purchase" : "toast_new_mail"),
      gift ? "Image/Icon/icon100_toastbox_gift" : "Image/Icon/icon100_toastbox_message");
}

Ref<MailData> ReadPushedMail(const Json& push) {
  auto mail = MailData::From(push["mailInbox"]);
  if (!mail) ThrowMissing("mail in a push");
  return mail;
}

void StoreMailWithSound(const Ref<MailData>& mail) {
  if (SessionState<SocialState>()->MailNew(mail)) Core::sound()->Effect("osv_effect_mail_receive");
}

void MailNew(const Json& push) {
  auto mail = ReadPushedMail(push);
  ToastNewMailUnlessInLessons(mail->type);
  StoreMailWithSound(mail);
}

void ToastPushedMailWithSound(const Json& push) {
  ToastNewMailUnlessInLessons(ReadPushedMail(push)->type);
  Core::sound()->Effect("osv_effect_mail_receive");
}

// The map's channel repeats what the kingdom's channel has pushed already.
void StorePushedMailWithSound(const Json& push) { StoreMailWithSound(ReadPushedMail(push)); }

void MailList(const Json& reply) {
  auto mine = SessionState<SocialState>();
  mine->mails = MailData::ListFrom(reply["mails"]);
  mine->mailCategory = reply["category"].Int();
}

// --- the chat

// Returns true if it cleared the unread count of the open channel. Only private channels have one.
bool AddLineAndClearUnreadIfOpen(const Ref<ChatLogData>& line) {
  auto data = SessionState<SocialState>();
  data->AddChatLogData(line);
  auto chat = Core::ui()->Get<PopupChat>();
  if (!chat || chat->GetChannel() != line->channel || !data->privateMsgList.Has(line->channel))
    return false;
  data->RemoveChatLogData(line->channel);
  return true;
}

// The server marks a private channel as read when its newest lines are fetched. Unread lines are
// pushed again at the next login.
void ChatNew(const Ref<ChatLogData>& line) {
  if (AddLineAndClearUnreadIfOpen(line))
    Network::Coalesce(APIService::ChatLogs(line->channel, false));
}

// After a long time, there may be a gap between the known lines and the newest ones. Then starts
// again with the newest; older ones are loaded when needed.
void ChatLogs(const Json& reply, const Ref<cRequest>& request) {
  auto data = SessionState<SocialState>();
  const auto lines = ReadList<Ref<ChatLogData>>(reply["chatLogs"]);
  if (lines.empty()) return;
  const bool newest = request && request->param["lastLogId"].Str().empty();
  auto& known = data->GetChatLogs(lines[0]->channel);
  const auto isKnown = [&](const Ref<ChatLogData>& line) {
    return std::any_of(known.rbegin(), known.rend(),
                       [&](const auto& one) { return one->_id == line->_id; });
  };
  if (newest && !isKnown(lines[0]))
    std::erase_if(known, [&](const auto& one) { return one->registered < lines[0]->registered; });
  // Lines that were missed during a lost connection count as unread.
  bool missed = false;
  for (const auto& line : lines) {
    const bool news = newest && line->registered > data->since && !isKnown(line);
    news ? void(AddLineAndClearUnreadIfOpen(line)) : data->AddChatLog(line);
    missed |= news;
  }
  if (missed) EventManager::TriggerEvent("s/chat/new", "/chat/new");
}

void ChatChannels(const Json& reply) {
  auto mine = SessionState<SocialState>();
  mine->chatChannels.clear();
  mine->personalChatChannels.clear();
  for (const auto& one : ReadList<Ref<ChannelData>>(reply["chatChannels"])) {
    const bool personal = one->chatChannel == Consts::ChatChannel::user;
    (personal ? mine->personalChatChannels : mine->chatChannels).Add(one);
  }
  // Removes unread counts of channels that no longer exist.
  const auto& all = mine->personalChatChannels;
  for (const auto& [channel, count] : Map<int>(mine->privateMsgList))
    if (std::none_of(all.begin(), all.end(),
                     [&](const auto& one) { return one->channel == channel; }))
      mine->RemoveChatLogData(channel);
}

// Removes the channel of a blocked player.
void UpdateBlockedAndClearUnread(const Json& reply) {
  const std::string id = reply["targetKingdomId"].Str();
  auto& blocked = Data()->blockUserIds;
  if (!reply["isBlock"].Bool()) blocked.Remove(id);
  if (!reply["isBlock"].Bool() || id.empty()) return;
  blocked.Add(id);
  auto mine = SessionState<SocialState>();
  for (const auto& [channel, count] : Map<int>(mine->privateMsgList))
    if (channel.find(id) != channel.npos) mine->RemoveChatLogData(channel);
}

void ShowBroadcastAndClearSentDraft(const Ref<MessengerData>& data) {
  const auto& me = *Data()->kingdom;
  if (data->name == me.name && data->world == me.worldId)
    PopupMessengerScroll::ClearSentText(data->text);
  const char* key = data->alliance.empty() ? "messenger_scroll_no_alliance" : "messenger_scroll";
  std::string text = Common::GetI2Text(key, data->world, data->alliance, data->name, data->text);
  std::replace(text.begin(), text.end(), ';', ',');  // players must not choose the strip's colours
  Core::ui()->AddNotice(text, 2);
}

using Dot = Consts::ReddotIdx;
const DotCount dots[]{
    {"message_personal", {Dot::message_personal}, {"MAIL_PERSONAL"}},
    {"message_report", {Dot::message_report}, {"MAIL_REPORT"}},
    {"message_system", {Dot::message_system}, {"MAIL_SYSTEM"}},
    {"message_alliance", {Dot::message_alliance}},
    {"message",
     {Dot::message_personal, Dot::message_report, Dot::message_system, Dot::message_alliance}}};

const OnPush pushes[]{{"/mail/new", MailNew},
                      {"/mail/new/v2", ToastPushedMailWithSound},
                      {"/mail/update"},
                      {"/mail/new", StorePushedMailWithSound, PushChannel::map},
                      {"/mail/new/v2", nullptr, PushChannel::map},
                      {"/mail/update", nullptr, PushChannel::map},
                      {"/chat/new", ChatNew, PushChannel::chat},
                      {"/messenger", ShowBroadcastAndClearSentDraft}};
const OnReply replies[]{{"/mail/list", MailList, OnReply::kSnapshot, {"/mail/new", "/mail/update"}},
                        {"/chat/channels", ChatChannels, OnReply::kRetriedSnapshot},
                        {"/kingdom/block", UpdateBlockedAndClearUnread},
                        {"/chat/logs", ChatLogs, OnReply::kRetriedSnapshot}};
const OnRefusal refusals[]{{"no_mailoutbox"}};

}  // namespace
}  // namespace ostravel
