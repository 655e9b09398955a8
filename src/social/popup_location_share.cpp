#include "social/popup_location_share.h"

#include "net/api_service.h"
#include "services/common.h"
#include "state/codes.h"
#include "state/field_object.h"
#include "state/social_state.h"
#include "ui/list_view.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PopupLocationShare, BackPopup, lstChannels, btnShare)

void PopupLocationShare::SetInfo(const Ref<FieldObject>& fo) {
  loc = {fo->loc.Get(0), fo->loc.Get(1), fo->loc.Get(2)};
  if (fo->IsKingdom())
    strName = "kingdom?" + (fo->occupied ? fo->occupied->GetName() : "");
  else if (fo->IsCharm())
    strName = Format("Lv.{0}?charm_{1}", fo->level, fo->param["charmCode"].Int());
  else
    strName = Format("Lv.{0}?fo_{1}", fo->level, fo->code);
}

void PopupLocationShare::Start() {
  AddClick(btnShare, &PopupLocationShare::OnClickShare);
  lstChannels->SetHandler(Handler(this, &PopupLocationShare::OnSelect));
  Ask(
      lstChannels->node(), [] { APIService::ChatChannels(); }, &PopupLocationShare::OnChatChannels);
}

void PopupLocationShare::OnChatChannels(const JSONObject& json) {
  if (!json["result"].Bool()) return;
  data = Mine<SocialState>()->chatChannels;
  for (const auto& one : Mine<SocialState>()->personalChatChannels) data.Add(one);
  lstChannels->Set(data);
}

// A second tap takes the choice back.
void PopupLocationShare::OnSelect() {
  const int tapped = lstChannels->selectedIndex;
  lstChannels->UnselectAll();
  selectedIdx = selectedIdx == tapped ? -1 : tapped;
}

void PopupLocationShare::OnClickShare() {
  if (selectedIdx < 0) {
    if (auto alert = Core::ui()->Popup<PopupMessage>())
      alert->Alert("", Common::GetI2Text("alert_select_chat_channel"));
    return;
  }
  const auto channel = data[selectedIdx];
  const std::string to = channel->GetToId();
  Json place = Json::Array();
  for (int one : loc) place.Add(one);
  APIService::ChatNew(channel->chatChannel, Consts::ChatType::location, strName,
                      Json::Object().Set("loc", place),
                      to.empty() ? std::nullopt : std::optional(to));
  Hide();
}

}  // namespace ostravel
