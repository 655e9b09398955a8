#include "social/popup_chat.h"

#include <algorithm>

#include "engine/data/text.h"
#include "engine/ui/widgets.h"
#include "net/api_chat.h"
#include "net/socket_io_chat.h"
#include "services/common.h"
#include "services/core.h"
#include "services/native_manager.h"
#include "services/sound_manager.h"
#include "services/time_manager.h"
#include "services/utilities.h"
#include "social/chat_lines.h"
#include "social/panel_emoji_tooltip.h"
#include "state/chat_codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/social_state.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupChat, MainPopup, lstGroup, lstPerson, lstChatLogs, ifChat, btnSend, btnEmoji,
       btnDeleteChat, panelEmojiTooltip)

namespace {

using Type = Consts::ChatType;

// Index of a channel in a list, or -1.
int Find(const Ptr<ListView>& list, const std::string& channel) {
  for (int i = 0; i < list->datas.Count(); i++)
    if (list->GetData<ChannelData>(i)->channel == channel) return i;
  return -1;
}

}  // namespace

void PopupChat::Start() {
  ListenSuccess("/chat/logs", &PopupChat::OnChatLogs);
  ListenSuccess("/kingdom/block", &PopupChat::OnBlock);
  Listen("s/chat/new", &PopupChat::OnChatNew);
  AddClick(btnSend, &PopupChat::Submit);
  AddClick(btnEmoji, [this] { panelEmojiTooltip->Toggle(); });
  AddClick(btnDeleteChat, &PopupChat::OnDeleteChannel);
  ifChat->OnReturn.Add({this, &PopupChat::OnReturn});
  lstGroup->SetHandler(Handler(this, &PopupChat::OnGroupSelect));
  lstPerson->SetHandler(Handler(this, &PopupChat::OnPersonSelect));
  panelEmojiTooltip->Hide();
  Core::native()->Call("WebGLInput.setMode", "0");
  EveryFrame(Handler(this, &PopupChat::LoadOlderAfterPull));
  // Shows known channels at once.
  auto data = SessionState<SocialState>();
  const auto known = [this](const auto& one) { return one->channel == defaultChannel; };
  if (std::any_of(data->chatChannels.begin(), data->chatChannels.end(), known)) {
    ListChannelsAndSelectOne();
    defaultChannel.clear();  // from now on the player's choice counts
  }
  // A new alliance has a channel of its own, and friends may change their names.
  WatchQuery(
      nullptr, [] { return APIService::ChatChannels(); }, &PopupChat::OnChatChannels,
      {"s/alliance/own", "s/alliance/change"}, &PopupChat::ScheduleChannelRetry);
}

// --- channels

// If the server refuses the list, retries a little later, since the chat is useless without it.
void PopupChat::ScheduleChannelRetry() {
  constexpr float kPause = 3;
  Core::time()->Invoke(Handler(this, &PopupChat::Refetch), kPause);
}

void PopupChat::OnChatChannels() {
  ListChannelsAndSelectOne();
  defaultChannel.clear();
}

// Selects the channel that the window's caller asked for, or else the one that was open, or the
// first one. Leaves out blocked players, unless the player himself has opened their channel.
void PopupChat::ListChannelsAndSelectOne() {
  auto data = SessionState<SocialState>();
  lstGroup->Set(data->chatChannels);
  auto talks = ChannelData::Sorted(data->personalChatChannels);
  std::erase_if(talks, [this](const auto& one) {
    return one->IsBlocked() && one->channel != defaultChannel && one->channel != GetChannel();
  });
  lstPerson->Set(talks);
  for (const std::string& wanted : {defaultChannel, GetChannel()})
    for (const auto& list : {lstGroup, lstPerson})
      if (const int row = Find(list, wanted); row >= 0) {
        const bool turnedTo = wanted == defaultChannel;
        list->Select(row);
        if (turnedTo) list->ScrollToRow(*list->selectedItem);
        return;
      }
  ifChat->FinishEditing();  // a text for the alliance must not go to the world
  lstGroup->Select(0);
}

void PopupChat::OnSelect(const Ptr<ListView>& list, const Ptr<ListView>& other) {
  const auto channel = list->GetData<ChannelData>(list->selectedIndex);
  const bool same = channel->channel == GetChannel();
  if (!same) KeepDraft();
  currentChannel = channel;
  defaultChannel.clear();  // a late list must not change the player's selection
  other->Unselect();
  SetVisible(btnDeleteChat, list == lstPerson);
  auto data = SessionState<SocialState>();
  data->RemoveChatLogData(channel->channel);
  list->selectedItem->Render();
  // The main screen continues to show the last public channel.
  channel->chatChannel == Consts::ChatChannel::world ? data->SetChannelToWorld()
                                                     : data->SetChannelToAllience();
  data->OnChangedChannel();
  if (list == lstPerson && !data->GetChatNew(data->channel))
    APIService::ChatLogs(data->channel, false);  // for an alliance that the player has just joined
  if (same) return;
  ShowRestoredText();
  CancelQueries(lstChatLogs->node());
  ShowLogs();
  // Also loads earlier lines after joining an alliance.
  if (list == lstPerson || shown < CHAT_PER_PAGE)
    Query(
        nullptr, [this] { return APIService::ChatLogs(GetChannel(), false); },
        &PopupChat::MarkAllLoadedIfEmpty);
}

