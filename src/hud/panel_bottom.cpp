#include "hud/panel_bottom.h"

#include "alliance/popup_alliance.h"
#include "engine/core/scenes.h"
#include "field/ui_field.h"
#include "net/api_chat.h"
#include "quest/popup_quest.h"
#include "services/common.h"
#include "services/core.h"
#include "services/on.h"
#include "shop/popup_inventory.h"
#include "social/popup_chat.h"
#include "social/popup_mail.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/social_records.h"
#include "state/social_state.h"
#include "ui/game_scene_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelBottom, UI, btnField, btnKingdom, btnQuest, btnInventory, btnMessage, btnGuild,
       btnReturn, objPanelMenus, panelChat, imgChannel, goChatReddot, lstChatLogs, nodeMainQuest)

namespace {
Ref<SocialState> ChatState() { return SessionState<SocialState>(); }

const On<Visits> visits{[](const Visits& now) {
  auto bottom = PanelBottom::instance;
  if (bottom) now.another ? bottom->VisitMode() : bottom->NormalMode();
}};
}  // namespace

Ptr<PanelBottom> PanelBottom::instance;

void PanelBottom::Start() {
  auto data = Data();
  ChatState()->OnChangedMsgList.Add(Handler(this, &PanelBottom::OnChangedMsgList));
  ChatState()->OnChangedChannel.Add(Handler(this, &PanelBottom::OnChangeChannel));
  instance = this;
  Listen("s/chat/new", &PanelBottom::OnChatNew);
  Listen("s/alliance/own", &PanelBottom::OnChangeChannel);
  for (const char* move : {"/kingdom/world/change", "/kingdom/world/immigration"})
    ListenSuccess(move, &PanelBottom::ShowChatAndFetchMissingLines);
  for (const char* reply : {"/chat/logs", "/kingdom/block"})
    ListenSuccess(reply, &PanelBottom::UpdateChat);
  bool onMap = Scenes::Active() == "Field";
  SetVisible(btnField, !onMap);
  SetVisible(btnKingdom, onMap);
  AddClick(btnField, [] { GameSceneManager::GoField(); });
  AddClick(btnKingdom, [] { GameSceneManager::GoKingdom(); });
  AddPopup<PopupQuest>(btnQuest);
  AddPopup<PopupInventory>(btnInventory);
  AddPopup<PopupMail>(btnMessage);
  AddPopup<PopupAlliance>(btnGuild);
  AddClick(panelChat, [] {
    if (auto chat = Core::ui()->Open<PopupChat>()) chat->defaultChannel = ChatState()->channel;
  });
  AddClick(imgChannel, &PanelBottom::ToggleChannel);
  AddClick(btnReturn, [] {
    if (auto* map = Find<UIField>()) map->OnReturn();
  });
  NormalMode();
  OnChangedMsgList();
  OnChangeChannel();
}

void PanelBottom::OnDestroy() {
  ChatState()->OnChangedMsgList.Remove(Handler(this, &PanelBottom::OnChangedMsgList));
  ChatState()->OnChangedChannel.Remove(Handler(this, &PanelBottom::OnChangeChannel));
  UI::OnDestroy();
}

void PanelBottom::NormalMode() {
  SetVisible(nodeMainQuest, true);
  SetVisible(objPanelMenus, true);
  SetVisible(btnReturn, false);
}

void PanelBottom::VisitMode() {
  SetVisible(nodeMainQuest, false);
  SetVisible(objPanelMenus, false);
  SetVisible(btnReturn, true);
}

// --- chat

void PanelBottom::ToggleChannel() {
  auto data = Data();
  if (!ChatState()->channel.starts_with("w")) {
    ChatState()->SetChannelToWorld();
  } else if (data->kingdom->allianceId.empty()) {
    return Core::ui()->AddToast(Common::GetI2Text("error_not_in_alliance"));
  } else {
    ChatState()->SetChannelToAllience();
  }
  ShowChatAndFetchMissingLines();
}

// Loads earlier lines after the player has come to a new world or alliance.
void PanelBottom::ShowChatAndFetchMissingLines() {
  OnChangeChannel();
  if (!ChatState()->GetChatNew(ChatState()->channel))
    APIService::ChatLogs(ChatState()->channel, false);
}

// Selects the channel of the player's current world or alliance, and shows its lines.
void PanelBottom::OnChangeChannel() {
  auto chat = ChatState();
  if (Data()->kingdom)
    chat->channel.starts_with("w") ? chat->SetChannelToWorld() : chat->SetChannelToAllience();
  ChangeChannelImage();
  UpdateChat();
}

void PanelBottom::ChangeChannelImage() {
  bool world = ChatState()->channel.starts_with("w");
  SetImage(imgChannel,
           world ? "Image/icon/icon50_chat_global_on" : "Image/icon/icon50_chat_guild_on");
}

void PanelBottom::UpdateChat() {
  constexpr int kInfo = 3, kTime = 5, kDate = 6;
  constexpr size_t kLines = 3;
  auto data = Data();
  auto& blocked = data->blockUserIds;
  const auto& all = ChatState()->GetChatLogs(ChatState()->channel);
  List<Ref<ChatLogData>> last;
  for (auto line = all.rbegin(); line != all.rend() && last.size() < kLines; ++line) {
    int type = (*line)->type;
    if (type == kInfo || type == kTime || type == kDate) continue;
    if (std::find(blocked.begin(), blocked.end(), (*line)->fromId) != blocked.end()) continue;
    last.insert(last.begin(), *line);
  }
  lstChatLogs->Renew(last);
}

void PanelBottom::OnChangedMsgList() {
  SetVisible(goChatReddot, !ChatState()->privateMsgList.empty());
}

}  // namespace ostravel
