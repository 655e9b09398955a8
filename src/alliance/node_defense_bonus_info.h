// What a shrine or an alliance's building gives to those around it, one bonus a row.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeDefenseBonusInfo : public ItemOf<Abilities> {
 public:
  Ptr<Image> imgIcon;
  Ptr<Text> txtName, txtValue;
  void Render() override;

  // From the server's numbers: ability, type and value of each.
  static List<Ref<Abilities>> Of(const List<List<float>>& bonuses);
};

}  // namespace ostravel