void PopupChat::OnDeleteChannel() {
  AskPlayer("", Common::GetI2Text("confirm_leave_chat"),
            Handler(this, [this, channel = GetChannel()] {
              Mutate([&] { return APIService::ChatLeave(channel); }, &PopupChat::Refetch);
            }));
}

// Removes the blocked player's lines and channel.
void PopupChat::OnBlock(const JSONObject& json) {
  if (json["isBlock"].Bool() && currentChannel &&
      currentChannel->kingdomId == json["targetKingdomId"].Str()) {
    KeepDraft();
    currentChannel = nullptr;
  }
  ListChannelsAndSelectOne();
  ShowLogs();
}

// --- lines

void PopupChat::ShowLogs() {
  lstChatLogs->Set(List<Ref<Record>>());
  dictChatLogs.clear();
  begun.clear();
  shown = 0;
  isLoading = false;
  UpdateChat();
}

// The shown lines and one more page, without those of blocked players.
List<Ref<ChatLogData>> PopupChat::GetChatLogs() const {
  const auto& blocked = Data()->blockUserIds;
  const auto& all = SessionState<SocialState>()->GetChatLogs(GetChannel());
  int wanted = shown + CHAT_PER_PAGE, first = all.Count();
  while (first > 0 && wanted > 0)
    if (!blocked.Contains(all[--first]->fromId)) wanted--;
  return {all.begin() + first, all.end()};
}

void PopupChat::UpdateChat() {
  const bool follow = dictChatLogs.empty() || lstChatLogs->IsBottom();
  lstChatLogs->KeepScroll([this] {
    for (const auto& chat : GetChatLogs()) AddChat(chat);
  });
  if (follow) lstChatLogs->ScrollToBottom();
}

void PopupChat::AddChat(const Ref<ChatLogData>& chat) {
  if (dictChatLogs.count(chat->_id)) return;
  if (Data()->blockUserIds.Contains(chat->fromId)) return;
  constexpr int64_t kMinute = 60000, kDay = 24 * 60 * kMinute;
  const int64_t at = chat->registered.ms;
  AddSeparator(Type::date, {at - at % kDay}, FormatValue(chat->registered, "yyyy-MM-dd"));
  AddSeparator(Type::time, {at - at % kMinute}, FormatValue(chat->registered, "yyyy-MM-dd HH:mm"));
  dictChatLogs.insert(chat->_id);
  shown++;
  lstChatLogs->InsertByTime(chat);
}

void PopupChat::AddSeparator(int type, Time from, const std::string& separatorId) {
  if (!dictChatLogs.insert(separatorId).second) return;
  auto line = Make<ChatLogData>();
  line->_id = separatorId;
  line->type = type;
  line->registered = from;
  lstChatLogs->InsertByTime(line);
}

void PopupChat::OnChatLogs(const JSONObject& json) {
  if (!currentChannel || json["channel"].Str() != GetChannel()) return;
  const auto& all = SessionState<SocialState>()->GetChatLogs(GetChannel());
  // If too much was said while the connection was lost, the list starts again. The first message is
  // below its day and time.
  constexpr int kFirst = 2;
  const bool gap =
      shown > 0 && !all.empty() && lstChatLogs->Line(kFirst)->registered < all[0]->registered;
  gap ? ShowLogs() : UpdateChat();
  for (const auto& row : lstChatLogs->items) row->Render();  // names may have changed
  ClearDeliveredText();
}

// Whether the list has the line's channel, with the speaker's current name and portrait.
bool PopupChat::HasLine(const ChatLogData& chat) const {
  const int row = Find(lstPerson, chat.channel);
  if (row < 0) return false;
  const auto talk = lstPerson->GetData<ChannelData>(row);
  return talk->kingdomId != chat.fromId ||
         (talk->title == chat.from && talk->faceCode == chat.faceCode);
}

void PopupChat::OnChatNew() {
  auto chat = SessionState<SocialState>()->newchat;
  if (!chat || Data()->blockUserIds.Contains(chat->fromId)) return;
  if (chat->channel.starts_with("p") && !HasLine(*chat)) Refetch();
  if (chat->channel != GetChannel()) return;
  const bool own = chat->fromId == Data()->kingdom->_id;
  const bool follow = own || lstChatLogs->IsBottom();
  lstChatLogs->KeepScroll([&] { AddChat(chat); });
  if (follow) lstChatLogs->ScrollToBottom();
  ClearDeliveredText();
}

