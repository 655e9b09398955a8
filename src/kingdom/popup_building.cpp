#include "kingdom/popup_building.h"

#include "engine/core/random.h"
#include "kingdom/building_info.h"
#include "kingdom/needs.h"
#include "kingdom/simulation.h"
#include "net/api_city.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/item_codes.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/obj_spine_ani.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(BuildPopup, KingdomFocusPopup, mAbilityInfo, mNeedResource, mNeedBuilding, txtInstantCost,
       txtBuildTime, btnInstantBuild, btnBuild)
FIELDS(PopupBuildingLevelUp, BuildPopup, mBuildParts, txtBeforeLv, txtAfterLv, txtTaskTime,
       panelAction, panelTask, btnBoost, imgTaskBuilding, barTaskTime)
FIELDS(PopupGround, BuildPopup, buildingAni, imgBuilding, btnBuilding)

void BuildPopup::ShowNeeds() {
  mAbilityInfo->SetInfo(mData->abilities);
  mNeedResource->SetInfo(mData->needs->items);
  mNeedBuilding->SetInfo(mData->needs->buildings);
  SetText(txtBuildTime, Common::ConvertSecToTimeString(mData->needs->time));
  mData->instantCrystal = Data()->GetNeedCrystal(mData->needs);
  SetText(txtInstantCost, Common::ConvertCommaNumber(mData->instantCrystal));
}

void BuildPopup::MarkMissingBuildings(const JSONObject& json) {
  if (json["err"]["code"].Str() == "not_enough_building")
    mNeedBuilding->ShowNotEnoughIndicator(true);
}

void BuildPopup::OnBuilt() {
  Core::sound()->Effect("osv_effect_building_upgrade");
  Close();
}

// --- upgrade

void PopupBuildingLevelUp::Start() {
  for (const char* news : {"s/task/update", "s/resource/update", "s/item/update"})
    Listen(news, &PopupBuildingLevelUp::OnNews);
  for (const char* news :
       {"s/building/update", "s/boost/update", "/kingdom/enter", "/kingdom/task/all"})
    Listen(news, &PopupBuildingLevelUp::OnBuildingUpdate);
  AddClick(btnInstantBuild, [this] { UpgradeAtOnceOrConfirmPrice(kUnasked); });
  AddClick(btnBuild, &PopupBuildingLevelUp::OnClickUpgrade);
  // During an upgrade, this button replaces the two above, so that a quick tap doesn't start the
  // next level.
  AddClick(btnBoost, [this] {
    const int place = position;
    Hide();
    CityWindow::Open("PopupBoost", place);
  });
  EveryFixedFrame(Handler(this, &PopupBuildingLevelUp::RenderTime));
  Compute();
  KingdomFocusPopup::Start();
}

void PopupBuildingLevelUp::Compute() {
  auto building = GetBuilding();
  mData = nullptr;
  if (!building || !Table::GetBuildingInfo(building->code, building->level + 1)) return;
  mData = Data()->GetUpgradeBuildingInfo(building->code, building->level + 1);
  constexpr int kPower = 1;
  if (mData->abilities.empty() || mData->abilities.back()->code != kPower) {
    auto power = Make<Abilities>();
    power->code = power->type = kPower;
    power->value = float(Table::GetBuildingInfo(building->code, building->level + 1)->power);
    mData->abilities.Add(power);
  }
}

void PopupBuildingLevelUp::Render() {
  auto building = GetBuilding();
  if (!building || !mData) return Close();  // destroyed, or at its highest level
  if (buildingInfo) buildingInfo->SetInfo(position, false);
  mBuildParts->SetInfo(building->code);
  SetText(txtBeforeLv, "Lv. " + std::to_string(building->level));
  SetText(txtAfterLv, "Lv. " + std::to_string(building->level + 1));
  ShowNeeds();
  mAbilityInfo->SetCurInfo(PanelBuildingInfo::AbilitiesOf(building->code, building->level));
  SetGrayscale(btnInstantBuild, LacksNestItems());
  task = Data()->GetBuildingTask(position);
  SetVisible(panelTask, bool(task));
  SetVisible(panelAction, !task);
  SetImage(imgTaskBuilding, Core::res()->GetUIBuildingSpr(building->code, -1));
  RenderTime();
}

void PopupBuildingLevelUp::RenderTime() {
  if (!task) return;
  int64_t remain = Data()->GetRemainSec(task->expectedEnded);
  SetText(txtTaskTime,
          remain > 0 ? Common::ConvertSecToTimeString(remain) : Common::GetI2Text("finished"));
  barTaskTime->SetValue(remain <= 0      ? 1
                        : task->time > 0 ? 1 - float(remain) / float(task->time)
                                         : 0);
}

void PopupBuildingLevelUp::OnClickUpgrade() {
  if (auto lesson = FindLessonComponent<TutorialBuild>()) {
    if (mNeedBuilding->WarnIfBuildingsMissing()) return;
    lesson->RunProcess(position, GetBuilding()->code);
    return Close();
  }
  UpgradeAndClose(false);
}

