// A fact in a list: its name, and how much of it there is.
#pragma once

#include "ui/list_view.h"

namespace ostravel {

class NodeStat : public ItemOf<StatData> {
 public:
  Ptr<Image> imgIcon;
  Ptr<Text> txtLabel, txtValue;
  Ptr<Node> btnTooltip;
  std::string tooltip;  // the key of a text that tells more

  void SetLabel(const std::string& label) { SetText(txtLabel, label); }
  void SetValue(const Json& value) { SetText(txtValue, value); }
  void SetIcon(const std::string& name);
  void SetTooltip(const std::string& key);

  void Start() override;
  void Render() override;
};

}  // namespace ostravel
