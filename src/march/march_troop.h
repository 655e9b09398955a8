// The figures of a march, walking or fighting, with their dragon. The intro shows one, too.
#pragma once

#include "ui/spine_object.h"
#include "ui/ui.h"

namespace ostravel {

class MonsterTile;

class MarchTroop : public Component {
 public:
  Ptr<Node> troops;  // holds the figures; those that take part carry the tag "Troops_line1", ...
  Ptr<SpineObject> drago;
  bool enableSetTroops = true;  // false: they stay as the template has them
  int rotfix = 0;               // 0, 45, ..., 315
  int dragoAttribute = -1;

  void SetTroops(const Ref<MarchObject>& data, int rf);
  void SetRotate(float rot, int rf);
  virtual void Play();
  void PlaySpine(const std::string& anim);
  void PlayDrago(const std::string& anim);
  static std::string GetTroopsCode(const Ref<JDTroops>& row);
  std::string GetDragoCode() const;
  bool IsShowDrago() const { return drago && dragoAttribute != -1; }
};

class MarchAttack : public MarchTroop {
 public:
  Ptr<Node> effects;
  Ptr<MonsterTile> monster;  // under attack
  void SetMonster(const Ptr<MonsterTile>& m);
  void PlayEffect();
  void Play() override;
  void Start() override;
  void Disabled() override;
};

}  // namespace ostravel
