// A skill's card, with the treasures that lend it and the button to use it. Also the announcement
// when it is used.
#pragma once

#include "ui/list_view.h"
#include "ui/popup.h"

namespace ostravel {

class NodeSkill;

// The treasures that lend a skill at a level.
struct SkillTreasures : Record {
  int level = 0;
  List<Ref<ItemData>> treasures;
};
class NodeGetSkillTreasureLv : public ItemOf<SkillTreasures> {
 public:
  Ptr<Image> imgLv;
  Ptr<ListView> lstItems;
  void SetData(const Ref<Record>& record) override;
};
class NodeGetSkillTreasure : public ItemOf<ItemData> {
 public:
  Ptr<Image> imgBg, imgIcon, imgFrame;
  Ptr<Text> txtName;
  List<Ptr<Image>> imgStars;  // stars that the treasure needs
  void Render() override;
};

class PopupSkillInfo : public BackPopup {
 public:
  Ptr<Text> txtTitle, txtDesc, txtNextSkillTime;
  Ptr<NodeSkill> nodeSkill;
  Ptr<ListView> lstAbility, lstTreasure;
  Ptr<Node> btnUse, btnInUse, txtDisable;
  Ref<SkillData> data;
  Ref<JDASkill> jdSkill;
  Ref<FieldObject> targetFo;

  void SetInfo(const Ref<SkillData>& skill, const Ref<FieldObject>& target);
  void Start() override;
  void Render() override;

 private:
  void ShowAbilitiesDurationAndCooldown();
  void ShowTreasures();
  void UpdateCountdownsAndButtons();
  bool HarmsOthers() const;
  void OnClickUse();
  void UseSkillAndClose();
  void PlayEffectAndClose();
  static void OpenMapAndPlayUsedSkill(int code, int level);
  static void PlayUsedSkillCutIn(int code, int level);
  std::string lasts;
};

class PopupSkillCutIn : public Over {
 public:
  Ptr<Text> txtName, txtDesc;
  Ptr<NodeSkill> nodeSkill;
  int skillCode = 0, skillLevel = 0;

  void SetInfo(int code, int level);
  void Start() override;

 private:
  Sequence Play();
};

}  // namespace ostravel
