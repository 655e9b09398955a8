#include "kingdom/popup_wall.h"

#include <algorithm>

#include "kingdom/building_info.h"
#include "net/api_city.h"
#include "services/common.h"
#include "services/core.h"
#include "services/punctuation.h"
#include "services/sound_manager.h"
#include "state/ability_codes.h"
#include "state/city_records.h"
#include "state/data_manager.h"

namespace ostravel {

FIELDS(PopupWall, KingdomFocusPopup, imgDurability, txtDurability, txtState, btnInstantBuild,
       txtInstantCost, btnRepair, txtRepairTime, txtAtkBuf, txtDefBuf, goMain)

namespace {

using Ability = Consts::AbilityCode;

constexpr int64_t kRepairPause = 1800;

// Seconds that a fire burns.
int64_t BurnTime(int fireType) {
  using Fire = Consts::FireType;
  return fireType == Fire::big_fire ? 1800 : fireType == Fire::small_fire ? 1200 : 0;
}

}  // namespace

void PopupWall::Start() {
  Listen("s/wall/update", &PopupWall::OnWallUpdate);
  AddClick(btnInstantBuild,
           [this] { Mutate(goMain, APIService::WallExtinguish, &PopupWall::OnWallUpdate); });
  AddClick(btnRepair, [this] {
    Core::sound()->Effect("osv_effect_wall_repair");
    Mutate(goMain, APIService::WallRepair, &PopupWall::OnWallUpdate);
  });
  EveryFixedFrame(Handler(this, &PopupWall::UpdateDurabilityAndRepairPause));
  KingdomFocusPopup::Start();
  // Bonuses change its strength.
  WatchQuery(goMain, APIService::WallInfo, &PopupWall::OnWallUpdate, {"s/boost/update"});
}

void PopupWall::OnWallUpdate() {
  wall = Data()->wall;
  Render();
}

bool PopupWall::IsBurning() const {
  return wall && Data()->GetFlowSec(wall->lastFireDate) < BurnTime(wall->fireType);
}

void PopupWall::Render() {
  RenderState();
  if (!wall) return;
  SetText(txtInstantCost, Common::ConvertCommaNumber(wall->costForExtinguish));
  RenderDurability(wall->durability);
}

void PopupWall::RenderState() {
  bool burning = IsBurning();
  SetVisible(btnInstantBuild, burning);
  if (wall)
    SetText(txtState,
            Common::GetI2Text(burning                                  ? "wall_fire_desc"
                              : wall->durability < wall->maxDurability ? "wall_damaged_desc"
                                                                       : "wall_good_desc"));
}

void PopupWall::RenderDurability(int durability) {
  bool damaged = wall->durability < wall->maxDurability;
  // readable on a dark background
  const char* color = damaged ? "<color=#ff9a80>" : "<color=#A8C2EA>";
  std::string now = Common::ConvertCommaNumber(durability),
              most = " / " + Common::ConvertCommaNumber(wall->maxDurability);
  SetText(txtDurability, damaged ? "<color=#951f19>" + now + "</color>" + most : now + most);
  SetImage(imgDurability, damaged ? "Image/img/gauge_wall_empty" : "Image/img/gauge_wall_full");
  auto bonus = [color](float share) {
    return color + ("+ " + punctuation::Percent(double(share) * 100, "0.00")) + "</color>";
  };
  SetText(txtAtkBuf, bonus(wall->atkBuf));
  SetText(txtDefBuf, bonus(wall->defBuf));
  SetGauge(imgDurability,
           wall->maxDurability > 0 ? float(durability) / float(wall->maxDurability) : 0);
  SetVisible(btnRepair, damaged);
}

void PopupWall::UpdateDurabilityAndRepairPause() {
  if (!wall) return;
  auto data = Data();
  RenderState();
  if (IsBurning()) {
    int64_t lost = data->GetFlowSec(wall->lastCheckDate);
    auto left = int(std::clamp<int64_t>(wall->durability - lost, 0, wall->maxDurability));
    float share = wall->maxDurability > 0 ? float(left) / float(wall->maxDurability) : 0;
    wall->atkBuf = data->ApplyBoost(Ability::wall_attack_buff, 0) * share;
    wall->defBuf = data->ApplyBoost(Ability::wall_defense_buff, 0) * share;
    RenderDurability(left);
  }
  if (wall->durability >= wall->maxDurability) return;
  int64_t pause = std::max<int64_t>(0, kRepairPause - data->GetFlowSec(wall->lastRepairDate));
  SetButtonInteractive(btnRepair, pause == 0);
  SetText(txtRepairTime, Common::ConvertSecToTimeString(pause));
  SetVisible(txtRepairTime, pause > 0);
}

}  // namespace ostravel
