// The lower edge of the main screen: buttons for the map and large windows, and the latest chat
// lines.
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
  void ShowChatAndFetchMissingLines();
  void OnChatNew(const std::string&, const JSONObject&) { UpdateChat(); }
};

}  // namespace ostravel
