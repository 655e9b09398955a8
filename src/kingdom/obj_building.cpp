#include "kingdom/obj_building.h"

#include "engine/core/random.h"
#include "engine/core/settings.h"
#include "engine/data/mapper.h"
#include "engine/data/text.h"
#include "engine/draw/screen.h"
#include "engine/ui/tween.h"
#include "kingdom/building_kind.h"
#include "kingdom/kingdom_control.h"
#include "kingdom/kingdom_menu.h"
#include "kingdom/needs.h"
#include "kingdom/panel_alarm.h"
#include "kingdom/simulation.h"
#include "services/common.h"
#include "services/core.h"
#include "services/input_manager.h"
#include "services/sound_manager.h"
#include "state/city_codes.h"
#include "state/city_records.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/profile_records.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/flying.h"
#include "ui/obj_spine_ani.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(objBuilding, UI, imgBuildWall_Back, imgBuildWall_Front, imgBuilding, imgHarvestBg,
       imgHarvest, imgIcon, objDust_L, objDust_R, objBuilders, objBuildingAni, objActiveAni,
       objLevelupAni, traBuildingFxAni, objState, imgStateCancel, txtDesc, txtTime, slTime)

namespace {

void SetPictureWithSize(const Ptr<Image>& image, const std::string& path) {
  CityArt::SetSpriteWithSize(image, Core::res()->Get<Sprite>(path));
}

// Doesn't restart an animation that is playing already.
void LoopAnimation(const Ptr<objSpineAni>& figure, const char* animation) {
  auto* shown = figure->node()->HereOrBelow<Figure>(true);
  if (!shown || shown->player.animation() != animation) figure->PlayAnimation(animation, true);
}
void LoopAnimation(const Ptr<objSpineAni>& figure, const char* folder, const std::string& name,
                   const char* animation) {
  figure->SetSpine(folder, name);
  LoopAnimation(figure, animation);
}

constexpr float kBubble = 1.25f;  // scale of the bubble
// Size of the sign over a task. Positions before the wall are close together, so there it shows
// only the time.
constexpr Vec2 kSign{296, 88}, kSmallSign{196, 54};

}  // namespace

// --- creation and updates

void objBuilding::Start() {
  AddClick(imgHarvestBg->node(), Handler(this, &objBuilding::OnClickHarvest), false, false);
  AddButtonArea(imgHarvestBg->node(), 20, 20);
  SetScale(imgHarvestBg->node(), kBubble);
  AddClick(imgBuilding->node(), Handler(this, &objBuilding::OnClickBuilding), false, false);
  imgBuilding->touch_opaque = true;  // positions overlap in their corners
  AddClick(imgStateCancel, &objBuilding::OnClickStateCancel);
  ListenSuccess("/kingdom/task/all", &objBuilding::Render);
  Listen("s/task/update", &objBuilding::Render);
  Listen("s/task/new", &objBuilding::OnTaskNew);
  Listen("/kingdom/task/claim", &objBuilding::OnClaimTask);
  Listen("/kingdom/hospital/recover", &objBuilding::OnRecover);
  Listen("/kingdom/resource/harvest", &objBuilding::OnHarvest);
  ListenSuccess("/drago/lair/list", &objBuilding::OnLair);
  if (!buildingInfo) SetPictureWithSize(imgBuilding, "Image/kingdom/plot_empty");
  CheckTask();
  if (auto lesson = FindLessonComponent<TutorialTask>())
    for (auto* event : {&lesson->OnAddBuild, &lesson->OnAddResearch, &lesson->OnAddTrain,
                        &lesson->OnCompleteResearch, &lesson->OnCompleteBuild})
      event->Add(Handler(this, &objBuilding::OnTutorialTaskUpdate));
  EveryFixedFrame(Handler(this, &objBuilding::Refresh));
}

void objBuilding::SetBuildingInfo(const Ref<Buildings>& data, bool lvCheck) {
  bool grown = data && data->state == Consts::BuildingState::normal &&
               (!buildingInfo || buildingInfo->level != data->level || shownLevel != data->level);
  if (lvCheck && grown) {
    objLevelupAni->SetSpine("fx", "fx_build_lvup_02");
    objLevelupAni->PlayAnimation("animation", false);
    SetVisible(objLevelupAni, true);
  }
  buildingInfo = data;
  shownLevel = data ? data->level : 0;
  if (!data) {
    taskData = nullptr;
    SetVisible(objBuildingAni, false);
    imgBuilding->SetAlpha(1);
    SetPictureWithSize(imgBuilding, "Image/kingdom/plot_empty");
    SetVisible(imgHarvestBg, false);
    SetVisible(objState, false);
    UpdateScaffold();
    return;
  }
  Render();
}

