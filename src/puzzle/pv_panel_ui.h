// The fight of a stage: the monster with its health and vulnerability, the remaining moves and the
// player's lives.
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
  List<Ptr<objSpineAni>> spineMonster;  // the monsters' animated figures
  List<Ptr<objSpineAni>> spineHit;
  Ptr<Node> panelBuff, panelNuff;
  List<Ptr<Image>> imgBuff, imgNuff;

  void Wake() override;
  void Start() override;
  void Enabled() override;
  void Resized() override;
  void Render() override;
  void FixedFrame() override;
  void StartHitMoving();  // once in each wave
  void StartHitEffect();  // when a light arrives
  Vec2 Target() const;    // target of the lights in the world
  static std::string GetAttributeImg(int attribute);

 private:
  Ref<JDStage> data;
  // Remaining health, shown health, and the step between updates.
  int64_t curHp = 0, beforeHp = 0, reduceRate = 0;
  int64_t told = 0;    // damage that was shown as a number
  double hitTime = 0;  // time of the last hit that isn't shown yet
  double next = 0;
  double winced = 0;  // time of the last hit
  int shakes = 0;
  int turnsShown = 0;
  List<Vec2> vecMonOriginPos;
  std::string mood;  // animation between hits

  void Show();
  void RenderMonster();
  std::string MonsterMoodAnimation() const;
  void UpdateMonsterMood();
  void HpReduce();
  void ShowDamageNumber(int64_t damage);
  void RegrowAndShowLives();
  void UpdateTurns();
  Sequence Shake(int shake);
  void AnimateMonsterHit();
  void TintMonster(int rgbOrZero = 0);  // 0: without a tint
};

}  // namespace ostravel
