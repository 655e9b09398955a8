// A row for a bonus that a shrine or an alliance's building gives to its surroundings.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeDefenseBonusInfo : public ItemOf<Abilities> {
 public:
  Ptr<Image> imgIcon;
  Ptr<Text> txtName, txtValue;
  void Render() override;

  // Reads lists of ability, type and value.
  static List<Ref<Abilities>> ToAbilities(const List<List<float>>& codeTypeValues);
};

}  // namespace ostravel