const BuildingKind& objBuilding::Kind() const {
  return BuildingKind::Of(buildingInfo ? buildingInfo->code : 0);
}

// --- pictures

void objBuilding::Render() {
  if (!buildingInfo) return;
  Draw();
  DrawEffects();
  UI::SetImage(imgHarvest, Core::res()->GetHarvestImage(buildingInfo->code));
  signs = HeightAbovePosition() + 30;
  objState->SetPosition(Vec2{0, signs});
  CheckTask();
  ShowTask();
  PlaceBubble();
}

float objBuilding::HeightAbovePosition() const {
  return buildingInfo ? CityArt::HeightOf(buildingInfo->code, buildingInfo->level) : 60;
}

float objBuilding::HeightWithSign() const {
  for (const Node* sign : {imgHarvestBg->node(), objState.get()})
    if (sign->active())
      return sign->position().y +
             sign->size().y * (1 - sign->placement().pivot.y) * sign->scale().y;
  return HeightAbovePosition();
}

void objBuilding::Draw() {
  int code = buildingInfo->code;
  std::string name =
      std::to_string(code) + "_" + std::to_string(CityArt::StyleOf(buildingInfo->level));
  SetPictureWithSize(imgBuilding, "Image/kingdom/" + name);
  // An animated figure shows the whole building; the still picture below it only takes taps.
  const BuildingKind& kind = Kind();
  bool moves = kind.body == BuildingKind::kMoves;
  imgBuilding->SetAlpha(moves ? 0 : 1);
  SetVisible(objBuildingAni, moves);
  if (moves) {
    objBuildingAni->SetSpine("building", name);
    bool built = buildingInfo->state == Consts::BuildingState::normal;
    if (code == Consts::BuildingCode::dragonest)
      DrawDefendingDragon();
    else if (!kind.task)
      LoopAnimation(objBuildingAni, built ? "action" : "stay");
    // so that two mills don't move in step
    objBuildingAni->SetTimeScale(random::Range(0.9f, 1.1f));
  }
  if (kind.body == BuildingKind::kLively) {
    if (traBuildingFxAni->ChildCount() == 0)
      Core::res()->Instant<objSpineAni>(traBuildingFxAni)->node()->SetPosition(Vec2{});
    LoopAnimation(
        traBuildingFxAni->Child(0)->Get<objSpineAni>(), "building",
        std::to_string(code) + "_object_" + std::to_string(CityArt::StyleOf(buildingInfo->level)),
        "action");
  }
  UpdateScaffold();
}

void objBuilding::UpdateScaffold() {
  bool site = buildingInfo && buildingInfo->state == Consts::BuildingState::in_construct;
  for (auto& part : {imgBuildWall_Front, imgBuildWall_Back}) SetVisible(part, site);
  for (auto& dust : {objDust_L, objDust_R}) {
    SetVisible(dust, site);
    if (site) LoopAnimation(dust, "fx", "fx_build_dust", "animation");
  }
  SetVisible(objBuilders, site);
  if (!site) return;
  const BuildingKind& kind = Kind();
  objBuilders->node()->SetPosition(Vec2{0, kind.builders});
  CityArt::SetSpriteWithSize(imgBuildWall_Front,
                             Core::res()->GetBuildWallSprite(buildingInfo->code));
  imgBuildWall_Front->node()->SetPosition(kind.scaffold);
  UI::SetScale(imgBuildWall_Front->node(), kind.scaffoldSize);
  if (kind.outside) SetPictureWithSize(imgBuildWall_Back, "Image/kingdom/build_type01_2");
  SetVisible(imgBuildWall_Back, kind.outside);
}

void objBuilding::DrawEffects() {
  const BuildingKind& kind = Kind();
  if (*kind.effect) LoopAnimation(objActiveAni, "fx", kind.effect, "animation");
  SetVisible(objActiveAni,
             *kind.effect && buildingInfo->param && !buildingInfo->param->wounded.empty());
  UI::SetScale(objLevelupAni->node(), kind.cheer);
}