// The special items for a dragon's nest can't be bought with crystals.
bool PopupBuildingLevelUp::LacksNestItems() const {
  auto building = GetBuilding();
  if (!building || building->code != Consts::BuildingCode::dragonest) return false;
  auto next = Table::GetBuildingInfo(building->code, building->level + 1);
  return next && Data()->GetNumItem(Consts::ItemCode::dsa) < next->need_value_1;
}

void PopupBuildingLevelUp::UpgradeAtOnceOrConfirmPrice(int agreedPrice) {
  if (!GetBuilding() || !mData || mNeedBuilding->WarnIfBuildingsMissing()) return;
  if (LacksNestItems()) return Core::ui()->AddToast(Common::GetI2Text("error_not_enough_dsa"));
  if (mData->instantCrystal > agreedPrice)
    return AskAboutCrystals(mData->instantCrystal,
                            {this, &PopupBuildingLevelUp::UpgradeAtOnceOrConfirmPrice});
  UpgradeAndClose(true);
}

void PopupBuildingLevelUp::UpgradeAndClose(bool instant) {
  auto upgrade = [&] {
    return AddShownPrice(APIService::UpgradeBuilding(position, instant, GetBuilding()->level),
                         *mData, instant);
  };
  Mutate(upgrade, &PopupBuildingLevelUp::OnBuilt, &PopupBuildingLevelUp::MarkMissingBuildings);
}

void PopupBuildingLevelUp::OnNews(const std::string&, const JSONObject&) {
  if (!closing) Render();
}

void PopupBuildingLevelUp::OnBuildingUpdate(const std::string& cmd, const JSONObject& json) {
  Compute();
  OnNews(cmd, json);
}

// --- new building

const List<int> PopupGround::buildings = {
    Consts::BuildingCode::barrack, Consts::BuildingCode::farm, Consts::BuildingCode::lumbercamp,
    Consts::BuildingCode::quarry, Consts::BuildingCode::goldmine};

void PopupGround::Start() {
  for (int i = 0; i < btnBuilding.Count(); ++i) {
    btnBuilding[i]->SetInfo(buildings[i]);
    AddClick(btnBuilding[i]->node(), [this, i] { SelectBuilding(i); });
  }
  Listen("/kingdom/enter", &PopupGround::CloseIfBuilt);
  for (const char* store : {"s/resource/update", "s/item/update"})
    Listen(store, &PopupGround::UpdateNeedsAndPrice);
  Listen("s/boost/update", &PopupGround::OnBonusesChanged);
  AddClick(btnInstantBuild, [this] { StartConstructionAndClose(true); });
  AddClick(btnBuild, &PopupGround::OnClickBuild);
  auto data = Data();
  int first = buildings.IndexOf(data->PopupInitParam<int>(data->GetRecommendBuilding()));
  KingdomFocusPopup::Start();
  SelectBuilding(first);
}

// Closes if there is a building now: the reply to an earlier order was lost.
void PopupGround::CloseIfBuilt() {
  if (GetBuilding()) Close();
}

// Lowers the price in crystals when the player gains missing resources.
void PopupGround::UpdateNeedsAndPrice() {
  if (mData && !closing) ShowNeeds();
}

// The construction speed has changed.
void PopupGround::OnBonusesChanged() {
  if (mSelectIdx < 0 || closing) return;
  mData = Data()->GetUpgradeBuildingInfo(buildings[mSelectIdx], 1);
  ShowNeeds();
}

void PopupGround::SelectBuilding(int index) {
  if (index < 0 || index == mSelectIdx) return;
  mSelectIdx = index;
  mData = Data()->GetUpgradeBuildingInfo(buildings[index], 1);
  Render();
}

void PopupGround::Render() {
  if (mSelectIdx < 0) return;
  for (int i = 0; i < btnBuilding.Count(); ++i) btnBuilding[i]->SetSelect(i == mSelectIdx);
  ShowPreview();
  SetText(txtTitle, Core::res()->GetBuildingName(buildings[mSelectIdx]));
  if (buildingInfo) buildingInfo->SetData(buildings[mSelectIdx], 1);
  ShowNeeds();
}

void PopupGround::ShowPreview() {
  std::string name = std::to_string(buildings[mSelectIdx]);
  bool moves = bool(Core::res()->Get<FigureData>("building/" + name + "_1"));
  SetVisible(buildingAni, moves);
  SetVisible(imgBuilding, !moves);
  SetImage(imgBuilding, Core::res()->GetUIBuildingSpr(buildings[mSelectIdx]));
  if (!moves) return;
  buildingAni->SetSpine("building", name + "_1");
  buildingAni->PlayAnimation("action", true);
  buildingAni->SetTimeScale(random::Range(0.9f, 1.1f));
}

void PopupGround::OnClickBuild() {
  auto lesson = FindLessonComponent<TutorialBuild>();
  if (!lesson) return StartConstructionAndClose(false);
  if (mSelectIdx < 0) return;
  lesson->RunProcess(position, buildings[mSelectIdx]);
  Close();
}

void PopupGround::StartConstructionAndClose(bool instant) {
  if (mSelectIdx < 0) return;
  auto build = [&] {
    return AddShownPrice(APIService::BuildBuilding(position, buildings[mSelectIdx], instant),
                         *mData, instant);
  };
  Mutate(build, &PopupGround::OnBuilt, &PopupGround::MarkMissingBuildings);
}

}  // namespace ostravel
