// The campaign for friends. All KLAY are in hundredths.
#pragma once

#include "state/forward.h"

namespace ostravel {

struct Klay : Record {
  int total = 0, used = 0;
};

struct KlipInfo : Record {
  std::string link;       // for friends
  std::string publicKey;  // of the player's Klip wallet; "" while none is linked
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
  bool isNew = false;  // a young kingdom, which earns by growing

  static Ref<KlaytnDashboard> From(const Json& json);  // with all its parts
  std::string PeriodText() const;
};

struct KlaytnInvite : Record {
  int req = 0, res = 0;  // friends who were invited, and those who came
  Ref<KlipInfo> klipInfo;
  Ref<KlaytnTotalReward> total_reward;
};

// Who has no Klip wallet is offered to link it.
bool HasKlip(const Ref<KlipInfo>& info);
// Opens the link for a friend, or says what is missing.
void InviteFriend(const Ref<KlipInfo>& info);

}  // namespace ostravel
