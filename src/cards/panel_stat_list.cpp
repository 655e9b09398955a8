#include "cards/panel_stat_list.h"

#include "engine/ui/layout.h"
#include "services/core.h"
#include "state/resource_manager.h"

namespace ostravel {

FIELDS(PanelStatList, UI)

void PanelStatList::Prepare(int count) {
  Ptr<Node> rows = node()->HereOrBelow<Layout>(true)->node();
  ClearChildren(rows);
  stats.clear();
  for (int i = 0; i < count; i++) stats.Add(Core::res()->Instant<NodeStat>(rows));
}

void PanelStatList::SetLabels(const List<std::string>& labels) {
  for (int i = 0; i < stats.Count(); i++) stats[i]->SetLabel(labels.Get(i));
}

void PanelStatList::SetIcons(const List<std::string>& names) {
  for (int i = 0; i < stats.Count(); i++) stats[i]->SetIcon(names.Get(i));
}

void PanelStatList::SetValues(const List<Json>& values) {
  for (int i = 0; i < stats.Count(); i++) stats[i]->SetValue(values.Get(i));
}

void PanelStatList::SetTooltip(int row, const std::string& key) { stats[row]->SetTooltip(key); }

}  // namespace ostravel
