// An ability's new value, alone or beside the current one.
#pragma once

#include "ui/list_view.h"
#include "ui/tooltips.h"

namespace ostravel {

class NodeAbility : public ItemOf<Abilities>, public ComparedRow {
 public:
  Ptr<Image> imgIcon;
  Ptr<Text> txtTitle, txtValue, txtNow;
  Ptr<Node> objNow;
  Ref<Abilities> mCurData;

  void SetData(const Ref<Record>& record) override;
  void SetCurData(const Ref<Abilities>& now) override;
  void SetValueColor();  // green for a gain, red for a loss
  void Render() override;
};

}  // namespace ostravel
