// The figures of a march, walking or fighting, with their dragon. Also used in the opening scene.
#pragma once

#include "field/label_tile.h"

namespace ostravel {

class MarchTroop : public Component {
 public:
  // Parent of the figures. Those for the march's troops have the tag "Troops_line1", ...
  Ptr<Node> troops;
  Ptr<SpineObject> drago;
  bool enableSetTroops = true;  // false keeps the figures of the template
  int rotfix = 0;               // direction: 0 up, 45, ..., 315 clockwise
  int dragoAttribute = -1;

  void SetTroops(const Ref<MarchObject>& data, int rf);
  void SetRotate(float rot, int rf);
  void SetOrder(int order);  // sorting order on the map
  virtual void Play();
  void PlaySpine(const std::string& anim);
  void PlayDrago(const std::string& anim);
  static std::string GetTroopsCode(const JDTroops& row);
  std::string GetDragoCode() const;
  bool IsShowDrago() const { return drago && dragoAttribute != -1; }

 protected:
  std::string FacingDegrees() const;  // suffix of the figures' animations

 private:
  const List<Ptr<SpineObject>>& TroopFigures();
  void DressFigure(const Ptr<SpineObject>& figure, const JDTroops& row, bool mayHaveWings);
  List<Ptr<SpineObject>> objs, wings;
  int order = 0;
};

class MarchAttack : public MarchTroop {
 public:
  Ptr<Node> effects;
  Ptr<LabelTile> monster;  // the attacked one
  void SetMonster(const Ptr<LabelTile>& m);
  bool IsFightingAt(int x, int y) const;  // whether this march fights the monster on that cell
  void PlayEffect();
  void Play() override;
  void Start() override { PlayEffect(); }
  void Disabled() override;
};

}  // namespace ostravel
