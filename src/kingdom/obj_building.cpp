#include "kingdom/obj_building.h"

#include "engine/core/random.h"
#include "engine/core/settings.h"
#include "engine/data/mapper.h"
#include "engine/data/text.h"
#include "engine/ui/tween.h"
#include "hud/panel_top.h"
#include "kingdom/kingdom_control.h"
#include "kingdom/kingdom_menu.h"
#include "net/api_service.h"
#include "services/common.h"
#include "services/core.h"
#include "services/input_manager.h"
#include "services/resource_manager.h"
#include "services/sound_manager.h"
#include "state/city_records.h"
#include "state/codes.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/profile_records.h"
#include "state/rows.h"
#include "state/table.h"
#include "tutorial/simulation.h"
#include "ui/obj_spine_ani.h"
#include "ui/popup_message.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(objBuilding, UI, imgBuildWall_Back, imgBuildWall_Front, imgBuilding, imgHarvestBg,
       imgHarvest, imgIcon, objDust_L, objDust_R, objBuilders, objBuildingAni, objActiveAni,
       objLevelupAni, traBuildingFxAni, objState, imgStateCancel, txtDesc, txtTime, slTime)

namespace {

using Code = Consts::BuildingCode;
constexpr int kHelpRequests = 6;  // its place among the red dots
constexpr double kWallRest = 1800, kCaravanHours = 4;

DataManager* Data() { return DataManager::instance.get(); }

bool IsField(int code) { return code >= Code::farm && code <= Code::goldmine; }
bool IsOuter(int code) { return code >= Code::barrack && code <= Code::goldmine; }

void Stand(const Ptr<Image>& image, const std::string& path) {
  CityArt::Stand(image, Core::res()->Get<Sprite>(path));
}

// What plays already goes on: news of the city lets no mill jump.
void Loop(const Ptr<objSpineAni>& figure, const char* animation) {
  auto* shown = figure->node()->Nearest<Figure>(true);
  if (!shown || shown->player.animation() != animation) figure->PlayAnimation(animation, true);
}
void Loop(const Ptr<objSpineAni>& figure, const char* folder, const std::string& name,
          const char* animation) {
  figure->SetSpine(folder, name);
  Loop(figure, animation);
}

std::string TapSound(int code) {
  static const std::map<int, const char*> sounds = {{Code::castle, "castle_click"},
                                                    {Code::storage, "storage_click"},
                                                    {Code::watchtower, "watchtower_click"},
                                                    {Code::treasurehouse, "tresurehouse_click"},
                                                    {Code::arcademy, "academy_click"},
                                                    {Code::hospital, "hospital_click"},
                                                    {Code::hallofalliance, "hallofalliance_click"},
                                                    {Code::wall, "wall_click"},
                                                    {Code::tradingpost, "market_click"},
                                                    {Code::dragonest, "dragoslair_click2"},
                                                    {Code::barrack, "march_monster"},
                                                    {Code::farm, "farm_click"},
                                                    {Code::lumbercamp, "lumbermill_click"},
                                                    {Code::quarry, "qurry_click"},
                                                    {Code::goldmine, "goldmine_click"}};
  auto found = sounds.find(code);
  return found == sounds.end() ? "" : std::string("osv_effect_") + found->second;
}

// The finger moves the city: it taps nothing.
bool IsDragged() { return Core::input()->zooming || Core::input()->moving; }

int64_t Amount(const List<Ref<NeedsItems>>& batch) {
  int64_t sum = 0;
  for (auto& troop : batch) sum += troop->amount;
  return sum;
}

}  // namespace

// --- its life