// Shows the first dragon that defends the city on its nest.
void objBuilding::DrawDefendingDragon() {
  constexpr int kDefends = 2;
  static constexpr const char* colours[] = {"drago_red", "drago_blue", "drago_yellow",
                                            "drago_green", "drago_purple"};
  auto defenders = Data()->GetDefenceDragos();
  for (auto& drago : dragos)
    if (drago->lair && drago->lair->status == kDefends) defenders.Add(drago);
  if (defenders.empty()) return LoopAnimation(objBuildingAni, "drago_lock");
  auto& parts = defenders[0]->parts;
  int attribute = parts.Count() > 2 ? parts[2]->attr : -1;
  if (attribute >= 0 && attribute < 5) LoopAnimation(objBuildingAni, colours[attribute]);
}

// --- tasks

Ref<TaskData> objBuilding::FindTaskOfKind() const {
  const int code = Kind().task;
  for (auto& task : Data()->kingdomTasks)
    if (code && task->code == code) return task;
  return nullptr;
}

void objBuilding::CheckTask() {
  const BuildingKind& kind = Kind();
  if (!kind.task) return;
  const auto work = FindTaskOfKind();
  bool done = work && work->status == Consts::TaskStatus::complete;
  bool works = work && !done;
  if (kind.body == BuildingKind::kMoves) LoopAnimation(objBuildingAni, works ? "action" : "stay");
  if (*kind.effect) SetVisible(objActiveAni, works);
  if (!works && !isLockHarvestImg) bubble.Show(done && kind.tapped);
}

void objBuilding::ShowTask() {
  taskData = FindTaskOfKind();
  // During an upgrade, barracks show only that, since others can train; so does an academy whose
  // research is complete.
  const bool done = taskData && taskData->status == Consts::TaskStatus::complete;
  if (!taskData || done || Kind().outside)
    if (auto site = Data()->GetBuildTask(positionCode)) taskData = site;
  SetVisible(objState, bool(taskData));
  if (!taskData) return;
  SetVisible(imgStateCancel, taskData->code == Consts::TaskCode::search);
  SetVisible(txtDesc, !Kind().outside);
  objState->SetSize(Kind().outside ? kSmallSign : kSign);
  totalTaskTime = float(taskData->time);
  const Json& about = taskData->param;
  std::string level = " Lv." + about["level"].Str(), text, icon;
  switch (taskData->code) {
    case Consts::TaskCode::build:
    case Consts::TaskCode::adv_build:
      text = Core::res()->GetBuildingName(about["buildingCode"].Int()) + level;
      icon = "Image/Icon/icon40_up";
      break;
    case Consts::TaskCode::train:
      text =
          Common::GetI2Text("desc_task_train", Common::ConvertCommaNumber(about["amount"].Long()));
      UI::SetImage(imgIcon, Core::res()->GetUITroop_sSpr(about["troopCode"].Int()));
      break;
    case Consts::TaskCode::research:
      text = Core::res()->GetResearchName(about["researchCode"].Int()) + level;
      UI::SetImage(imgIcon, Core::res()->GetResearchIcon(about["researchCode"].Int()));
      break;
    case Consts::TaskCode::search:
      text =
          Common::GetI2Text(about["searchType"].Int() == 0 ? "search_resource" : "search_monster");
      icon = "Image/Icon/icon40_search";
      break;
  }
  SetText(txtDesc, text);
  if (!icon.empty()) UI::SetImage(imgIcon, icon);
  RefreshGauge();
}

// Called ten times a second.
void objBuilding::Refresh() {
  if (buildingInfo) bubble.Refresh();
  RefreshGauge();
  PlaceBubble();
}

void objBuilding::RefreshGauge() {
  float remain = taskData ? float(Data()->GetRemainSec(taskData->expectedEnded)) : 0;
  if (remain <= 0) {
    if (objState->active()) SetVisible(objState, false);
    return;
  }
  slTime->SetValue(totalTaskTime > 0 ? (totalTaskTime - remain) / totalTaskTime : 0);
  const auto left = int64_t(remain);
  SetText(txtTime, Kind().outside ? Common::ConvertSecToTimeString6(left)  // fits a small sign
                                  : Common::ConvertSecToTimeString(left));
  KeepSignVisible();
}

// During an upgrade, the bubble is above the task's sign, so that both are readable.
void objBuilding::PlaceBubble() {
  Node* bubble = imgHarvestBg->node();
  const float both = (objState->size().y + bubble->size().y * kBubble) / 2;
  bubble->SetPosition(Vec2{0, objState->active() ? objState->position().y + both : signs - 5});
}

