// A value in a list, with its name.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeStat : public ItemOf<StatData> {
 public:
  Ptr<Image> imgIcon;
  Ptr<Text> txtLabel, txtValue;
  Ptr<Node> btnTooltip;
  std::string tooltip;  // key of an explanation

  void SetLabel(const std::string& label) { SetText(txtLabel, label); }
  void SetValue(const Json& value) { SetText(txtValue, value); }
  void SetIcon(const std::string& name);
  void SetTooltip(const std::string& key);

  void Start() override;
  void Render() override;
};

}  // namespace ostravel