void objBuilding::Start() {
  AddClick(imgHarvestBg->node(),
           Handler(this,
                   [this] {
                     if (!IsDragged()) OnClickHarvest();
                   }),
           false, false);
  AddButtonArea(imgHarvestBg->node(), 20, 20);
  SetScale(imgHarvestBg->node(), 1.25f);
  AddClick(imgBuilding->node(), Handler(this, &objBuilding::OnClickBuilding), false, false);
  imgBuilding->touch_opaque = true;  // places overlap in their corners
  AddClick(imgStateCancel, &objBuilding::OnClickStateCancel);
  Listen("/kingdom/task/all", &objBuilding::OnTaskAll);
  Listen("s/task/update", &objBuilding::OnTask);
  if (!buildingInfo) Stand(imgBuilding, "Image/kingdom/plot_empty");
  CheckTask();
  if (auto lesson = InLesson<TutorialTask>())
    for (auto* event : {&lesson->OnAddBuild, &lesson->OnAddResearch, &lesson->OnAddTrain,
                        &lesson->OnCompleteResearch})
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
    Stand(imgBuilding, "Image/kingdom/plot_empty");
    SetVisible(imgHarvestBg, false);
    SetVisible(objState, false);
    DrawSite();
    return;
  }
  if (!InLesson<TutorialBuild>()) ListenFor(data->code);
  Render();
}

// Once each, whatever stands here one after another.
void objBuilding::ListenFor(int code) {
  auto hear = [this](const char* event, auto method) {
    if (heard.Contains(event)) return;
    heard.Add(event);
    Listen(event, method);
  };
  if (code == Code::watchtower || code == Code::arcademy || code == Code::barrack)
    hear("s/task/new", &objBuilding::OnTask);
  if (code == Code::arcademy || code == Code::barrack)
    hear("/kingdom/task/claim", &objBuilding::OnClaimTask);
  if (code == Code::hospital) hear("/kingdom/hospital/recover", &objBuilding::OnRecover);
  if (code == Code::dragonest) hear("/drago/lair/list", &objBuilding::OnLair);
  if (IsField(code)) hear("/kingdom/resource/harvest", &objBuilding::OnHarvest);
}

// --- its looks

void objBuilding::Render() {
  if (!buildingInfo) return;
  Draw();
  DrawEffects();
  UI::SetImage(imgHarvest, Core::res()->GetHarvestImage(buildingInfo->code));
  float top = Top();
  imgHarvestBg->node()->SetPosition(Vec2{0, top + 25});
  objState->SetPosition(Vec2{0, top + 30});
  CheckTask();
  ShowTask();
}

float objBuilding::Top() const {
  return buildingInfo ? CityArt::Top(buildingInfo->code, buildingInfo->level) : 60;
}

float objBuilding::Roof() const {
  for (const Node* sign : {objState.get(), imgHarvestBg->node()})
    if (sign->active())
      return sign->position().y +
             sign->size().y * (1 - sign->placement().pivot.y) * sign->scale().y;
  return Top();
}

void objBuilding::Draw() {
  int code = buildingInfo->code;
  std::string name =
      std::to_string(code) + "_" + std::to_string(CityArt::Stage(buildingInfo->level));
  Stand(imgBuilding, "Image/kingdom/" + name);
  // A moving figure holds the whole building; the still one under it only takes the taps.
  bool moves = IsOuter(code) || code == Code::dragonest;
  imgBuilding->SetAlpha(moves ? 0 : 1);
  SetVisible(objBuildingAni, moves);
  if (moves) {
    bool built = buildingInfo->state == Consts::BuildingState::normal;
    Loop(objBuildingAni, "building", name, built ? "action" : "stay");
    objBuildingAni->SetTimeScale(random::Range(0.9f, 1.1f));  // no two mills turn alike
  }
  if (code == Code::dragonest) DrawNest();
  bool lively = code == Code::castle || code == Code::storage || code == Code::watchtower ||
                code == Code::hospital;
  if (lively) {  // flags and lights that move on the building
    if (traBuildingFxAni->ChildCount() == 0)
      Core::res()->Instant<objSpineAni>(traBuildingFxAni)->node()->SetPosition(Vec2{});
    Loop(traBuildingFxAni->Child(0)->Get<objSpineAni>(), "building",
         std::to_string(code) + "_object_" + std::to_string(CityArt::Stage(buildingInfo->level)),
         "action");
  }
  DrawSite();
}

