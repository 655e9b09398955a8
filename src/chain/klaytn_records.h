// The campaign for inviting friends. All amounts of KLAY are in hundredths.
#pragma once

#include "state/forward.h"

namespace ostravel {

struct Klay : Record {
  int total = 0, used = 0;
};

struct KlipInfo : Record {
  std::string link;       // the invitation
  std::string publicKey;  // address of the player's Klip wallet, or ""
  int num_invitation_card = 0;
};

struct KlaytnTotalReward : Record {
  int klay = 0, item = 0;
};

struct TotalReward : Record {
  Ref<KlaytnTotalReward> invite, develop, dragon, dailyQuest, klayPackage;
};

struct KlaytnReward : Record {
  int claimed = 0, unclaimed = 0;
};

struct Period : Record {
  Time start, end;
};

struct KlaytnDashboard : Record {
  Ref<Klay> klay;
  Ref<KlipInfo> klipInfo;
  Ref<TotalReward> total_reward;
  Ref<KlaytnReward> reward;
  Ref<Period> period;
  bool isNew = false;  // a new kingdom earns rewards by growing

  static Ref<KlaytnDashboard> From(const Json& json);  // reads all parts of the reply
  std::string CampaignPeriodText() const;
};

struct KlaytnInvite : Record {
  int req = 0, res = 0;  // invited friends, and those who have joined
  Ref<KlipInfo> klipInfo;
  Ref<KlaytnTotalReward> total_reward;
};

// Whether a Klip wallet is linked; otherwise offers to link one.
bool CheckOrAskToLinkKlip(const Ref<KlipInfo>& info);
// Opens the invitation link, or tells what is missing.
void AskToInviteFriend(const Ref<KlipInfo>& info);

}  // namespace ostravel
