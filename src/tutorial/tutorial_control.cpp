#include "tutorial/tutorial_control.h"

#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/core/settings.h"
#include "engine/draw/ahead.h"
#include "engine/draw/font.h"
#include "engine/ui/tween.h"
#include "field/field_control.h"
#include "field/grid.h"
#include "field/label_tile.h"
#include "kingdom/kingdom_control.h"
#include "kingdom/obj_building.h"
#include "kingdom/simulation.h"
#include "march/popup_field_march.h"
#include "net/api_kingdom.h"
#include "net/network.h"
#include "services/common.h"
#include "services/core.h"
#include "services/input_manager.h"
#include "services/on.h"
#include "services/version_info.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_object.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "ui/game_scene_manager.h"
#include "ui/obj_spine_ani.h"
#include "ui/popup.h"
#include "ui/ui_app.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(TutorialControl, UI, bg, npcSpine, arrow, goTalk, goInstruction, goArea, goShade, btnSkip,
       imgSkip, txtTalk, txtInstruction)

namespace {

using Scene = GameSceneManager::SCENE_IDX;

KingdomData& Kingdom() { return *Data()->kingdom; }

bool IsGameRunning() {
  const int scene = GameSceneManager::GetLoadingOrCurrentScene();
  return scene == Scene::kingdom || scene == Scene::field;
}

// No clouds, and no scene change.
bool IsSceneChangeOver() {
  auto app = UIApp::instance;
  return !app->changing && !app->goInter->active();
}

Ref<FieldObject> ObjectAtMapCenter() {
  return Grid::FindAt(int(Grid::center.x), int(Grid::center.y));
}

const On<LessonStarted> begins{[](const LessonStarted& lesson) {
  UIApp::instance->tutorial->Get<TutorialControl>()->Show(lesson.code);
}};

}  // namespace

std::string TutorialControl::GuideFigureName() { return Config::IsArab() ? "npc_me" : "npc_girl"; }

void TutorialControl::Start() {
  npcSpine->SetSpine("gui", GuideFigureName(), true);
  npcSpine->PlayAnimation("animation", true);
  AddClick(goTalk, Handler(this, &TutorialControl::Next), false);
  AddClick(goInstruction, Handler(this, &TutorialControl::Next), false);
  AddClick(btnSkip, &TutorialControl::OnClickSkip);
  // Only taps on the marked area continue the lesson. OnMissedTap handles those around it.
  goArea->Get<Button>()->OnClick.Add(Handler(this, [this] { onTap(); }));
  AddClick(bg->node(), Handler(this, &TutorialControl::OnMissedTap), false, false);
  Listen("/kingdom/tutorial/finish", &TutorialControl::RecordLessonReplyAndRefetch);
  for (const char* news : {"s/building/new", "s/research/update"})
    Listen(news, &TutorialControl::RecreateSimulatedQuests);
  Listen("s/power/update", &TutorialControl::AddSimulatedPower);
}

void TutorialControl::Disabled() {
  if (!Core::input()) return;  // the game is ending
  Core::input()->blocked = false;
  if (auto tasks = node()->Get<TutorialTask>()) tasks->CancelTasksAndResetPower();
  CancelHunt();
  Clear();
  current = nullptr;
}

// --- scripts

void TutorialControl::Show(const std::string& script) {
  // After a reconnect, a scene that belongs to the lesson continues.
  const bool plays = current && current->type == TYPE_SCENE && script == code &&
                     Scenes::Active() == current->param_1;
  if (plays) return;
  CancelHunt();
  // Mirrored for right-to-left languages, which may change while this window is open.
  SetImage(imgSkip, fonts::IsRightToLeft() ? "Image/btn/btn80_back" : "Image/btn/btn80_next");
  if (current) Core::ui()->ClearPopups();  // the lesson is restarted
  StartSimulationIfNeeded();
  BeginLessonOrReportFinished(script);
}

// Starts the simulation of the server, if this lesson needs it.
void TutorialControl::StartSimulationIfNeeded() {
  constexpr int kSimulated = 2;
  if (Kingdom().tutorialType != kSimulated) return;
  node()->GetOrAdd<TutorialTask>()->CancelTasksAndResetPower();
  node()->GetOrAdd<TutorialBuild>();
  node()->GetOrAdd<TutorialResearch>()->CopyKingdomResearches();
  node()->GetOrAdd<TutorialQuest>()->CreateQuests();
  node()->GetOrAdd<TutorialTrain>();
  node()->GetOrAdd<TutorialInventory>();
}

void TutorialControl::BeginLessonOrReportFinished(const std::string& script) {
  code = script;
  tutorials = Table::GetTutorials(script);
  // The lesson was complete, except for its last words, and only the report is missing: reports it
  // again.
  const std::string name = Kingdom()._id + script;
  if (finished.contains(name) || settings::GetText(HUNTED) == name) tutorials.clear();
  Core::input()->blocked = true;
  Next();
}

