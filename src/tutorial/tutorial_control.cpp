#include "tutorial/tutorial_control.h"

#include "app/ui_app.h"
#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "kingdom/kingdom_control.h"
#include "kingdom/obj_building.h"
#include "net/api_service.h"
#include "services/common.h"
#include "services/core.h"
#include "services/game_scene_manager.h"
#include "services/input_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "tutorial/simulation.h"
#include "ui/obj_spine_ani.h"

namespace ostravel {

FIELDS(TutorialControl, UI, bg, npcSpine, arrow, goTalk, goInstruction, goArea, btnSkip, txtTalk,
       txtInstruction)

namespace {

using Scene = GameSceneManager::SCENE_IDX;

bool InGame() {
  const int scene = GameSceneManager::GetNextScene();
  return scene == Scene::kingdom || scene == Scene::field;
}

// No clouds, and no scene on its way
bool IsSettled() {
  auto app = UIApp::instance;
  return app && !app->changing && !(app->goInter && app->goInter->active());
}

}  // namespace

void TutorialControl::Start() {
  AddClick(goTalk, Handler(this, &TutorialControl::Next), false);
  AddClick(goInstruction, Handler(this, &TutorialControl::Next), false);
  AddClick(btnSkip, &TutorialControl::Finish);
  AddClick(goArea, Handler(this, [this] { onTap(); }), false, false);
}

void TutorialControl::Disabled() {
  Core::input()->blocked = false;
  Clear();
}

// --- scripts

void TutorialControl::Show(const std::string& script) {
  // The line was lost while a scene plays its part: it still does.
  const bool playing = current && current->type == TYPE_SCENE && script == code &&
                       Scenes::Active() == current->param_1;
  if (playing) return;
  code = script;
  tutorials = Table::GetTutorials(script);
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
  Run(Step(current));
}

void TutorialControl::Finish() {
  StopSequences();
  Clear();
  current = nullptr;
  tutorials.clear();
  APIService::TutorialFinish(code);
  auto& pending = DataManager::instance->kingdom->tutorials;
  if (!pending.empty()) return Show(std::string(pending[0]));
  UIApp::instance->FinishTutorial();
  if (!InGame()) GameSceneManager::GoKingdom();
}

void TutorialControl::SceneEnded() {
  auto lesson = InLesson<TutorialControl>();
  if (!lesson) return GameSceneManager::GoKingdom();
  if (lesson->current && lesson->current->type == TYPE_SCENE) lesson->Next();
}

// --- steps

Sequence TutorialControl::Step(Ref<JDTutorial> step) {
  const bool scene = step->type == TYPE_SCENE;  // it has a button of its own to skip it
  SetVisible(bg, !scene);
  SetVisible(btnSkip, !scene);
  if (step->type < TYPE_SCENE && !InGame()) GameSceneManager::GoKingdom();
  co_await Seconds(step->delay);
  if (step->type < TYPE_SCENE) {
    std::function<bool()> settled = IsSettled;
    co_await Until(settled);
    constexpr double kPatience = 8;
    const double latest = clock::Now() + kPatience;
    std::function<bool()> ready = [this, step, latest] {
      return IsReady(*step) || clock::Now() > latest;
    };
    co_await Until(ready);
  }
  Play(*step);
}

bool TutorialControl::IsReady(const JDTutorial& step) {
  return step.type != TYPE_CLICK || GetOrigin(step);
}

void TutorialControl::Play(const JDTutorial& step) {
  switch (step.type) {
    case TYPE_INSTRUCTION:
    case TYPE_TALK:
      return Talk("tutorial_" + step.param_1);
    case TYPE_CLICK: {
      auto origin = GetOrigin(step);
      return Point(origin, Handler(this, [this, origin] {
                     origin->Get<Button>()->Press();
                     Next();
                   }));
    }
    case TYPE_SCENE:
      return UIApp::Show(step.param_1);
    case TYPE_SCENE_NEXT:
      UIApp::Show(step.param_1);
      return Next();
  }
}

void TutorialControl::Talk(const std::string& key) {
  SetText(txtTalk, Common::GetI2Text(key));
  SetVisible(goTalk, true);
}

Ptr<Node> TutorialControl::GetOrigin(const JDTutorial& step) const {
  Node* found = FindNode(step.param_1);
  if (!found || step.param_2 == "0" || step.param_2.empty()) return found;
  return found->Child(std::atoi(step.param_2.c_str()));
}

void TutorialControl::Clear() {
  target = nullptr;
  onTap = {};
  for (auto& part : {arrow, goTalk, goInstruction, goArea}) SetVisible(part, false);
  SetVisible(bg, false);
}

// --- the hand

void TutorialControl::Point(const Ptr<Node>& at, Handler tapped) {
  if (!at) return Finish();
  target = at;
  onTap = std::move(tapped);
  PlaceArea();
  SetVisible(goArea, true);
  SetVisible(arrow, true);
}

void TutorialControl::LateFrame() {
  if (goArea && goArea->active()) PlaceArea();
}

// Windows slide in, and the city moves: the hand stays on its target.
void TutorialControl::PlaceArea() {
  if (!target) return;
  const Rect box = target->WorldRect();
  goArea->SetSize({box.w, box.h});
  goArea->SetWorldPosition(box.center());
  arrow->SetWorldPosition(box.center());
}

void TutorialControl::ProcessMarch(const Ref<FieldObject>&) {}

}  // namespace ostravel
