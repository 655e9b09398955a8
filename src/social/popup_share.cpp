#include "social/popup_share.h"

#include <algorithm>

#include "net/api_chat.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "services/time_manager.h"
#include "state/chat_codes.h"
#include "state/social_state.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupShare, BackPopup, lstChannels, btnShare)
FIELDS(NodeMailShare, Item, txtName, nodeProfileImg, imgIcon, imgCheck)

using Channel = Consts::ChatChannel;

void PopupShare::Start() {
  AddClick(btnShare, &PopupShare::OnClickShare);
  SetButtonInteractive(btnShare, false);  // until a channel is selected
  lstChannels->SetHandler(Handler(this, &PopupShare::OnSelect));
  Listen("s/chat/new", &PopupShare::OnChatNew);
  // A new alliance has a channel of its own, and friends may change their names.
  WatchQuery(
      lstChannels->node(), [] { return APIService::ChatChannels(); }, &PopupShare::OnChatChannels,
      {"s/alliance/own", "s/alliance/change"}, &PopupShare::ScheduleChannelRetry);
}

// A new private channel may be added to the list.
void PopupShare::OnChatNew() {
  const auto chat = SessionState<SocialState>();
  const auto isTheirs = [&](const auto& one) { return one->channel == chat->newchat->channel; };
  if (chat->newchat && chat->newchat->channel.starts_with("p") &&
      std::ranges::none_of(chat->personalChatChannels, isTheirs))
    Refetch();
}

void PopupShare::ScheduleChannelRetry() {
  constexpr float kPause = 3;
  Core::time()->Invoke(Handler(this, &PopupShare::Refetch), kPause);
}

void PopupShare::OnChatChannels() {
  data.clear();
  const auto chat = SessionState<SocialState>();
  for (const auto* channels : {&chat->chatChannels, &chat->personalChatChannels})
    for (const auto& one : *channels)
      if (Offers(*one) && !one->IsBlocked()) data.Add(one);
  lstChannels->Renew(data);
  SetButtonInteractive(btnShare, true);
  selectedIdx = lstChannels->selectedIndex;
  if (!data.empty()) return;
  // Without an alliance, only private channels are offered, and there are none.
  Core::ui()->AddErrorToast("not_in_alliance");
  Close();
}

// A second tap on a channel deselects it.
void PopupShare::OnSelect() {
  if (selectedIdx == lstChannels->selectedIndex) lstChannels->Unselect();
  selectedIdx = lstChannels->selectedIndex;
}

void PopupShare::OnClickShare() {
  if (selectedIdx < 0) return TellPlayer("", Common::GetI2Text("alert_select_chat_channel"));
  const auto channel = data[selectedIdx];
  const std::string to = channel->GetToId();
  said = Message();
  where = channel->channel;
  since = SessionState<SocialState>()->LastLineTime(where);
  Core::sound()->Effect("osv_effect_chat_send");
  Mutate(
      [&] {
        return APIService::ChatNew(channel->chatChannel, said.type, said.text, said.param,
                                   to.empty() ? std::nullopt : std::optional(to));
      },
      &PopupShare::Close);
}

// After a lost reply, the channel's lines show whether the message has arrived.
List<APIService::Query> PopupShare::SendResyncQueries() {
  return {APIService::ChatLogs(where, false)};
}

void PopupShare::OnResync() {
  if (!where.empty() && SessionState<SocialState>()->HaveSaid(where, said.text, since)) Close();
}

void NodeMailShare::Start() { AddClick(node(), &Item::Select); }

void NodeMailShare::Render() {
  constexpr int kChosen = 0x54FF00, kOther = 0xC9BCD6;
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