void TutorialControl::Next() {
  StopSequences();
  Clear();
  current = nullptr;
  if (tutorials.empty()) return Finish();
  current = tutorials[0];
  tutorials.RemoveAt(0);
  Run(ShowStepWhenReady(current));
}

void TutorialControl::Finish() {
  StopSequences();
  Clear();
  CancelHunt();
  // An interrupted lesson may have left windows open.
  if (std::exchange(current, nullptr)) Core::ui()->ClearPopups();
  // From now on, the power that the server sends includes what was gained in the lesson.
  if (auto tasks = node()->Get<TutorialTask>()) tasks->power = 0;
  finished.insert(Kingdom()._id + code);
  if (refused.contains(Kingdom()._id + code))
    Kingdom().tutorials.Remove(code);
  else
    APIService::TutorialFinish(code);
  if (Kingdom().IsTutorial())
    return BeginLessonOrReportFinished(std::string(Kingdom().tutorials[0]));
  UIApp::instance->FinishTutorial();
  if (!IsGameRunning()) GameSceneManager::GoKingdom();
}

// Blocks taps briefly: a second tap is meant neither for the next lesson nor for what is behind.
void TutorialControl::OnClickSkip() {
  StopSequences();
  Clear();
  SetVisible(bg, true);
  SetVisible(btnSkip, false);
  Run(SkipLesson());
}

Sequence TutorialControl::SkipLesson() {
  constexpr float kHaste = 0.4f;
  co_await Seconds(kHaste);
  Finish();
}

void TutorialControl::RecordLessonReplyAndRefetch(const JSONObject& json,
                                                  const Ref<cRequest>& request) {
  if (Network::RetryIfLost(request, json)) return;  // may be repeated
  if (!request || request->param["code"].Str() == kLessonMonster) return;
  const std::string script = request->param["code"].Str();
  // If the server refuses the report, it will name the lesson again at the next login; it isn't
  // shown again in this session.
  if (json["result"].Bool()) {
    finished.erase(Kingdom()._id + script);
    settings::Delete(HUNTED);
  } else {
    refused.insert(Kingdom()._id + script);
  }
  if (script != code || UIApp::instance->IsTutorial() || !IsGameRunning()) return;
  // Fetches the real state. Before the report, the server would still include the lesson.
  APIService::EnterKingdom();
  APIService::TaskAll();
}

// Runs after each push of a new building or research, which may complete quests. The server also
// pushes those of a skipped lesson.
void TutorialControl::RecreateSimulatedQuests() {
  if (auto quests = FindLessonComponent<TutorialQuest>()) quests->CreateQuests();
}

// The server doesn't include the power gained in a running lesson.
void TutorialControl::AddSimulatedPower() {
  if (auto tasks = FindLessonComponent<TutorialTask>()) Kingdom().power += tasks->power;
}

void TutorialControl::ContinueLessonOrEnterCity() {
  auto lesson = FindLessonComponent<TutorialControl>();
  if (!lesson) return GameSceneManager::GoKingdom();
  if (lesson->current && lesson->current->type == TYPE_SCENE) lesson->Next();
}

// --- steps

// Prefetches the pictures of the next steps, so that they are shown at once.
void TutorialControl::PrefetchPictures() {
  for (auto& image : node()->AllHereOrBelow<Image>(true)) ahead::Prefetch(image->sprite());
  for (auto& figure : node()->AllHereOrBelow<Figure>(true)) ahead::Prefetch(figure->player.data());
}

void TutorialControl::FadeIn(const Ptr<Node>& part) {
  SetVisible(part, true);
  tween::Kill(part.get(), true);
  tween::Fade(part.get(), 0, 0.15f).Reverse();
}

Sequence TutorialControl::ShowStepWhenReady(Ref<JDTutorial> step) {
  PrefetchPictures();
  const bool scene = step->type == TYPE_SCENE;  // a scene has a skip button of its own
  SetVisible(bg, !scene);
  // The title stays in view until the clouds hide it.
  SetVisible(btnSkip, !scene && Scenes::Active() != "Title");
  if (step->type < TYPE_SCENE && !IsGameRunning()) GameSceneManager::GoKingdom();
  std::function<bool()> settled = [this] {
    return IsSceneChangeOver() && !IsVeryShortTaskRunning();
  };
  if (step->type < TYPE_SCENE) {
    co_await Until(settled);
    SetVisible(btnSkip, true);
  }
  co_await Seconds(step->delay);
  constexpr double kPatience = 10;
  const double latest = clock::Now() + kPatience;
  std::function<bool()> ready = [this, step, latest] {
    return IsReady(*step) || clock::Now() > latest;
  };
  co_await Until(ready);
  ahead::HoldLastFrameUntilDecoded();  // shows it only with all its pictures
  Play(*step);
}

// The last tap has started an animation or a request.
bool TutorialControl::IsVeryShortTaskRunning() const {
  auto tasks = node()->Get<TutorialTask>();
  return tasks && tasks->IsVeryShortTaskRunning();
}

