#include "contest/shield_status.h"

#include "services/common.h"
#include "services/punctuation.h"
#include "state/contest_records.h"
#include "state/data_manager.h"
#include "state/ending.h"

namespace ostravel {

ShieldStatus::Phase ShieldStatus::Of(const ShrineData& site) {
  auto clock = DataManager::instance;
  if (site.fo && site.fo->param["inFinalApproach"].Bool()) return kCounting;
  if (!site.shield) return kOver;
  if (clock->GetRemainSec(site.shield->started) > 0) return kProtected;
  return clock->GetRemainSec(site.shield->ended) > 0 ? kOpen : kOver;
}

std::string ShieldStatus::Text(const ShrineData& site) {
  const Phase phase = Of(site);
  if (phase == kCounting) return Common::GetI2Text("cvc_calculating");
  const std::string text = Common::GetI2Text(phase == kOpen ? "not in protect" : "in protect");
  if (phase == kOver) return text;
  const Time until = phase == kOpen ? site.shield->ended : site.shield->started;
  return punctuation::Noted(
      text, Common::ConvertSecToTimeString(DataManager::instance->GetRemainSec(until)));
}

bool ShieldStatus::HasChanged(const ShrineData& site, Ending& ending) {
  if (!site.shield) return false;
  const auto& shield = *site.shield;
  return ending.HasCome(shield.started) || ending.HasCome(shield.ended) ||
         ending.HasCome(shield.next);
}

}  // namespace ostravel
