#include "chain/klaytn_records.h"

#include "chain/wallet_manager.h"
#include "engine/data/mapper.h"
#include "engine/data/text.h"
#include "services/common.h"
#include "services/core.h"
#include "services/punctuation.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(Klay, Root, total, used)
FIELDS(KlipInfo, Root, link, publicKey, num_invitation_card)
FIELDS(KlaytnTotalReward, Root, klay, item)
FIELDS(TotalReward, Root, invite, develop, dragon, dailyQuest, klayPackage)
FIELDS(KlaytnReward, Root, claimed, unclaimed)
FIELDS(Period, Root, start, end)
FIELDS(KlaytnDashboard, Root, klay, klipInfo, total_reward, reward, period, isNew)
FIELDS(KlaytnInvite, Root, req, res, klipInfo, total_reward)

namespace {

template <class T>
void Fill(Ref<T>& part) {
  if (!part) part = Make<T>();
}

}  // namespace

Ref<KlaytnDashboard> KlaytnDashboard::From(const Json& json) {
  auto all = Read<KlaytnDashboard>(json);
  if (!all) return nullptr;
  Fill(all->klay), Fill(all->klipInfo), Fill(all->total_reward), Fill(all->reward);
  Fill(all->period);
  auto& from = *all->total_reward;
  for (auto* source :
       {&from.invite, &from.develop, &from.dragon, &from.dailyQuest, &from.klayPackage})
    Fill(*source);
  return all;
}

std::string KlaytnDashboard::CampaignPeriodText() const {
  const char* const kTime = "yyyy-MM-dd HH:mm:ss";
  if (!period->start || !period->end) return "";
  return punctuation::Labeled(
      Common::GetI2Text("event_period"),
      FormatValue(period->start, kTime) + " ~ " + FormatValue(period->end + -1, kTime));
}

bool CheckOrAskToLinkKlip(const Ref<KlipInfo>& info) {
  if (info && !info->publicKey.empty()) return true;
  AskPlayer(Common::GetI2Text("alert_link_klip_title"),
            Common::GetI2Text("alert_link_klip_content"),
            Handler::Detached([] { Core::wallet()->LinkKlip(); }));
  return false;
}

void AskToInviteFriend(const Ref<KlipInfo>& info) {
  if (!CheckOrAskToLinkKlip(info)) return;
  if (info->num_invitation_card <= 0)
    return TellPlayer(Common::GetI2Text("invitation_use"),
                      Common::GetI2Text("error_no_invitation_card"));
  AskPlayer(Common::GetI2Text("title_invite_friend"), Common::GetI2Text("content_invite_friend"),
            Handler::Detached([link = info->link] { WalletManager::OpenOutsidePage(link); }));
}

}  // namespace ostravel