void objBuilding::DrawSite() {
  bool site = buildingInfo && buildingInfo->state == Consts::BuildingState::in_construct;
  for (auto& part : {imgBuildWall_Front, imgBuildWall_Back}) SetVisible(part, site);
  for (auto& dust : {objDust_L, objDust_R}) {
    SetVisible(dust, site);
    if (site) Loop(dust, "fx", "fx_build_dust", "animation");
  }
  SetVisible(objBuilders, site);
  if (!site) return;
  int code = buildingInfo->code;
  objBuilders->node()->SetPosition(Vec2{0, code == Code::castle ? -82.f : -38.f});
  CityArt::Stand(imgBuildWall_Front, Core::res()->GetBuildWallSprite(code));
  auto front = imgBuildWall_Front->node();
  front->SetPosition(code == Code::castle       ? Vec2{0, -26}
                     : code == Code::watchtower ? Vec2{-17.7f, 13.5f}
                                                : Vec2{});
  UI::SetScale(front, code == Code::dragonest ? 0.7f : 1);
  if (IsOuter(code)) Stand(imgBuildWall_Back, "Image/kingdom/build_type01_2");
  SetVisible(imgBuildWall_Back, IsOuter(code));
}

void objBuilding::DrawEffects() {
  int code = buildingInfo->code;
  if (code == Code::arcademy) {
    Loop(objActiveAni, "fx", "fx_build_academy", "animation");
    SetVisible(objActiveAni, false);
  } else if (code == Code::hospital) {
    Loop(objActiveAni, "fx", "fx_build_hospital", "animation");
    SetVisible(objActiveAni, buildingInfo->param && !buildingInfo->param->wounded.empty());
  }
  float scale = code == Code::castle || code == Code::wall ? 1.35f
                : code == Code::watchtower                 ? 0.5f
                : IsOuter(code)                            ? 0.7f
                                                           : 1;
  UI::SetScale(objLevelupAni->node(), scale);
}

// The first dragon that defends the city sits on its nest.
void objBuilding::DrawNest() {
  constexpr int kDefends = 2;
  static constexpr const char* colours[] = {"drago_red", "drago_blue", "drago_yellow",
                                            "drago_green", "drago_purple"};
  auto defenders = Data()->GetDefenceDragos();
  for (auto& drago : dragos)
    if (drago->lair && drago->lair->status == kDefends) defenders.Add(drago);
  if (defenders.empty()) return Loop(objBuildingAni, "drago_lock");
  auto& parts = defenders[0]->parts;
  int attribute = parts.Count() > 2 ? parts[2]->attr : -1;
  if (attribute >= 0 && attribute < 5) Loop(objBuildingAni, colours[attribute]);
}

// --- what goes on here

void objBuilding::CheckTask() {
  if (!buildingInfo) return;
  int code = buildingInfo->code;
  if (code == Code::watchtower)
    taskData = Data()->GetSearchTask();
  else if (code == Code::arcademy)
    taskData = Data()->GetResearchTask();
  else if (code == Code::barrack)
    taskData = Data()->GetTrainTask();
  else
    return;
  if (taskData) totalTaskTime = float(taskData->time);
  bool done = taskData && taskData->status == Consts::TaskStatus::complete;
  bool works = taskData && !done;
  if (code == Code::barrack) Loop(objBuildingAni, works ? "action" : "stay");
  if (code == Code::arcademy) SetVisible(objActiveAni, works);
  if (!works && !isLockHarvestImg) ShowBubble(done);
}

