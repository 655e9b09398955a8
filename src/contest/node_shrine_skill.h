// A row for a skill that the king can use for his whole world, and its announcement.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class NodeShrineSkill : public ItemOf<ShrineSkillData> {
 public:
  Ptr<Image> imgSkill;
  Ptr<ListView> lstItems;
  Ptr<Text> txtName, txtAmount, txtMedal, txtNextSkillTime;
  Ptr<Node> btnUse, btnInUse, btnMedalUse, btnCantUse;
  List<Ptr<Text>> txtAbility, txtAbilityAmount;  // effects, duration and cooldown

  void Start() override;
  void Render() override;

 private:
  void ShowButtonsToKing();
  void OnClickUse();
};

class PopupShrineSkillCutIn : public Over {
 public:
  Ptr<Text> txtName;
  Ptr<Image> imgSkill;
  int skillCode = 0;

  void SetInfo(int code) { skillCode = code; }
  void Start() override;

 private:
  Sequence Play();
};

}  // namespace ostravel
