// Shows the fight of a stage: the monster with its falling life, what it fears, the moves left and
// the player's lives.
#pragma once

#include "state/rows.h"
#include "ui/ui.h"

namespace ostravel {

class objSpineAni;

class PVPanelUI : public UI {
 public:
  Ptr<Text> txtStage, txtMonsterName, txtHp, txtMatchDamageValue, txtTurn, txtLife, txtRegenTime,
      txtDamage;
  Ptr<Slider> slRegenTime;
  Ptr<Image> imgBg, imgGauge;
  List<Ptr<Image>> imgMonster;
  List<Ptr<objSpineAni>> spineMonster;  // the same, alive
  List<Ptr<objSpineAni>> spineHit;
  Ptr<Node> panelBuff, panelNuff;
  List<Ptr<Image>> imgBuff, imgNuff;

  void Wake() override;
  void Start() override;
  void Enabled() override;
  void Resized() override;
  void Render() override;
  void FixedFrame() override;
  void StartHitMoving();  // once a wave
  void StartHitEffect();  // a light arrives
  Vec2 Target() const;    // of the lights, in the world
  static std::string GetAttributeImg(int attribute);

 private:
  Ref<JDStage> data;
  // The life that is left, the life that is shown, and its step.
  int64_t curHp = 0, beforeHp = 0, reduceRate = 0;
  int64_t told = 0;    // damage that was shown as a number
  double hitTime = 0;  // when the life that isn't shown yet was lost
  double next = 0;
  double winced = 0;  // when the monster was hit last
  int shakes = 0;
  int turnsShown = 0;
  List<Vec2> vecMonOriginPos;
  std::string mood;  // what the monster does while nobody hits it

  void Show();
  void RenderMonster();
  std::string Mood() const;
  void Feel();
  void HpReduce();
  void TellDamage(int64_t damage);
  void CheckLives();
  void CheckTurn();
  Sequence Shake(int shake);
  void Wince();
  void Tint(int pain = 0);  // colours the monster
};

}  // namespace ostravel
