#include "chain/popup_tier_bonus.h"

#include "engine/data/text.h"
#include "services/common.h"
#include "services/core.h"
#include "services/punctuation.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"

namespace ostravel {

FIELDS(PopupTierBonus, BackPopup, lstTierBonus)
FIELDS(NodeTierBonus, Item, imgBg, imgTier, txtStaking, txtResourceRegen, txtCrystalRegen,
       txtDsaRegen, txtMonsterRegen, txtMedalRegen, txtCVCReward, txtTroopsBuff)

void PopupTierBonus::SetTier(int tier) {
  curTier = tier;
  lstTierBonus->Set(Table::osvaStaking());
  const int place = lstTierBonus->items.Count() - 1 - tier;  // highest first
  if (place >= 0 && place < lstTierBonus->items.Count()) lstTierBonus->Select(place);
}

void NodeTierBonus::Render() {
  SetImage(imgTier, Core::res()->GetServerTier(data->tier));
  if (index == 0)
    SetText(txtStaking, Common::GetI2Text("tier_best"));
  else
    SetText(txtStaking, data->staking);
  const std::pair<Ptr<Text>, float> bonuses[] = {
      {txtResourceRegen, data->resource_regen}, {txtCrystalRegen, data->crystal_regen},
      {txtDsaRegen, data->dsa_regen},           {txtMonsterRegen, data->monster_regen},
      {txtMedalRegen, data->medal_bonus},       {txtCVCReward, data->cvc_reward},
      {txtTroopsBuff, data->troops_buff}};
  for (const auto& [text, share] : bonuses) SetText(text, punctuation::Percent(share * 100, "0.#"));
  const bool low = data->tier == 1 || data->tier == 2;
  for (const auto& text : {txtStaking, txtResourceRegen, txtCrystalRegen, txtDsaRegen,
                           txtMonsterRegen, txtMedalRegen, txtCVCReward, txtTroopsBuff})
    SetTextColor(text, selected() ? 0x000000 : low ? 0xC9BCD6 : 0xFFFFFF);
  SetImage(imgBg, selected() ? "Image/bg/bg_slot_01" : "Image/bg/bg_slot_02");
}

}  // namespace ostravel
