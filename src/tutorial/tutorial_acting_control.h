// The opening scene: players name their kingdom, and friends save it from monsters.
#pragma once

#include "engine/core/sequence.h"
#include "engine/host/sound.h"
#include "ui/ui.h"

namespace ostravel {

class KingdomTile;
class MonsterTile;
class TutorialMarch;
class objSpineAni;

class TutorialActingControl : public UI {
 public:
  // Kinds of positions on the map.
  static constexpr int POSITION_TYPE_ALLY_KINGDOM = 1, POSITION_TYPE_DEATHKAR = 2,
                       POSITION_TYPE_MONSTER = 3;
  // Kinds of steps.
  static constexpr int TYPE_ZOOM_IN_OUT = 1, TYPE_TALK = 2, TYPE_SHOW_TELEPORT = 3,
                       TYPE_ATTACK_MONSTER = 4, TYPE_RALLY_MOVE = 5, TYPE_RALLY_ATTACK = 6,
                       TYPE_REMOVE_TELEPORT = 7, TYPE_EXTINGUISH_THE_FIRE = 8;
  // The large monster appears. Without this step, it is on the map from the start.
  static constexpr int TYPE_DEATHKAR = 9;
  static constexpr float moveTime = 4, atkTime = 2;

  // --- the name
  Ptr<Node> panelIntro, btnKingdomName, btnSkip;
  Ptr<Input> inputName;
  Ptr<Image> imgFade;
  Ptr<objSpineAni> lady;  // asks for the kingdom's name
  Ptr<Text> txtNewName;
  // --- battle
  Ptr<Node> map;     // everything that is zoomed
  Ptr<Node> ground;  // shakes together with the map
  Ptr<Text> txtKingdomName;
  Ptr<KingdomTile> mainKingdom;
  Ptr<Node> mainKingdomHitEff;
  Ptr<objSpineAni> extinguishTheFire;
  List<Ptr<Node>> fireEff;
  List<Ptr<KingdomTile>> lstAllyKingdoms;
  Ptr<MonsterTile> deathkar;
  Ptr<Node> panelMonster, words, goVictory;
  Ptr<TutorialMarch> tutorialMarch;
  // --- speech
  Ptr<objSpineAni> npcSpine;
  Ptr<Node> goTalk;
  Ptr<Text> txtNpcName, txtTalk;

  List<Ptr<MonsterTile>> lstMonster;
  int tutorialIdx = 0;

  void OnClickKingdomName();
  void OnProfileChangeName(const Json& reply);
  void Next();
  void OnClickSkip();  // also used at the end

  void Start() override;
  void OnDestroy() override;
  void OnResync() override;

 private:
  void Fit();
  void RecordNamingAndStartScene();
  void Position();
  void ShowCastle(const Ptr<KingdomTile>& tile, int level, int skin = 0);
  void PlaceHiddenAlly(const Ptr<KingdomTile>& tile, int skin, Vec2 at);
  void PlaceDeathkar(Vec2 at);
  void PlaceMonster(const Ptr<MonsterTile>& tile, int code, Vec2 at);
  Ptr<KingdomTile> AllyCastle(const std::string& number) const;  // counted from 1

  Sequence FadeInPanel();
  Sequence PlayStepAndContinue();
  void ShowSpeech(const std::string& speaker, const std::string& line);
  void OnClickTalk();
  void Attack(const Ptr<KingdomTile>& ally, const Ptr<MonsterTile>& monster);
  Sequence FightBackAndDie(Ptr<MonsterTile> monster, Vec2 towardsAttacker);
  Sequence RallyAttack(Ptr<KingdomTile> host);
  Sequence ShakeDuringSiege();
  Sequence SummonDeathkar();
  void SetDeathkarHealth(float health);  // sets its health: 1 is full
  Sequence PlayVictory();
  Sequence ExtinguishFiresAndShowOwnCastle();
  void ShakeNode(const Ptr<Node>& object, float size, float seconds);
  void MoveView(Vec2 middle, float zoom, float seconds);
  void PlayDeath(const Ptr<MonsterTile>& monster);
  void StopBattleSound();

  Ptr<SoundSource> sfxBattle;
  int marchCount = 0;
  std::string wish;  // the requested name
  bool named = false, talking = false, ended = false;
};

}  // namespace ostravel
