#include "field/shield_status.h"

#include <algorithm>

#include "services/common.h"
#include "services/punctuation.h"
#include "state/contest_records.h"
#include "state/data_manager.h"
#include "state/expiry.h"

namespace ostravel {

ShieldStatus::Phase ShieldStatus::PhaseOf(const ShrineData& site) {
  auto clock = Data();
  if (site.fo && site.fo->param["inFinalApproach"].Bool()) return kCounting;
  if (!site.shield) return kOver;
  if (clock->GetRemainSec(site.shield->started) > 0) return kProtected;
  return clock->GetRemainSec(site.shield->ended) > 0 ? kOpen : kOver;
}

std::string ShieldStatus::Text(const ShrineData& site) {
  const Phase phase = PhaseOf(site);
  if (phase == kCounting) return Common::GetI2Text("cvc_calculating");
  const std::string text = Common::GetI2Text(phase == kOpen ? "not in protect" : "in protect");
  if (phase == kOver) return text;
  const Time until = phase == kOpen ? site.shield->ended : site.shield->started;
  return punctuation::Noted(text, Common::ConvertSecToTimeString(Data()->GetRemainSec(until)));
}

bool ShieldStatus::ConsumeChange(const ShrineData& site, Expiry& ending) {
  if (!site.shield) return false;
  const auto& shield = *site.shield;
  return ending.FiresOnce(shield.started) || ending.FiresOnce(shield.ended) ||
         ending.FiresOnce(shield.next);
}

float ShieldStatus::ElapsedProtectionShare(const Json& shield, int64_t secondsLeft) {
  auto time = [&](const char* when) { return ParseTime(shield[when].Str()).value_or(Time()); };
  const bool again = Data()->GetRemainSec(time("started")) < 1;
  const Time since = time(again ? "ended" : "since"), until = time(again ? "next" : "started");
  const double whole = since.ms && until.ms > since.ms ? until - since : kLongest;
  return std::clamp(1 - float(double(secondsLeft) / whole), 0.f, 1.f);
}

}  // namespace ostravel