// Loads older lines when the list was pulled down and released.
void PopupChat::LoadOlderAfterPull() {
  constexpr float kPulled = 120, kBack = 20;
  const float pulled = lstChatLogs->PulledBy();
  const bool wheeled = lstChatLogs->ConsumeWheelTurnAtTop() && !IsLoading();
  if (pulled > kPulled || wheeled) isLoading = true;
  if (isLoading && pulled < kBack) More();
}

void PopupChat::More() {
  isLoading = false;
  if (!currentChannel) return;
  const int before = shown;
  UpdateChat();
  if (shown > before || begun == GetChannel()) return;
  Query(
      lstChatLogs->node(), [this] { return APIService::ChatLogs(GetChannel(), true); },
      &PopupChat::MarkAllLoadedIfEmpty, 1);
}

void PopupChat::MarkAllLoadedIfEmpty(const JSONObject& json) {
  if (json["chatLogs"].Count() == 0) begun = json["channel"].Str();
}

// --- sending

void PopupChat::Submit() {
  SubmitEmoji();
  SubmitText();
}

// Focuses the text field again.
void PopupChat::ScheduleInputFocus() {
  Core::time()->Invoke(Handler(this, [this] { ifChat->Focus(); }), 0);
}

void PopupChat::OnReturn(std::string) {
  Submit();
  ScheduleInputFocus();  // also for an empty message
}

void PopupChat::SubmitEmoji() {
  if (!panelEmojiTooltip->node()->active()) return;
  const std::string emoji = panelEmojiTooltip->GetData();
  if (emoji.empty()) return;
  panelEmojiTooltip->StoreSelection();
  SendMessageOrRestoreText(Type::emoji, "[" + emoji + "]");
  panelEmojiTooltip->Hide();
}

void PopupChat::SubmitText() {
  const std::string text = ifChat->text();
  if (text.empty() || !currentChannel) return;
  ifChat->SetText("");
  SendMessageOrRestoreText(Type::text, StringUtil::ConvertBanWord(text));
  ScheduleInputFocus();
}

// Sends a message. If it is refused or lost, puts its text back into the field, at the latest when
// the channel is opened again. A message may have arrived although its reply was lost.
void PopupChat::SendMessageOrRestoreText(int messageType, const std::string& text) {
  if (!currentChannel) return;
  const std::string channel = GetChannel(), to = currentChannel->GetToId();
  Core::sound()->Effect("osv_effect_chat_send");
  auto said = APIService::ChatNew(currentChannel->chatChannel, messageType, text, {},
                                  to.empty() ? std::nullopt : std::optional(to));
  const bool words = messageType == Type::text;
  if (!said || !said->answers.empty())  // the same message is pending
    return words ? RestoreTextToDraft(channel, text) : void();
  const Time before = SessionState<SocialState>()->LastLineTime(channel);
  said->answers.Add(
      Listener::Detached([=](const std::string&, const JSONObject& json, const Ref<cRequest>&) {
        const bool lost = json["noAnswer"].Bool(),
                   heard = SessionState<SocialState>()->HaveSaid(channel, text, before);
        // Shows the player's own message at once, even if the chat's channel is down.
        if (json["result"].Bool() && !heard && !SocketIOChat::instance()->IsOpen())
          APIService::ChatLogs(channel, false);
        if (json["result"].Bool() || (lost && heard) || !words) return;
        RestoreTextToDraft(channel, text);
        auto chat = Core::ui()->Get<PopupChat>();
        if (lost && chat) chat->doubted = {text, before};
      }));
}

// If a message whose reply was lost has arrived, removes its text from the field, so that it isn't
// sent twice.
void PopupChat::ClearDeliveredText() {
  if (doubted.text.empty() ||
      !SessionState<SocialState>()->HaveSaid(GetChannel(), doubted.text, doubted.since))
    return;
  if (ifChat->text() == doubted.text) ifChat->SetText("");
  doubted = {};
}

void PopupChat::RestoreTextToDraft(const std::string& channel, const std::string& text) {
  std::string& words = RetainedState<ChatDrafts>()->texts[channel];
  words = text + (words.empty() ? "" : " ") + words;
  auto chat = Core::ui()->Get<PopupChat>();
  if (chat && chat->GetChannel() == channel) chat->ShowRestoredText();
}

// Keeps the text in the field for this channel only.
void PopupChat::KeepDraft() {
  if (!currentChannel) return;
  RetainedState<ChatDrafts>()->texts[GetChannel()] = ifChat->text();
  ifChat->SetText("");
}

void PopupChat::ShowRestoredText() {
  const std::string words = std::exchange(RetainedState<ChatDrafts>()->texts[GetChannel()], "");
  if (words.empty()) return;
  const std::string all = words + (ifChat->text().empty() ? "" : " ") + ifChat->text();
  ifChat->SetText(all);
  ifChat->Select(all.size(), all.size());  // typing continues at the end
}

}  // namespace ostravel
