// The chat: a list of channels, and the lines of the selected one.
#pragma once

#include <unordered_set>

#include "state/social_records.h"
#include "ui/popup.h"

namespace ostravel {

class ChatLines;
class ListView;
class PanelEmojiTooltip;

class PopupChat : public MainPopup {
 public:
  static constexpr int CHAT_PER_PAGE = 30;

  std::string defaultChannel;  // the channel to select first
  Ref<ChannelData> currentChannel;
  Ptr<ListView> lstGroup, lstPerson;
  Ptr<ChatLines> lstChatLogs;
  Ptr<Input> ifChat;
  Ptr<Node> btnSend, btnEmoji, btnDeleteChat;
  Ptr<PanelEmojiTooltip> panelEmojiTooltip;

  void SetDefaultChannel(const std::string& channel) { defaultChannel = channel; }
  std::string GetChannel() const { return currentChannel ? currentChannel->channel : ""; }
  void Submit();
  void More();  // loads older lines

  void Start() override;

 private:
  // --- channels
  void ListChannelsAndSelectOne();
  void OnChatChannels();
  void ScheduleChannelRetry();
  void OnGroupSelect() { OnSelect(lstGroup, lstPerson); }
  void OnPersonSelect() { OnSelect(lstPerson, lstGroup); }
  void OnSelect(const Ptr<ListView>& list, const Ptr<ListView>& other);
  void OnBlock(const JSONObject& json);
  void OnDeleteChannel();

  // --- lines
  void ShowLogs();
  List<Ref<ChatLogData>> GetChatLogs() const;
  void UpdateChat();
  void AddChat(const Ref<ChatLogData>& chat);
  void AddSeparator(int type, Time from, const std::string& separatorId);
  int GetCount() const { return shown; }
  void OnChatLogs(const JSONObject& json);
  void MarkAllLoadedIfEmpty(const JSONObject& json);
  bool HasLine(const ChatLogData& chat) const;
  void OnChatNew();
  void LoadOlderAfterPull();

  // --- sending
  void OnReturn(std::string text);
  void ScheduleInputFocus();
  void SubmitEmoji();
  void SubmitText();
  void SendMessageOrRestoreText(int messageType, const std::string& text);
  static void RestoreTextToDraft(const std::string& channel, const std::string& text);
  void KeepDraft() override;
  void ShowRestoredText();
  void ClearDeliveredText();

  struct {
    std::string text;
    Time since;
  } doubted;                                     // a message whose reply was lost
  std::unordered_set<std::string> dictChatLogs;  // ids of the rows
  int shown = 0;                                 // number of rows that are messages
  // The player has pulled the list: loads older lines when it has moved back.
  bool isLoading = false;
  // The channel whose very first line has been loaded.
  std::string begun;
};

}  // namespace ostravel
