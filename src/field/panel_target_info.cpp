#include "field/panel_target_info.h"

#include <algorithm>

#include "field/grid.h"
#include "services/common.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/shop_records.h"
#include "state/table.h"

namespace ostravel {

FIELDS(PanelMonsterInfo, UI, panelInfo, panelReward, btnInfo, btnReward, txtLabel, txtXp, txtHp,
       txtAttack, txtDefense, txtDesc, txtRemain, lstReward, imgRemain)
FIELDS(PanelCharmInfo, UI, txtDesc, txtName)
FIELDS(PanelWatchTowerUserInfo, BackPopup, txtName, txtPower, txtLocation)

// --- a monster

void PanelMonsterInfo::Start() {
  AddClick(btnReward, [this] { ShowReward(true); });
  AddClick(btnInfo, [this] { ShowReward(false); });
  Listen("s/field/object/update", &PanelMonsterInfo::UpdateHealth);
}

// Other players may attack the monster while this one chooses troops.
void PanelMonsterInfo::UpdateHealth() {
  if (fo && fo->param["value"]) ShowHealth(fo->param["value"].Int());
}

void PanelMonsterInfo::ShowReward(bool reward) {
  SetVisible(panelReward, reward);
  SetVisible(panelInfo, !reward);
  SetText(txtLabel, Common::GetI2Text(reward ? "potential_reward" : "monster_info"));
}

void PanelMonsterInfo::Set(const Ref<FieldObject>& o) {
  fo = o->FromMap();
  Render();
}

void PanelMonsterInfo::Render() {
  if (!fo) return;
  monster = Table::GetMonsterByCode(fo->code, std::max(fo->level, 1));  // 0 in the first lesson
  if (!monster) return;
  SetText(txtXp, Common::GetI2Text("XP", Common::ConvertCommaNumber(monster->xp)));
  SetText(txtHp, monster->amount);
  SetText(txtAttack, monster->attack);
  SetText(txtDefense, monster->defense);
  SetText(txtDesc, Common::GetI2Text("fo_desc_" + std::to_string(fo->code)));
}

void PanelMonsterInfo::SetInfo(int hp, const List<Ref<ItemData>>& items) {
  lstReward->Set(items);
  ShowHealth(hp);
}

void PanelMonsterInfo::ShowHealth(int hp) {
  if (!monster) return;
  const int left = std::min(monster->amount, hp);
  SetText(txtRemain,
          Common::ConvertCommaNumber(left) + "/" + Common::ConvertCommaNumber(monster->amount));
  SetGauge(imgRemain, monster->amount > 0 ? float(left) / float(monster->amount) : 0);
}

// --- a charm

void PanelCharmInfo::Set(const Ref<FieldObject>& o) {
  fo = o;
  charmData = Table::GetCharmData(o->param["charmCode"].Int());
  Render();
}

void PanelCharmInfo::Render() {
  if (!charmData) return;
  SetText(txtName, Common::GetI2Text("charm_" + std::to_string(charmData->code)));
  SetText(txtDesc,
          Core::res()->GetAbilityName(charmData->ability_1) +
              Core::res()->GetAbilityDesc(charmData->ability_type_1, charmData->ability_value_1,
                                          charmData->ability_1));
}

// --- the own kingdom

void PanelWatchTowerUserInfo::Render() {
  auto& kingdom = *Data()->kingdom;
  SetText(txtName, kingdom.name);
  SetText(txtPower, kingdom.power);
  if (auto castle = Grid::GetMap(kingdom.fieldObjectId)) SetText(txtLocation, castle->axis());
}

}  // namespace ostravel
