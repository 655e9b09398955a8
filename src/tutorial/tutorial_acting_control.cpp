#include "tutorial/tutorial_acting_control.h"

#include <algorithm>
#include <cstdlib>

#include "engine/core/loop.h"
#include "engine/core/random.h"
#include "engine/core/settings.h"
#include "engine/draw/ahead.h"
#include "engine/draw/screen.h"
#include "engine/ui/tween.h"
#include "field/kingdom_tile.h"
#include "field/monster_tile.h"
#include "net/api_profile.h"
#include "services/common.h"
#include "services/core.h"
#include "services/sound_manager.h"
#include "services/utilities.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "state/field_codes.h"
#include "state/field_object.h"
#include "state/resource_manager.h"
#include "state/rows.h"
#include "state/table.h"
#include "tutorial/tutorial_control.h"
#include "tutorial/tutorial_march.h"
#include "ui/obj_spine_ani.h"
#include "ui/shaking.h"

namespace ostravel {

FIELDS(TutorialActingControl, UI, panelIntro, btnKingdomName, btnSkip, inputName, imgFade, lady,
       txtNewName, map, ground, txtKingdomName, mainKingdom, mainKingdomHitEff, extinguishTheFire,
       fireEff, lstAllyKingdoms, deathkar, panelMonster, words, goVictory, tutorialMarch, npcSpine,
       goTalk, txtNpcName, txtTalk)

namespace {

constexpr int kDeathkar = Consts::FoCode::rare_monster_1, kMight = 10;  // the monster's level
constexpr int kGrand = 22;                                              // level of the castles

// Setting with the kingdom's name, for a player who starts the scene again.
constexpr const char* kNamed = "named_kingdom";

// The direction in which the large monster's face is visible.
int DirectionThatShowsFace(Vec2 at) { return at.x > 0 ? 225 : 135; }

const auto& SceneSteps() { return Table::tutorialActing(); }

bool IsDeathkarSummonedLater() {
  return std::any_of(SceneSteps().begin(), SceneSteps().end(),
                     [](auto& step) { return step->type == TutorialActingControl::TYPE_DEATHKAR; });
}

}  // namespace

void TutorialActingControl::Start() {
  application::OnResize.Add(Handler(this, &TutorialActingControl::Fit));
  Fit();
  Core::sound()->CheckBgm(0);
  AddClick(btnKingdomName, &TutorialActingControl::OnClickKingdomName);
  AddClick(btnSkip, &TutorialActingControl::OnClickSkip);
  AddClick(goTalk, Handler(this, &TutorialActingControl::OnClickTalk), false);
  inputName->OnReturn.Add(
      Callback<std::string>(this, [this](const std::string&) { OnClickKingdomName(); }));
  auto kingdom = Data()->kingdom;
  if (settings::GetText(kNamed) == kingdom->_id) SetText(inputName, kingdom->name);
  lady->SetSpine("gui", TutorialControl::GuideFigureName(), true);
  lady->PlayAnimation("animation", true);
  Position();
  SetVisible(panelIntro, true);
  inputName->Focus();
}

// Fits the scene to the width of the interface, so that a tablet shows all castles, too.
void TutorialActingControl::Fit() {
  if (auto* camera = Camera::Main()) camera->half_height = Screen::Units().y / 2;
}

// --- positions

void TutorialActingControl::Position() {
  ShowCastle(mainKingdom, kGrand);
  auto& rows = Table::tutorialActingPosition();
  for (int i = 0; i < rows.Count(); i++) {
    const Vec2 at{float(rows[i]->x), float(rows[i]->y)};
    const int code = std::atoi(rows[i]->param_1.c_str());
    if (rows[i]->type == POSITION_TYPE_ALLY_KINGDOM) {
      PlaceHiddenAlly(lstAllyKingdoms.Get(i), code, at);
    } else if (rows[i]->type == POSITION_TYPE_DEATHKAR) {
      PlaceDeathkar(at);
      SetVisible(deathkar, !IsDeathkarSummonedLater());
    } else if (rows[i]->type == POSITION_TYPE_MONSTER) {
      auto monster = Core::res()->Instant<MonsterTile>(panelMonster);
      lstMonster.Add(monster);
      PlaceMonster(monster, code, at);
      monster->PlayMonster(rows[i]->param_2 == "1" ? "atk" : "idle",
                           TutorialMarch::Facing(-at).direction, code);
      // So that the monsters don't move in step.
      monster->spineTile->node()->Get<WorldFigure>()->player.time_scale = random::Range(0.9f, 1.1f);
    }
  }
}

void TutorialActingControl::PlaceHiddenAlly(const Ptr<KingdomTile>& tile, int skin, Vec2 at) {
  if (!tile) return;
  ShowCastle(tile, kGrand, skin);
  SetVisible(tile->spineTile, false);  // until it appears
  tile->node()->SetPosition(at);
  tile->y = TutorialMarch::DrawingRowAt(at.y);
  tile->UpdateOrder();
}

// Places the large monster, with a health bar that is visible from afar.
void TutorialActingControl::PlaceDeathkar(Vec2 at) {
  PlaceMonster(deathkar, kDeathkar, at);
  deathkar->PlayMonster("idle", DirectionThatShowsFace(at), kDeathkar);
  deathkar->words->SetParent(words.get());
  deathkar->words->SetPosition(at + Vec2{0, -100});
  deathkar->words->SetScale(1.4f);
  SetDeathkarHealth(1);
}

void TutorialActingControl::ShowCastle(const Ptr<KingdomTile>& tile, int level, int skin) {
  auto castle = Make<FieldObject>();
  castle->code = Consts::FoCode::kingdom;
  castle->level = level;
  castle->occupied = Make<Occupied>();
  castle->occupied->skin = skin;
  tile->SetTile(castle);
}

void TutorialActingControl::PlaceMonster(const Ptr<MonsterTile>& tile, int code, Vec2 at) {
  auto monster = Make<FieldObject>();
  monster->code = code;
  monster->level = kMight;
  tile->SetTile(monster);
  tile->SetCode(code);
  tile->y = TutorialMarch::DrawingRowAt(at.y);
  tile->node()->SetPosition(at);
}

Ptr<KingdomTile> TutorialActingControl::AllyCastle(const std::string& number) const {
  return lstAllyKingdoms.Get(std::atoi(number.c_str()) - 1);
}

// --- the name

void TutorialActingControl::OnClickKingdomName() {
  if (named || ended) return;
  const std::string typed = GetText(inputName);  // an empty field keeps the current name
  if (StringUtil::AlertBanWord(typed)) return inputName->Focus();
  wish = typed.empty() ? Data()->kingdom->name : typed;
  Mutate([this] { return APIService::ProfileChangeName(wish); },
         &TutorialActingControl::OnProfileChangeName, &TutorialActingControl::OnProfileChangeName);
}

void TutorialActingControl::OnProfileChangeName(const Json& reply) {
  if (ended || named) return;
  reply["result"].Bool() ? RecordNamingAndStartScene()
                         : inputName->Focus();  // the player can choose another name
}

// After a lost reply, continues if the kingdom has the chosen name.
void TutorialActingControl::OnResync() {
  if (!ended && !named && wish == Data()->kingdom->name) RecordNamingAndStartScene();
}

void TutorialActingControl::RecordNamingAndStartScene() {
  named = true;
  settings::SetText(kNamed, Data()->kingdom->_id);
  Run(FadeInPanel());
}

// Fades from the picture to the battle.
Sequence TutorialActingControl::FadeInPanel() {
  constexpr float kDusk = 2, kDawn = 0.6f;
  sfxBattle = Core::sound()->Effect("osv_effect_battle_monster", 0.7f, true);
  const std::string name = Data()->kingdom->name;
  SetText(txtNewName, name);
  SetText(txtKingdomName, name);
  SetVisible(imgFade, true);
  tween::Fade(imgFade->node(), 0, kDusk).Reverse().Ease(Easing::kLinear);
  tween::Fade(txtNewName->node(), 0, kDusk / 2).Reverse().Delay(kDusk / 3);
  co_await Seconds(kDusk);
  for (Node* picture : panelIntro->children()) picture->SetActive(picture == imgFade->node());
  tween::Fade(panelIntro.get(), 0, kDawn);
  Run(ShakeDuringSiege());
  Run(PlayStepAndContinue());
  co_await Seconds(kDawn);
  SetVisible(panelIntro, false);
}

// --- the battle, step by step

void TutorialActingControl::Next() {
  tutorialIdx++;
  Run(PlayStepAndContinue());
}

Sequence TutorialActingControl::PlayStepAndContinue() {
  if (tutorialIdx >= SceneSteps().Count()) {
    OnClickSkip();
    co_return;
  }
  auto row = SceneSteps()[tutorialIdx];
  co_await Seconds(row->delay);
  constexpr float kBetween = 0.2f;  // seconds between two castles
  const std::string first = row->param_1, second = row->param_2;
  switch (row->type) {
    case TYPE_ZOOM_IN_OUT:
      MoveView({}, float(std::atof(first.c_str())), 1.8f);
      co_await Seconds(1.8f);
      break;
    case TYPE_TALK:
      ShowSpeech(first, second);
      co_return;  // a tap continues
    case TYPE_SHOW_TELEPORT:
      MoveView({}, 1, 1);  // shows everything
      for (auto& ally : lstAllyKingdoms) {
        co_await Seconds(kBetween);
        ally->ShowTeleport();
      }
      break;
    case TYPE_ATTACK_MONSTER:
      Attack(AllyCastle(first), lstMonster.Get(std::atoi(second.c_str()) - 1));
      break;
    case TYPE_RALLY_MOVE: {
      auto from = AllyCastle(first), to = AllyCastle(second);
      if (from && to)
        tutorialMarch->MoveMarch(tutorialMarch->PlaceOf(from->Get("MarchPos")),
                                 tutorialMarch->PlaceOf(to->Get("MarchPos")), moveTime);
      break;
    }
    case TYPE_RALLY_ATTACK: {
      auto ally = AllyCastle(first);
      co_await RallyAttack(ally);
      break;
    }
    case TYPE_REMOVE_TELEPORT:
      Core::sound()->Bgm("osv_bgm_kingdom", 2);
      for (auto& ally : lstAllyKingdoms) {
        co_await Seconds(kBetween);
        ally->RemoveTeleport();
      }
      break;
    case TYPE_EXTINGUISH_THE_FIRE:
      Run(ExtinguishFiresAndShowOwnCastle());
      break;
    case TYPE_DEATHKAR: {
      co_await SummonDeathkar();
      break;
    }
    default:  // unknown steps are skipped
      break;
  }
  Next();
}

// --- speech

void TutorialActingControl::ShowSpeech(const std::string& speaker, const std::string& line) {
  npcSpine->SetSpine(
      "gui", speaker == "npc_name_woman" ? TutorialControl::GuideFigureName() : "npc", true);
  npcSpine->PlayAnimation("animation", true);
  SetText(txtNpcName, Common::GetI2Text(speaker));
  SetText(txtTalk, Common::GetI2Text(line));
  ahead::HoldLastFrameUntilDecoded();
  SetVisible(goTalk, true);
  talking = true;
}

void TutorialActingControl::OnClickTalk() {
  if (!std::exchange(talking, false)) return;
  ahead::PinVisiblePictures();  // the talk's pictures are needed again soon
  SetVisible(goTalk, false);
  Next();
}

// --- fights

// Moves the view to a position, or to the middle of the scene.
void TutorialActingControl::MoveView(Vec2 middle, float zoom, float seconds) {
  tween::Kill(map.get());
  tween::Scale(map.get(), zoom, seconds).Ease(Easing::kOutExpo);
  tween::Move(map.get(), -middle * zoom, seconds).Ease(Easing::kOutExpo);
}

void TutorialActingControl::Attack(const Ptr<KingdomTile>& ally, const Ptr<MonsterTile>& monster) {
  if (!ally || !monster) return;
  if (marchCount == 0) {  // the siege is over
    SetVisible(mainKingdomHitEff, false);
    Core::sound()->StopEffect(std::exchange(sfxBattle, nullptr), false);
  }
  const Vec2 from = tutorialMarch->PlaceOf(ally->Get("MarchPos")),
             to = tutorialMarch->PlaceOf(monster->node());
  tutorialMarch->AttackMarch(from, to, moveTime, atkTime, marchCount++);
  Run(FightBackAndDie(monster, from - to));
}

// The monster turns to its attackers and falls.
Sequence TutorialActingControl::FightBackAndDie(Ptr<MonsterTile> monster, Vec2 towardsAttacker) {
  co_await Seconds(moveTime);
  monster->PlayMonster("atk", TutorialMarch::Facing(towardsAttacker).direction);
  co_await Seconds(atkTime);
  PlayDeath(monster);
}

void TutorialActingControl::PlayDeath(const Ptr<MonsterTile>& monster) {
  SetVisible(monster->words, false);
  monster->ShowDeathAni([monster] { SetVisible(monster, false); });
}

// The castle shakes with every blow.
Sequence TutorialActingControl::ShakeDuringSiege() {
  constexpr float kBlow = 0.8f;
  while (mainKingdomHitEff->active()) {
    ShakeNode(mainKingdom->node(), 5, 0.2f);
    co_await Seconds(kBlow);
  }
}

void TutorialActingControl::ShakeNode(const Ptr<Node>& object, float size, float seconds) {
  object->GetOrAdd<Shaker>()->Shake(size, seconds, false);
}

Sequence TutorialActingControl::SummonDeathkar() {
  constexpr float kRise = 1.4f;
  SetVisible(deathkar, true);
  deathkar->ShowSummon();
  Core::sound()->Effect("osv_effect_skill_debuff");
  ShakeNode(ground, 9, 0.8f);
  MoveView(tutorialMarch->PlaceOf(deathkar->node()) * 0.6f, 1.35f, 1);
  co_await Seconds(kRise);
}

void TutorialActingControl::SetDeathkarHealth(float health) {
  auto row = Table::GetMonsterByCode(kDeathkar, kMight);
  if (!row) return;
  deathkar->obj->param = Json::Object().Set("value", health * float(row->amount));
  deathkar->Render();
}

// The friends gather at one of their castles, attack the large monster together, and return.
Sequence TutorialActingControl::RallyAttack(Ptr<KingdomTile> host) {
  if (!host) co_return;
  SetVisible(deathkar, true);
  MoveView({}, 1, 1);
  co_await Seconds(moveTime);
  const Vec2 from = tutorialMarch->PlaceOf(host->Get("MarchPos")),
             to = tutorialMarch->PlaceOf(deathkar->node());
  List<Vec2> homes;
  for (auto& ally : lstAllyKingdoms) homes.Add(tutorialMarch->PlaceOf(ally->Get("MarchPos")));
  tutorialMarch->RallyMarch(from, to, moveTime, moveTime, homes);
  constexpr float kNear = 1.5f;
  MoveView((from + to) * (0.5f / kNear), kNear, 1);
  co_await Seconds(moveTime);
  deathkar->PlayMonster("atk", DirectionThatShowsFace(to));  // the monster is surrounded
  tween::Number(deathkar->node(), 1, 0, moveTime, [this](float health) {
    SetDeathkarHealth(health);
  }).Ease(Easing::kLinear);
  ShakeNode(ground, 3, moveTime);
  co_await Seconds(moveTime);
  PlayDeath(deathkar);
  ShakeNode(ground, 12, 0.5f);
  MoveView({}, 1, 1);
  Run(PlayVictory());
  co_await Seconds(moveTime);
}

Sequence TutorialActingControl::PlayVictory() {
  constexpr float kPop = 0.4f, kJoy = 2.6f;
  Core::sound()->Effect("osv_effect_quest_done");
  ahead::HoldLastFrameUntilDecoded();
  SetVisible(goVictory, true);
  tween::Scale(goVictory.get(), 0.2f, kPop).Reverse().Ease(Easing::kOutBack);
  co_await Seconds(kJoy);
  tween::Fade(goVictory.get(), 0, kPop);
  co_await Seconds(kPop);
  SetVisible(goVictory, false);
}

// Extinguishes the fires and shows the castle with which the player begins.
Sequence TutorialActingControl::ExtinguishFiresAndShowOwnCastle() {
  constexpr float kRain = 1;
  Core::sound()->Effect("osv_effect_healing_done");
  SetVisible(extinguishTheFire, true);
  extinguishTheFire->PlayAnimation("animation", false);
  for (auto& fire : fireEff) SetVisible(fire, false);
  co_await Seconds(kRain);
  ShowCastle(mainKingdom, Data()->kingdom->level);
}

// --- end

void TutorialActingControl::OnClickSkip() {
  if (std::exchange(ended, true)) return;
  ahead::UnpinPictures();
  StopSequences();
  tutorialMarch->StopInPlace();
  StopBattleSound();
  Core::sound()->StopAllEffect();
  TutorialControl::ContinueLessonOrEnterCity();
}

void TutorialActingControl::StopBattleSound() {
  if (sfxBattle) Core::sound()->StopEffect(std::exchange(sfxBattle, nullptr), true);
}

// Also called when the game returns to the title.
void TutorialActingControl::OnDestroy() {
  StopBattleSound();
  UI::OnDestroy();
}

}  // namespace ostravel
