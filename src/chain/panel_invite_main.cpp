#include "chain/panel_invite_main.h"

#include "chain/klaytn_records.h"
#include "chain/popup_invite_klaytn.h"
#include "engine/data/text.h"
#include "net/api_quest.h"
#include "quest/popup_quest.h"
#include "services/common.h"
#include "services/core.h"
#include "state/data_manager.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(PanelInviteMain, UI, txtPeriod, txtTotalKlay, txtRemainKlay, txtRemainKlayValue,
       txtTotalGetKlay, txtWithdrawComplete, txtBtnWithdrawKlay, txtTicket, imgSoldOut, panelLock,
       panelUnlock, btnWithdrawKlay, btnInvite, txtRewardKlay, txtRewardItem, panelRewards)

namespace {

enum Source { kFriends, kGrowth, kDragons, kDaily, kPackages };
enum Tab { kEvents = 1, kOffers = 2 };

std::string AmountWithoutUnit(int klay) {
  const std::string text = Common::GetKlayText(klay), unit = " KLAY";
  return text.ends_with(unit) ? text.substr(0, text.size() - unit.size()) : text;
}

std::string Range(const KlaytnTotalReward& klay) {
  return AmountWithoutUnit(klay.klay) + " ~ " + Common::GetKlayText(klay.item);
}

}  // namespace

void PanelInviteMain::Wake() {
  ListenSuccess("/event/klaytn/list", &PanelInviteMain::OnCampaign);
  AddClick(btnWithdrawKlay, &PanelInviteMain::OnClickWithdraw);
  AddClick(btnInvite, [this] {
    if (klaytnDashboard) AskToInviteFriend(klaytnDashboard->klipInfo);
  });
  for (int i = 0; i < panelRewards.Count(); i++)
    AddClick(panelRewards[i], [this, i] { GoToRewardSource(i); });
}

void PanelInviteMain::Enabled() {
  auto* popup = node()->HereOrAbove<PopupInviteKlaytn>();
  if (popup && popup->campaign) OnCampaign(popup->campaign);
}

void PanelInviteMain::OnCampaign(const JSONObject& json) {
  if (auto told = KlaytnDashboard::From(json["dashboard"])) klaytnDashboard = told;
  Render();
}

void PanelInviteMain::Render() {
  if (!klaytnDashboard) return;
  const auto& all = *klaytnDashboard;
  const int claimed = all.reward->claimed, unclaimed = all.reward->unclaimed;
  SetText(txtTotalKlay, Common::GetI2Text("invite_total_klay",
                                          Common::ConvertCommaNumber(all.klay->total / 100)));
  SetVisible(txtRemainKlay, false);
  SetVisible(txtRemainKlayValue, false);
  SetVisible(imgSoldOut, true);
  SetText(txtPeriod, all.CampaignPeriodText());
  SetText(txtWithdrawComplete, Common::GetKlayText(claimed));
  SetText(txtTotalGetKlay, Common::GetKlayText(claimed + unclaimed));
  SetText(txtBtnWithdrawKlay, Common::GetKlayText(unclaimed));
  SetGrayscale(btnWithdrawKlay, unclaimed <= 0);
  SetText(txtTicket, all.klipInfo->num_invitation_card);
  SetGrayscale(btnInvite, all.klipInfo->num_invitation_card <= 0);
  SetVisible(panelLock, !all.isNew);
  SetVisible(panelUnlock, all.isNew);
  RenderPossibleRewards();
}

void PanelInviteMain::RenderPossibleRewards() {
  const auto& from = *klaytnDashboard->total_reward;
  SetText(txtRewardKlay[kFriends],
          Common::GetI2Text("klay_invite_desc", AmountWithoutUnit(from.invite->klay)));
  SetText(txtRewardItem[kFriends],
          Common::GetI2Text("invite_item", double(from.invite->item) / 10000));
  SetText(txtRewardKlay[kGrowth], Common::GetKlayText(from.develop->klay));
  SetText(txtRewardItem[kGrowth], Common::GetI2Text("invite_item", from.develop->item / 10000));
  SetText(txtRewardItem[kDragons], Range(*from.dragon));
  SetText(txtRewardKlay[kDaily],
          Common::GetI2Text("klay_daily_desc", AmountWithoutUnit(from.dailyQuest->klay)));
  const auto& offers = *from.klayPackage;  // some earn more than others
  SetText(txtRewardItem[kPackages],
          offers.item > offers.klay ? Range(offers) : Common::GetKlayText(offers.klay));
}

void PanelInviteMain::GoToRewardSource(int source) {
  auto popup = Core::ui()->Get<PopupInviteKlaytn>();
  if (!klaytnDashboard || !popup) return;
  if (source == kDragons)
    return Core::ui()->TooltipDesc(panelRewards[source], Common::GetI2Text("klay_dragon_text"));
  if (source == kDaily) {
    if (auto quests = Core::ui()->Open<PopupQuest>()) quests->SetDailyQuest();
    return popup->Close();
  }
  if (source == kPackages) return popup->OnSelectTab(kOffers);
  if (source == kGrowth && !klaytnDashboard->isNew) return;
  Data()->popupInitParam = source;  // the event to open
  popup->OnSelectTab(kEvents);
}

void PanelInviteMain::OnClickWithdraw() {
  if (!klaytnDashboard) return;
  if (klaytnDashboard->reward->unclaimed <= 0)
    return Core::ui()->AddToast(Common::GetI2Text("error_no_unclaimed_klay"));
  if (!CheckOrAskToLinkKlip(klaytnDashboard->klipInfo)) return;
  auto withdraw = [this] { Mutate([] { return APIService::KlaytnWithdraw(); }, &UI::Render); };
  AskPlayer(Common::GetI2Text("invite_withdraw"), Common::GetI2Text("confirm_claim_klay"),
            Handler(this, withdraw));
}

}  // namespace ostravel
