#include "cards/node_stat.h"

#include "services/common.h"
#include "services/core.h"
#include "state/core_records.h"
#include "state/resource_manager.h"
#include "ui/ui_manager.h"

namespace ostravel {

FIELDS(NodeStat, Item, imgIcon, txtLabel, txtValue, btnTooltip)

void NodeStat::Start() {
  AddClick(btnTooltip, [this] { Core::ui()->TooltipDesc(btnTooltip, Common::GetI2Text(tooltip)); });
}

void NodeStat::SetIcon(const std::string& name) {
  SetImage(imgIcon, Core::res()->GetStatIcon(name));
}

void NodeStat::SetTooltip(const std::string& key) {
  tooltip = key;
  SetVisible(btnTooltip, !key.empty());
}

void NodeStat::Render() {
  if (!data) return;
  SetLabel(data->label);
  SetValue(data->value);
  SetIcon(data->icon);
  SetTooltip("");
}

}  // namespace ostravel