bool TutorialControl::IsReady(const JDTutorial& step) const {
  if (step.type == TYPE_CLICK || step.type == TYPE_KINGDOM_SLOT) return bool(GetOrigin(step));
  if (step.type == TYPE_FIELD_GRID) return ObjectAtMapCenter() && ObjectAtMapCenter()->tile;
  return true;
}

void TutorialControl::Play(const JDTutorial& step) {
  auto origin = GetOrigin(step);
  switch (step.type) {
    case TYPE_INSTRUCTION:
    case TYPE_TALK:
      SetText(txtTalk, Common::GetI2Text("tutorial_" + step.param_1));
      return FadeIn(goTalk);
    case TYPE_CLICK:
      return ShowArea(origin, Handler(this, [this, origin] {
                        origin->Get<Button>()->Click();
                        Next();
                      }));
    case TYPE_KINGDOM_SLOT: {
      auto place = origin ? origin->Get<objBuilding>() : nullptr;
      if (!place || !KingdomControl::instance) return Finish();
      KingdomControl::instance->ScreenMove(place, false);
      return ShowArea(place->imgBuilding->node(), Handler(this, [this, place] {
                        place->OnClickBuilding();
                        Next();
                      }));
    }
    case TYPE_FIELD_GRID: {
      auto prey = ObjectAtMapCenter();
      return ShowArea(prey && prey->tile ? prey->tile->node() : nullptr,
                      Handler(this, [this, prey] {
                        if (auto window = Core::ui()->Open<PopupFieldMarch>())
                          window->Set(prey, false);
                        Next();
                      }));
    }
    case TYPE_FIELD_MONSTER:
      CancelHunt();
      PlaceMonster();
      return Next();
    case TYPE_SCENE:
    case TYPE_SCENE_NEXT:
      // Skips a scene that this version doesn't have.
      if (Core::res()->HasPrefab("Scene" + step.param_1)) UIApp::Show(step.param_1);
      if (step.type == TYPE_SCENE && UIApp::instance->scene == step.param_1) return;
      return Next();
  }
}

Ptr<Node> TutorialControl::GetOrigin(const JDTutorial& step) const {
  Node* found = FindNode(step.param_1);
  if (!found || step.param_2.empty() || step.param_2 == "0") return found;
  return found->Child(std::atoi(step.param_2.c_str()));
}

void TutorialControl::Clear() {
  target = nullptr;
  onTap = {};
  for (auto& part : {arrow, goTalk, goInstruction, goArea}) SetVisible(part, false);
  SetVisible(bg, false);
}

// --- the hand

void TutorialControl::ShowArea(const Ptr<Node>& at, Handler tapped) {
  if (!at) return Finish();
  target = at;
  onTap = std::move(tapped);
  MoveHand();
  FadeIn(goArea);
  FadeIn(arrow);
}

// Moves the hand with its target.
void TutorialControl::LateFrame() {
  if (!goArea || !goArea->active()) return;
  if (target && target->ActiveInTree()) return MoveHand();
  Clear();  // the target's window has closed, and may open again
  Run(ShowStepWhenReady(current));
}

// After a tap elsewhere, shows the hand again. If the target was tapped before the hand arrived,
// continues.
void TutorialControl::OnMissedTap() {
  if (goArea->active()) {
    Node* hand = arrow->Child(0);
    tween::Kill(hand, true);
    tween::PunchScale(hand, 0.3f, 0.4f);
    return;
  }
  if (!current || current->type != TYPE_CLICK || !IsSceneChangeOver() || IsVeryShortTaskRunning())
    return;
  auto origin = GetOrigin(*current);
  if (!origin || !origin->WorldRect().Contains(Core::input()->GetTouchPositionEnd())) return;
  StopSequences();
  Play(*current);
  onTap();
}

void TutorialControl::MoveHand() {
  Rect box = target->WorldRect();
  if (box.w == 0) {  // a tile of the map has no size
    constexpr float kTile = 200;
    const float size = kTile * Grid::zoom;
    box = {box.x - size / 2, box.y - size / 2, size, size};
  }
  goArea->SetSize({box.w, box.h});
  goArea->SetWorldPosition(box.center());
  // In a window, the hand comes from below if there is room, so that it covers nothing above.
  const bool window = target->HereOrAbove<Popup>();
  SetVisible(goShade, !window);
  constexpr float kHigh = 480;  // above this height, the hand comes from the side
  constexpr float kHand = 220;
  const bool below =
      target->WorldPosition().y > kHigh || (window && box.y - kHand > node()->WorldRect().y);
  // The finger leaves the button's text visible.
  constexpr float kFinger = 12;
  const float edge = std::max(0.f, box.h / 2 - kFinger);
  arrow->SetWorldPosition(box.center() + Vec2{0, below ? -edge : edge});
  arrow->SetRotation(below ? 180 : 0);
}

}  // namespace ostravel
