// Leads new players through their first minutes: plays the scripts that their kingdom still has to
// see, step by step, over the running game. This component stands on the lessons' overlay, which
// outlives the scenes.
#pragma once

#include <set>

#include "ui/ui.h"

namespace ostravel {

class objSpineAni;

class TutorialControl : public UI {
 public:
  // Kinds of steps
  static constexpr int TYPE_INSTRUCTION = 1, TYPE_TALK = 2;  // somebody speaks; a tap goes on
  static constexpr int TYPE_CLICK = 3;                       // a button
  static constexpr int TYPE_KINGDOM_SLOT = 4;                // a place of the city
  static constexpr int TYPE_FIELD_GRID = 5;                  // what is in the middle of the map
  static constexpr int TYPE_FIELD_MONSTER = 6;               // the lesson's monster comes
  static constexpr int TYPE_SCENE = 100;       // another scene, which goes on by SceneEnded
  static constexpr int TYPE_SCENE_NEXT = 101;  // another scene
  static constexpr const char* MARCH = "TutorialMarch";  // on the lesson's monster
  // The setting that keeps in which lesson it has fallen, with the kingdom
  static constexpr const char* HUNTED = "hunted_monster";

  Ptr<Image> bg, imgSkip;
  Ptr<objSpineAni> npcSpine;
  Ptr<Node> arrow, goTalk, goInstruction, goArea, goShade, btnSkip;
  Ptr<Text> txtTalk, txtInstruction;

  List<Ref<JDTutorial>> tutorials;  // steps still to come
  Ref<JDTutorial> current;
  std::string code;  // of the script that runs

  void Show(const std::string& script);  // with the kingdom as the server told it
  void Next();
  void Finish();  // ends the lesson, also by btnSkip: nobody has to learn
  void Clear();

  // A scene that plays a part of the lessons calls this when it is over or skipped. A second call
  // does no harm. The lesson leads on to the next scene; without a lesson the city opens.
  static void SceneEnded();

  static std::string Lady();  // who guides the player, as this edition draws her

  void ProcessMarch(const Ref<FieldObject>& target);

  void Start() override;
  void Disabled() override;
  void LateFrame() override;

 private:
  void Simulate();
  void Begin(const std::string& script);
  Sequence Step(Ref<JDTutorial> step);
  void Play(const JDTutorial& step);
  void FetchPictures();
  static void FadeIn(const Ptr<Node>& part);
  bool IsBusy() const;
  bool IsReady(const JDTutorial& step) const;
  void ShowArea(const Ptr<Node>& at, Handler tapped);
  void PlaceArea();
  void OnTapBeside();
  Ptr<Node> GetOrigin(const JDTutorial& step) const;
  Ptr<Node> target;  // that the hand points at
  Handler onTap;
  void OnClickSkip();
  Sequence Skip();
  void OnReported(const JSONObject& json);
  void OnNews();
  void OnPower();
  std::set<std::string> finished;  // scripts that the server doesn't know of, with the kingdom
  std::set<std::string> refused;   // finished lessons that the server refuses to hear of

  // --- the hunt
  void PlaceMonster();
  void March(int state, int fight, int seconds);
  void OnMarchArrived();
  void OnMonsterBeaten();
  void OnMarchHome();
  void EndHunt();
  Ref<FieldObject> monster;
};

}  // namespace ostravel
