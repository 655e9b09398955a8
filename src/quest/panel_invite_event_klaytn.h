// The campaign's targets, and the progress of the invited friends.
#pragma once

#include "quest/event_page.h"

namespace ostravel {

struct KlaytnInvite;
struct KlipInfo;

class PanelInviteEventKlaytn : public EventPage {
 public:
  Ptr<Node> btnInvite, panelInvite;
  Ptr<Text> txtTicket, txtInviteTicketReq, txtInviteAccepted, txtInviteReward;
  Ref<KlipInfo> klipInfo;
  Ref<KlaytnInvite> klaytnInvite;

  void Wake() override;
  void Enabled() override;
  void Render() override;

 protected:
  void OnInfo(const JSONObject& json, const Ref<cRequest>& request) override;
  void FetchInfo() override;

 private:
  void OnCampaign(const JSONObject& json);
  void ShowLoadedDetailsIfStillSelected(const JSONObject&, const Ref<cRequest>& request);
};

}  // namespace ostravel