void objBuilding::ShowTask() {
  if (!taskData) taskData = Data()->GetBuildTask(positionCode);
  SetVisible(objState, bool(taskData));
  if (!taskData) return;
  SetVisible(imgStateCancel, taskData->code == Consts::TaskCode::search);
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

// Ten times a second.
void objBuilding::Refresh() {
  if (buildingInfo) {
    if (buildingInfo->param) {
      if (buildingInfo->code == Code::hospital)
        RefreshHospital();
      else
        RefreshProduction();
    }
    RefreshBubble();
  }
  RefreshGauge();
}

void objBuilding::ShowBubble(bool show, bool full) {
  Node* bubble = imgHarvestBg->node();
  if (bubble->active() != show) {
    SetVisible(imgHarvestBg, show);
    tween::Kill(bubble, true);
    if (show) tween::PunchScale(bubble, 0.25f, 0.5f);
  }
  if (show && (!bubbleDrawn || bubbleFull != full))
    UI::SetImage(imgHarvestBg, Core::res()->GetHarvestBGImage(full));
  if (show) bubbleDrawn = true, bubbleFull = full;
}

void objBuilding::RefreshProduction() {
  auto& made = *buildingInfo->param;
  int64_t seconds = std::max(int64_t(0), Data()->GetFlowSec(buildingInfo->lastHarvested));
  int64_t waits = buildingInfo->harvested + made.prod * seconds / 3600;
  harvested = int(std::min(waits, int64_t(std::numeric_limits<int>::max())));
  if (!IsField(buildingInfo->code)) return;
  if (!isLockHarvestImg)
    ShowBubble(float(harvested) >= 0.05f * float(made.cap), harvested >= made.cap);
}

objBuilding::Hospital objBuilding::HospitalState() const {
  auto& beds = *buildingInfo->param;
  int64_t waiting = 0;
  for (auto& batch : beds.wounded) waiting += Amount(batch);
  if (waiting > 0 && 0.8f * Data()->ApplyBoost(29, 0) <= float(waiting)) return Hospital::kFull;
  if (!beds.cured.empty()) return Hospital::kDone;
  if (beds.wounded.empty()) return Hospital::kRests;
  float time = 0;
  for (auto& troop : beds.wounded[0])
    if (auto row = Table::GetTroopByCode(troop->code))
      time += row->heal_time * float(troop->amount);
  float healed = time / Data()->ApplyBoost(30, 1);
  bool done = healed < float(Data()->GetElapseSec(buildingInfo->lastHarvested));
  return done ? Hospital::kDone : Hospital::kRests;
}

void objBuilding::RefreshHospital() {
  Hospital state = HospitalState();
  if (state == Hospital::kFull) {
    UI::SetImage(imgHarvest, "Image/Icon/icon100_warning");
    return ShowBubble(true, true);
  }
  if (state == Hospital::kRests) {
    if (!isLockHarvestImg) ShowBubble(false);
    return;
  }
  UI::SetImage(imgHarvest, "Image/Icon/icon100_troop_recovery");
  if (!imgHarvestBg->node()->active() && !isAddToastCured && !isLockHarvestImg) {
    isAddToastCured = true;
    Core::sound()->Effect("osv_effect_healing_done");
    Core::ui()->AddToast(Common::GetI2Text("toast_complete_heal"),
                         "Image/Icon/icon100_toastbox_recovery");
  }
  if (!isLockHarvestImg) ShowBubble(true);
}

bool objBuilding::ChestWaits() const {
  auto chests = Data()->kingdom->freeChest;
  if (!chests) return false;
  auto due = [](const Ref<ChestData>& chest) {
    return chest && Data()->GetRemainSec(chest->next) <= 0;
  };
  return (due(chests->silver) && chests->silver->num < int(Data()->ApplyBoost(118, 0))) ||
         due(chests->gold);
}

// It comes every four hours; the player has seen the last one.
bool objBuilding::CaravanWaits() const {
  constexpr int64_t kBlock = int64_t(kCaravanHours * 3600 * 1000);
  Time seen = ParseTime(settings::GetText("caravan")).value_or(Time());
  return Data()->GetServerTime().ms / kBlock > seen.ms / kBlock;
}

bool objBuilding::IsHelpWanted() const { return Data()->reddots.Get(kHelpRequests) > 0; }

void objBuilding::RefreshBubble() {
  auto wall = Data()->wall;
  switch (buildingInfo->code) {
    case Code::treasurehouse:
      return ShowBubble(ChestWaits());
    case Code::hallofalliance:
      if (!isLockHarvestImg) ShowBubble(IsHelpWanted());
      return;
    case Code::watchtower:
      return ShowBubble(false);
    case Code::wall:
      if (wall)
        ShowBubble(float(Data()->GetFlowSec(wall->lastRepairDate)) >= kWallRest &&
                   wall->durability < wall->maxDurability);
      return;
    case Code::tradingpost:
      return ShowBubble(CaravanWaits());
  }
}

void objBuilding::RefreshGauge() {
  float remain = taskData ? float(Data()->GetRemainSec(taskData->expectedEnded)) : 0;
  if (remain <= 0) {
    if (objState->active()) SetVisible(objState, false);
    return;
  }
  slTime->SetValue(totalTaskTime > 0 ? (totalTaskTime - remain) / totalTaskTime : 0);
  SetText(txtTime, Common::ConvertSecToTimeString(int64_t(remain)));
}

// --- taps

void objBuilding::OnClickBuilding() {
  if (IsDragged()) return;
  if (buildingInfo && imgHarvestBg->node()->active()) {
    int code = buildingInfo->code;
    bool apart = code == Code::treasurehouse || code == Code::wall || code == Code::tradingpost;
    if (code == Code::hospital && buildingInfo->param && HospitalState() == Hospital::kFull) return;
    if (!apart) return OnClickHarvest();
  }
  auto city = KingdomControl::instance;
  bool open = city && city->menu && city->menu->node()->active();
  if (buildingInfo && !open)
    if (std::string sound = TapSound(buildingInfo->code); !sound.empty())
      Core::sound()->Effect(sound);
  mBuildingCB(this);
}

void objBuilding::OnClickHarvest() {
  if (!buildingInfo) return;
  bool learn = buildingInfo->code == Code::arcademy;
  auto claim = [this, learn](const char* sound) {
    isLockHarvestImg = true;
    ShowBubble(false);
    Core::sound()->Effect(sound);
    auto lesson = InLesson<TutorialTask>();
    if (!lesson) return APIService::TaskClaim(positionCode);
    learn ? lesson->TaskClaimedResearch() : lesson->TaskClaimedTrain();
    OnTaskClaimedResearch();
  };
  switch (buildingInfo->code) {
    case Code::treasurehouse:
      CityWindow::Open("PopupTreasureHouse", positionCode, 1);  // the chests
      return;
    case Code::wall:
      CityWindow::Open("PopupWall", positionCode);
      return;
    case Code::tradingpost:
      CityWindow::Open("PopupCaravan", positionCode);
      return;
    case Code::arcademy:
      return claim("osv_effect_research_done");
    case Code::barrack:
      return claim("osv_effect_training_done");
    case Code::hospital:
      if (!buildingInfo->param) return;
      if (HospitalState() == Hospital::kFull) {
        CityWindow::Open("PopupHospital", positionCode);
      } else if (HospitalState() == Hospital::kDone) {
        isAddToastCured = false;
        isLockHarvestImg = true;
        ShowBubble(false);
        APIService::HospitalRecover();
      }
      return;
    case Code::hallofalliance:
      if (Data()->reddots.Count() > kHelpRequests) Data()->reddots[kHelpRequests] = 0;
      ShowBubble(false);
      Core::sound()->Effect("osv_effect_alliance_help");
      return APIService::AllianceHelpAll();
  }
  if (!IsField(buildingInfo->code)) return;
  sent = {true, buildingInfo->harvested, buildingInfo->lastHarvested};
  buildingInfo->harvested = 0;
  buildingInfo->lastHarvested = Data()->GetServerTime();
  ShowBubble(false);
  Core::sound()->Effect("osv_effect_resource_harvest");
  APIService::HarvestResource(positionCode);
}

void objBuilding::OnClickStateCancel() {
  auto task = Data()->GetSearchTask();
  if (!task) return;
  if (auto popup = Core::ui()->Popup<PopupMessage>())
    popup->Confirm("", Common::GetI2Text("search_cancel_desc"),
                   Handler::Free([id = task->_id] { APIService::TaskCancel(id); }));
}

// --- replies

void objBuilding::HarvestResource(int amount) {
  buildingInfo = Data()->GetBuildingInfo(positionCode);
  if (!buildingInfo || !buildingInfo->param) return;
  int code = buildingInfo->code, cap = buildingInfo->param->cap;
  int resource = IsField(code) ? code - Code::farm : 0;
  int stores = cap > 0 ? amount / cap : 0;
  std::string sound = stores > 0 ? "osv_effect_resource_get" : "osv_effect_resource_get_single";
  Core::sound()->Effect(sound + std::to_string(resource + 1));
  if (auto top = Core::ui()->top)
    top->AddMovingResource(node()->WorldPosition() + Vec3{0, 40}, resource, stores * 20);
}

void objBuilding::OnTaskAll(const std::string& cmd, const JSONObject& json) {
  if (json["result"].Bool()) OnTask(cmd, json);
}

void objBuilding::OnTask(const std::string&, const JSONObject&) {
  taskData = nullptr;
  Render();
}

void objBuilding::Unlock() {
  isLockHarvestImg = false;
  FlyLight();
}

void objBuilding::FlyLight() {
  if (auto top = Core::ui()->top) top->AddMovingLightEffect(node()->WorldPosition() + Vec3{0, 40});
}

// Lessons claim without the server.
void objBuilding::OnTaskClaimedResearch() {
  taskData = nullptr;
  ShowBubble(false);
  Unlock();
}

void objBuilding::OnTutorialTaskUpdate() {
  if (buildingInfo && buildingInfo->code == Code::castle) isLockHarvestImg = true;
  taskData = nullptr;
  Render();
}

void objBuilding::OnClaimTask(const std::string&, const JSONObject& json) {
  if (!buildingInfo) return;
  if (!json["result"].Bool()) {  // the player may try again
    isLockHarvestImg = false;
    return CheckTask();
  }
  if (json["buildingCode"].Int() == buildingInfo->code) OnTaskClaimedResearch();
}

void objBuilding::OnRecover(const std::string&, const JSONObject& json) {
  isLockHarvestImg = false;
  isAddToastCured = !json["result"].Bool();  // those who still wait were announced already
  if (json["result"].Bool()) FlyLight();
}

// Goods that did not arrive are still in the field.
void objBuilding::OnHarvest(const std::string&, const JSONObject& json) {
  if (!sent.waits || !buildingInfo) return;
  if (!json["result"].Bool()) {
    buildingInfo->harvested = sent.harvested;
    buildingInfo->lastHarvested = sent.since;
    sent.waits = false;
  }
  Json arrived = json["harvested"];
  for (int i = 0; i < arrived.Count(); ++i)
    if (arrived[i]["position"].Int() == positionCode) sent.waits = false;
}

void objBuilding::OnLair(const std::string&, const JSONObject& json) {
  if (!json["result"].Bool() || !buildingInfo) return;
  dragos = ReadList<Ref<DragoData>>(json["dragos"]);
  DrawNest();
}

void CityWindow::Open(const std::string& name, int position, int tab) {
  if (auto* window = dynamic_cast<CityWindow*>(Core::ui()->Open(name).get()))
    window->SetInfo(position, tab);
}

}  // namespace ostravel
