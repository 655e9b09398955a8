#include "quest/panel_invite_event_klaytn.h"

#include "chain/klaytn_records.h"
#include "chain/popup_invite_klaytn.h"
#include "engine/data/mapper.h"
#include "services/common.h"
#include "state/data_manager.h"
#include "state/shop_records.h"

namespace ostravel {

FIELDS(PanelInviteEventKlaytn, EventPage, btnInvite, panelInvite, txtTicket, txtInviteTicketReq,
       txtInviteAccepted, txtInviteReward)

void PanelInviteEventKlaytn::Wake() {
  EventPage::Wake();
  ListenSuccess("/event/klaytn/list", &PanelInviteEventKlaytn::OnCampaign);
  AddClick(btnInvite, [this] { AskToInviteFriend(klipInfo); });
  SetVisible(goSub, false);
}

void PanelInviteEventKlaytn::Enabled() {
  auto* popup = node()->HereOrAbove<PopupInviteKlaytn>();
  if (popup && popup->campaign) OnCampaign(popup->campaign);
}

// Keeps the selected event, unless a tap on a reward has chosen another one.
void PanelInviteEventKlaytn::OnCampaign(const JSONObject& json) {
  auto data = Data();
  const bool isKnown = eventInfoData && !data->popupInitParam.has_value();
  klipInfo = Read<KlipInfo>(json["klipInfo"]);
  selectedEventIdx = data->PopupInitParam<int>(selectedEventIdx);
  data->popupInitParam.reset();
  if (!isKnown) return ShowEvents(json, false);
  ShowDots(json);
  FetchInfo();
}

void PanelInviteEventKlaytn::FetchInfo() {
  auto chosen = events.Get(selectedEventIdx);
  if (!chosen) return;
  Query(
      goSub->active() ? nullptr : goMain,
      [chosen] {
        return APIService::SendQuery("/event/klaytn/info/invite", {{"rootEventId", chosen->_id}});
      },
      &PanelInviteEventKlaytn::OnInfo, &PanelInviteEventKlaytn::ShowLoadedDetailsIfStillSelected,
      1);
}

void PanelInviteEventKlaytn::ShowLoadedDetailsIfStillSelected(const JSONObject&,
                                                              const Ref<cRequest>& request) {
  if (IsSelected(request)) ShowLoadedDetailsOrHide();
}

void PanelInviteEventKlaytn::OnInfo(const JSONObject& json, const Ref<cRequest>& request) {
  if (!IsSelected(request)) return;
  StoreInfo(json);
  klaytnInvite = Read<KlaytnInvite>(json["invite"]);
  if (klaytnInvite && klaytnInvite->klipInfo) klipInfo = klaytnInvite->klipInfo;
  Render();
  ShowLoadedDetailsOrHide();
}

void PanelInviteEventKlaytn::Render() {
  if (!eventInfoData) return;
  const int cards = klipInfo ? klipInfo->num_invitation_card : 0;
  RenderTitleAndTimes();
  SetText(txtTicket, cards);
  SetGrayscale(btnInvite, cards <= 0);
  SetImage(imgEvent, "Image/img/event/event_" + std::to_string(mastCode));
  const auto& friends = klaytnInvite;
  SetVisible(panelInvite, selectedEventIdx == 0 && friends);
  if (friends) {
    SetText(txtInviteTicketReq, friends->req);
    SetText(txtInviteAccepted, friends->res);
    SetText(txtInviteReward,
            Common::GetKlayText(friends->total_reward ? friends->total_reward->klay : 0));
  }
  RenderTargets();
}

}  // namespace ostravel
