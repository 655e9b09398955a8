// The figures of a march, walking or fighting, with their dragon. The intro shows such a march,
// too.
#pragma once

#include "field/label_tile.h"

namespace ostravel {

class MarchTroop : public Component {
 public:
  // Holds the figures; figures that show the march's troops carry the tag "Troops_line1", ...
  Ptr<Node> troops;
  Ptr<SpineObject> drago;
  bool enableSetTroops = true;  // false: the figures stay as in the template
  int rotfix = 0;               // 0 looks up, 45, ..., 315 clockwise
  int dragoAttribute = -1;

  void SetTroops(const Ref<MarchObject>& data, int rf);
  void SetRotate(float rot, int rf);
  void SetOrder(int order);  // among all that stands on the map
  virtual void Play();
  void PlaySpine(const std::string& anim);
  void PlayDrago(const std::string& anim);
  static std::string GetTroopsCode(const JDTroops& row);
  std::string GetDragoCode() const;
  bool IsShowDrago() const { return drago && dragoAttribute != -1; }

 protected:
  std::string Facing() const;  // as the figures' movements end

 private:
  const List<Ptr<SpineObject>>& Figures();
  void Dress(const Ptr<SpineObject>& figure, const JDTroops& row, int rf);
  List<Ptr<SpineObject>> objs, wings;
  int order = 0;
};

class MarchAttack : public MarchTroop {
 public:
  Ptr<Node> effects;
  Ptr<LabelTile> monster;  // under attack
  void SetMonster(const Ptr<LabelTile>& m);
  bool Fights(int x, int y) const;  // whether this march fights the monster on that cell
  void PlayEffect();
  void Play() override;
  void Start() override { PlayEffect(); }
  void Disabled() override;
};

}  // namespace ostravel
