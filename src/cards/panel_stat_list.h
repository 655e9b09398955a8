// A fixed number of values about a kingdom or an alliance.
#pragma once

#include "cards/node_stat.h"

namespace ostravel {

class PanelStatList : public UI {
 public:
  List<Ptr<NodeStat>> stats;

  void Prepare(int count);
  // One text for each row.
  void SetLabels(const List<std::string>& labels);
  void SetIcons(const List<std::string>& names);
  void SetValues(const List<Json>& values);
  void SetTooltip(int row, const std::string& key);
};

}  // namespace ostravel
