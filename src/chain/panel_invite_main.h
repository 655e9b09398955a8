// The KLAY earned by inviting friends, and what can be paid out.
#pragma once

#include "ui/ui.h"

namespace ostravel {

struct KlaytnDashboard;

class PanelInviteMain : public UI {
 public:
  Ptr<Text> txtPeriod, txtTotalKlay, txtRemainKlay, txtRemainKlayValue, txtTotalGetKlay,
      txtWithdrawComplete, txtBtnWithdrawKlay, txtTicket;
  Ptr<Node> imgSoldOut, panelLock, panelUnlock, btnWithdrawKlay, btnInvite;
  List<Ptr<Text>> txtRewardKlay, txtRewardItem;
  List<Ptr<Node>> panelRewards;  // for friends, growth, dragons, daily quests and packages
  Ref<KlaytnDashboard> klaytnDashboard;

  void Wake() override;
  void Enabled() override;
  void Render() override;

 private:
  void OnCampaign(const JSONObject& json);
  void GoToRewardSource(int source);
  void OnClickWithdraw();
  void RenderPossibleRewards();
};

}  // namespace ostravel
