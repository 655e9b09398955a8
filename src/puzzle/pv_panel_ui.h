// Shows the fight of a stage: the monster with its falling life, what it fears, the moves left and
// the player's lives. Lights fly to it from destroyed pieces; waves of one move count up.
#pragma once

#include "state/rows.h"
#include "ui/ui.h"

namespace ostravel {

class PVPanelUI : public UI {
 public:
  Ptr<Text> txtStage, txtMonsterName, txtHp, txtMatchDamageValue, txtTurn, txtLife, txtRegenTime;
  Ptr<Slider> slRegenTime;
  Ptr<Image> imgBg, imgGauge;
  List<Ptr<Image>> imgMonster;
  List<Ptr<Node>> spineHit;
  Ptr<Node> panelBuff, panelNuff;
  List<Ptr<Image>> imgBuff, imgNuff;
  Ref<JDStage> data;
  int64_t curHp = 0, beforeHp = 0, reduceRate = 0, beforeScore = 0;

  void Start() override;
  void Enabled() override;
  void Render() override;
  void FixedFrame() override;
  void HpReduce();
  void CheckTurn();
  void StartHitMoving();  // once a wave
  void StartHitEffect();  // a light arrives
  static std::string GetAttributeImg(int attribute);
};

class objHitLight : public UI {
 public:
  Ptr<Node> spineAni;
  // Flies from there to the monster. In the world of the screen.
  static void Launch(Vec3 from, int color);
};

class ComboWord : public UI {
 public:
  List<Ptr<Image>> imgNum;
  void Show();
  void OnFinished();
};

}  // namespace ostravel
