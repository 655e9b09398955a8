// The main screen's lower edge: ways to the map and the large windows, and the last words of chat.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class PanelBottom : public UI {
 public:
  static Ptr<PanelBottom> instance;

  Ptr<Node> btnField, btnKingdom, btnQuest, btnInventory, btnMessage, btnGuild, btnReturn,
      objPanelMenus, panelChat, imgChannel, goChatReddot;
  Ptr<ListView> lstChatLogs;
  Ptr<Node> nodeMainQuest;

  void NormalMode();
  void VisitMode();
  void OnChangeChannel();
  void ChangeChannelImage();
  void ToggleChannel();
  void UpdateChat();

  void Start() override;
  void OnDestroy() override;

 private:
  void OnChangedMsgList();
  void ListenIn();
  void OnChatNew(const std::string&, const JSONObject&) { UpdateChat(); }
  void OnReply(const std::string&, const JSONObject& json);
};

}  // namespace ostravel
