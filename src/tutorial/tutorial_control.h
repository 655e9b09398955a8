// The first lessons: plays the scripts that the kingdom hasn't finished, step by step, over the
// running game. This component is on the lessons' overlay, which survives scene changes.
#pragma once

#include <set>

#include "ui/ui.h"

namespace ostravel {

class objSpineAni;

class TutorialControl : public UI {
 public:
  // Kinds of steps.
  static constexpr int TYPE_INSTRUCTION = 1, TYPE_TALK = 2;  // somebody speaks; a tap continues
  static constexpr int TYPE_CLICK = 3;                       // shows a button
  static constexpr int TYPE_KINGDOM_SLOT = 4;                // shows a position in the city
  static constexpr int TYPE_FIELD_GRID = 5;                  // shows the middle of the map
  static constexpr int TYPE_FIELD_MONSTER = 6;               // the lesson's monster appears
  // opens another scene, which continues with ContinueLessonOrEnterCity
  static constexpr int TYPE_SCENE = 100;
  static constexpr int TYPE_SCENE_NEXT = 101;            // opens another scene
  static constexpr const char* MARCH = "TutorialMarch";  // id of the march on the lesson's monster
  // Setting with the kingdom and the lesson whose monster is defeated.
  static constexpr const char* HUNTED = "hunted_monster";

  Ptr<Image> bg, imgSkip;
  Ptr<objSpineAni> npcSpine;
  Ptr<Node> arrow, goTalk, goInstruction, goArea, goShade, btnSkip;
  Ptr<Text> txtTalk, txtInstruction;

  List<Ref<JDTutorial>> tutorials;  // remaining steps
  Ref<JDTutorial> current;
  std::string code;  // name of the running script

  void Show(const std::string& script);  // uses the kingdom as the server sent it
  void Next();
  void Finish();  // also called by btnSkip
  void Clear();

  // Called by a scene that belongs to a lesson when it is over or skipped. May be called twice.
  // Continues the lesson, or opens the city if there is none.
  static void ContinueLessonOrEnterCity();

  static std::string GuideFigureName();  // the player's guide, in the style of this edition

  void ProcessMarch(const Ref<FieldObject>& target);

  void Start() override;
  void Disabled() override;
  void LateFrame() override;

 private:
  void StartSimulationIfNeeded();
  void BeginLessonOrReportFinished(const std::string& script);
  Sequence ShowStepWhenReady(Ref<JDTutorial> step);
  void Play(const JDTutorial& step);
  void PrefetchPictures();
  static void FadeIn(const Ptr<Node>& part);
  bool IsVeryShortTaskRunning() const;
  bool IsReady(const JDTutorial& step) const;
  void ShowArea(const Ptr<Node>& at, Handler tapped);
  void MoveHand();
  void OnMissedTap();
  Ptr<Node> GetOrigin(const JDTutorial& step) const;
  Ptr<Node> target;  // target of the hand
  Handler onTap;
  void OnClickSkip();
  Sequence SkipLesson();
  void RecordLessonReplyAndRefetch(const JSONObject& json, const Ref<cRequest>& request);
  void RecreateSimulatedQuests();
  void AddSimulatedPower();
  // finished scripts that the server doesn't know, with the kingdom
  std::set<std::string> finished;
  std::set<std::string> refused;  // finished scripts whose report was refused

  // --- the hunt
  void PlaceMonster();
  void March(int state, int fight, int seconds);
  void ReportHuntAndMarchBack();
  void CompleteHuntAndShowLoot();
  void EndMarch();
  void CancelHunt();
  Ref<FieldObject> monster;
};

}  // namespace ostravel