// Moves the sign of a building at the city's upper end down: it would be under the resource bar,
// the lord's portrait or an alarm.
void objBuilding::KeepSignVisible() {
  constexpr float kBar = 84;
  constexpr Vec2 kLord{470, 176};  // size of the upper left corner
  const Rect sign = objState->WorldRect();
  const Vec2 half = Screen::Units() / 2;
  const float edge = std::min(half.y - (sign.x < kLord.x - half.x ? kLord.y : kBar),
                              PanelAlarm::TopEdgeBelowAlarm(sign.x, sign.right()));
  const float scale = sign.h / std::max(1.f, objState->size().y);
  const float above = node()->WorldPosition().y + (signs + objState->size().y / 2) * scale - edge;
  const float most = scale > 0 ? std::clamp(above / scale, 0.f, signs) : 0;
  objState->SetPosition(Vec2{0, signs - most});
}

// --- taps

void objBuilding::OnClickBuilding() {
  if (Core::input()->IsDraggingOrZooming()) return;
  // A full hospital opens its menu, where it can be upgraded.
  if (buildingInfo && bubble.AlsoTakesBuildingTaps() && !bubble.WarnsOfFullHospital())
    return OnClickHarvest();
  auto city = KingdomControl::instance;
  bool open = city && city->menu && city->menu->node()->active();
  if (const char* sound = Kind().sound; *sound && !open)
    Core::sound()->Effect(std::string("osv_effect_") + sound);
  mBuildingCB(this);
}

void objBuilding::OnClickHarvest() {
  if (buildingInfo) bubble.OnTap();
}

void objBuilding::TapBubbleIfShown() {
  if (buildingInfo && bubble.AlsoTakesBuildingTaps() && !FindLessonComponent<TutorialTask>())
    OnClickHarvest();
}

void objBuilding::HideBubbleUntilReply() {
  isLockHarvestImg = true;
  bubble.Show(false);
}

void objBuilding::OnClickStateCancel() { AskToCancel(Data()->GetSearchTask()); }

// --- replies

void objBuilding::HarvestResource(int amount) {
  buildingInfo = Data()->GetBuildingInfo(positionCode);
  if (!buildingInfo || !buildingInfo->param) return;
  constexpr int kFarm = Consts::BuildingCode::farm;
  int cap = buildingInfo->param->cap, resource = std::max(0, buildingInfo->code - kFarm);
  int stores = cap > 0 ? amount / cap : 0;
  std::string sound = stores > 0 ? "osv_effect_resource_get" : "osv_effect_resource_get_single";
  Core::sound()->Effect(sound + std::to_string(resource + 1));
  On<GoodsWon>::Publish({node()->WorldPosition() + Vec3{0, 40}, resource, stores * 20});
}

void objBuilding::OnTaskNew() {
  if (Kind().task) Render();
}

void objBuilding::AnimatePower() { On<PowerWon>::Publish({node()->WorldPosition() + Vec3{0, 40}}); }

// Lessons claim without the server.
void objBuilding::OnTaskClaimedResearch() {
  bubble.Unlock();
  AnimatePower();
  Render();  // other tasks may be running here
}

void objBuilding::OnTutorialTaskUpdate() {
  if (buildingInfo && buildingInfo->code == Consts::BuildingCode::castle) isLockHarvestImg = true;
  Render();
}

void objBuilding::OnClaimTask(const JSONObject& json, const Ref<cRequest>& request) {
  if (!Kind().task) return;
  if (!json["result"].Bool()) {  // the player may try again
    auto refused = request ? Data()->GetBuildingInfo(request->param["position"].Int()) : nullptr;
    if (refused && refused->code != buildingInfo->code) return;
    isLockHarvestImg = false;
    return CheckTask();
  }
  if (json["buildingCode"].Int() == buildingInfo->code) OnTaskClaimedResearch();
}

void objBuilding::OnRecover(const JSONObject& json) {
  if (!buildingInfo || buildingInfo->code != Consts::BuildingCode::hospital) return;
  isLockHarvestImg = false;
  if (json["result"].Bool()) AnimatePower();
}

void objBuilding::OnLair(const JSONObject& json) {
  if (!buildingInfo || buildingInfo->code != Consts::BuildingCode::dragonest) return;
  dragos = ReadList<Ref<DragoData>>(json["dragos"]);
  DrawDefendingDragon();
}

void CityWindow::Open(const std::string& name, int position, int tab) {
  if (auto* window = dynamic_cast<CityWindow*>(Core::ui()->Open(name).get()))
    window->SetInfo(position, tab);
}

}  // namespace ostravel
