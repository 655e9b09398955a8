#include "social/popup_mail_share.h"

#include "net/api_service.h"
#include "services/common.h"
#include "state/codes.h"
#include "state/social_state.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupMailShare, BackPopup, lstChannels, btnShare)
FIELDS(NodeMailShare, Item, data, txtName, nodeProfileImg, imgIcon, imgCheck)

using Channel = Consts::ChatChannel;

void PopupMailShare::SetInfo(const std::string& id, const std::string& subject) {
  mailId = id;
  mailSubject = subject;
}

void PopupMailShare::Start() {
  AddClick(btnShare, &PopupMailShare::OnClickShare);
  lstChannels->SetHandler(Handler(this, &PopupMailShare::OnSelect));
  Ask(
      lstChannels->node(), [] { APIService::ChatChannels(); }, &PopupMailShare::OnChatChannels);
}

void PopupMailShare::OnChatChannels(const JSONObject& json) {
  if (!json["result"].Bool()) return;
  data.clear();
  const auto chat = Mine<SocialState>();
  for (const auto& one : chat->chatChannels)
    if (one->chatChannel == Channel::guild) data.Add(one);
  for (const auto& one : chat->personalChatChannels) data.Add(one);
  lstChannels->Set(data);
}

// A second tap takes the choice back.
void PopupMailShare::OnSelect() {
  const int tapped = lstChannels->selectedIndex;
  lstChannels->UnselectAll();
  selectedIdx = selectedIdx == tapped ? -1 : tapped;
}

void PopupMailShare::OnClickShare() {
  if (selectedIdx < 0) {
    if (auto alert = Core::ui()->Popup<PopupMessage>())
      alert->Alert("", Common::GetI2Text("alert_select_chat_channel"));
    return;
  }
  const auto channel = data[selectedIdx];
  const std::string to = channel->GetToId();
  APIService::ChatNew(channel->chatChannel, Consts::ChatType::mail, mailSubject,
                      Json::Object().Set("mailId", mailId),
                      to.empty() ? std::nullopt : std::optional(to));
  Close();
}

void NodeMailShare::Start() { AddClick(node(), &Item::Select); }

void NodeMailShare::Render() {
  constexpr int kChosen = 0x54FF00, kOther = 0x717F9E;
  const bool chosen = selected(), personal = data->chatChannel == Channel::user,
             world = data->chatChannel == Channel::world;
  SetVisible(imgIcon, !personal);
  SetVisible(nodeProfileImg, personal);
  if (personal)
    nodeProfileImg->SetData(data->faceCode, data->kingdomId, false);
  else
    SetImage(imgIcon, std::string("Image/icon/icon50_chat_") + (world ? "global" : "guild") +
                          (chosen ? "_on" : ""));
  SetText(txtName,
          personal ? data->title : Common::GetI2Text(world ? "CHAT_WORLD" : "CHAT_ALLIANCE"));
  SetTextColor(txtName, chosen ? kChosen : kOther);
  SetVisible(imgCheck, chosen);
}

}  // namespace ostravel
