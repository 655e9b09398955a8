#include "field/popup_migration.h"

#include "engine/data/mapper.h"
#include "net/api_worlds.h"
#include "services/common.h"
#include "services/core.h"
#include "state/city_records.h"
#include "state/contest_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/menu_rows.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(CheckMigration, Root, limitPower, hasKing, needCrystal, condition)
FIELDS(PopupMigration, BackPopup, goMain, btnDisable, btnMigration, txtLimitPower, txtNeedCrystal,
       lstNodConditions)

void PopupMigration::Start() {
  SetVisible(btnDisable, false);
  SetVisible(btnMigration, false);
  AddClick(btnMigration, &PopupMigration::OnClickMigration);
  // There is no push when the last of the wounded is healed.
  EveryFixedFrame(Handler(this, [this] {
    auto task = Data()->kingdom->GetHealTask();
    if (task && healing.FiresOnce(task->expectedEnded)) Refetch();
  }));
  // Conditions may change meanwhile: troops come home, wounds heal, crystals arrive. After a
  // refusal, all of them would look unmet.
  WatchQuery(
      goMain, [this] { return APIService::CheckMigration(worldId); },
      &PopupMigration::OnCheckMigration,
      {"s/task/new", "s/task/update", "s/alliance/own", "s/crystal/update"},
      &PopupMigration::Close);
}

void PopupMigration::OnCheckMigration(const JSONObject& json) {
  healing.IgnorePastEnds();
  data = Read<ostravel::CheckMigration>(json);
  Render();
}

void PopupMigration::Render() {
  if (!data) return;
  const auto given = data->condition ? *data->condition : condition();
  const bool met[] = {given.no_march, given.no_alliance, given.no_wounded, given.has_crystal,
                      given.limit_time};
  // Enabled as soon as one condition is met: the server decides.
  const bool open = data->hasKing && std::any_of(std::begin(met), std::end(met), std::identity());
  SetText(txtLimitPower, !data->hasKing ? Common::GetI2Text("migration_no_king")
                         : data->limitPower == 0
                             ? Common::GetI2Text("limit_power_0")
                             : Common::GetI2Text("migration_limit_power",
                                                 Common::ConvertCommaNumber(data->limitPower)));
  SetText(txtNeedCrystal, std::to_string(data->needCrystal));
  SetVisible(btnMigration, open);
  SetVisible(btnDisable, !open);
  for (int i = 0; i < lstNodConditions.Count(); ++i) lstNodConditions[i]->NoCondition(met[i]);
}

void PopupMigration::OnClickMigration() {
  AskPlayer(Common::GetI2Text("migration"), Common::GetI2Text("migration_confirmation"),
            Handler(this, [this] {
              Mutate([this] { return APIService::ImMigration(worldId); }, &PopupMigration::Close,
                     &PopupMigration::RefetchConditions);
            }));
}

// Moving may no longer be possible.
void PopupMigration::RefetchConditions() { FetchArea(goMain); }

}  // namespace ostravel
